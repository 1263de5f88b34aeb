interface Listing {
  /** All saved hosts. */
  serverIds: readonly string[];
  hostFilters: readonly string[];
  isRegistryLoaded: boolean;
}

/** The hosts whose projects are listed. A filter that fits no host would hide everything: then all are listed. */
export function resolveListedHosts({ serverIds, hostFilters, isRegistryLoaded }: Listing): readonly string[] {
  if (hostFilters.length === 0) return serverIds;
  const chosen = serverIds.filter((serverId) => hostFilters.includes(serverId));
  return isRegistryLoaded && chosen.length === 0 ? serverIds : chosen;
}

import type { HostProfile } from "./host-profile";

type Host = Pick<HostProfile, "serverId">;

/** Gives back the same list when there is nothing to move. */
export function orderHostsLocalFirst<H extends Host>(hosts: readonly H[], localServerId?: string | null): readonly H[] {
  const local = hosts.find(({ serverId }) => serverId === localServerId);
  return local && local !== hosts[0] ? [local, ...hosts.filter((host) => host !== local)] : hosts;
}

/** The host whose settings are shown: the chosen one, else the local one, else the first. */
export function resolveActiveHostServerId(options: {
  selectedServerId?: string | null | undefined;
  localServerId?: string | null | undefined;
  hosts: readonly Host[];
  orderedHosts: readonly Host[];
}): string | null {
  const { selectedServerId, localServerId, hosts, orderedHosts } = options;
  const known = [selectedServerId, localServerId].find((id) => hosts.some(({ serverId }) => serverId === id));
  return known ?? orderedHosts[0]?.serverId ?? null;
}

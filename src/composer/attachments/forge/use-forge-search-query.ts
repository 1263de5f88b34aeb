import { useHostQuery } from "@/host-runtime/use-host-query";
import { buildForgeSearchQueryOptions, type ForgeSearch } from "./forge-search-query";

/** The issues and change requests that the host finds on its forge. While it looks, what it found last stays. */
export function useForgeSearchQuery(search: ForgeSearch) {
  return useHostQuery(search.serverId, buildForgeSearchQueryOptions(search));
}

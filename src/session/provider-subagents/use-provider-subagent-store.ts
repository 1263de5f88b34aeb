/*
 * Binds the shared subagent store to `useStoreWhileActive`, so a component reads just the slice it
 * selects.
 */
import { useStoreWhileActive } from "@/device/panel-activity";
import { providerSubagentStore, type ProviderSubagentState } from "./provider-subagent-store.ts";

export function useProviderSubagentStore<Slice>(select: (state: ProviderSubagentState) => Slice): Slice {
  return useStoreWhileActive(providerSubagentStore, select);
}

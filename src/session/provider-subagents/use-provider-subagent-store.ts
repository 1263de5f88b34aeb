import { useStoreWhileActive } from "@/device/panel-activity";
import { providerSubagentStore, type ProviderSubagentState } from "./provider-subagent-store.ts";

function useSelected<Slice>(select: (state: ProviderSubagentState) => Slice): Slice {
  return useStoreWhileActive(providerSubagentStore, select);
}

export const useProviderSubagentStore = Object.assign(useSelected, providerSubagentStore);

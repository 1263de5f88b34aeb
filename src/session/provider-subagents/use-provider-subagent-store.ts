import { useStore } from "zustand";
import { providerSubagentStore, type ProviderSubagentState } from "./provider-subagent-store.ts";

function useSelected<Slice>(select: (state: ProviderSubagentState) => Slice): Slice {
  return useStore(providerSubagentStore, select);
}

export const useProviderSubagentStore = Object.assign(useSelected, providerSubagentStore);

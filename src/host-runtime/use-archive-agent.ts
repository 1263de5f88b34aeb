import { useArchiveAgent as useArchiveAgentIn } from "@/replica/directory/use-archive-agent";
import { getHostRuntimeStore } from "./store/get-host-runtime-store";

export function useArchiveAgent() {
  return useArchiveAgentIn(getHostRuntimeStore());
}

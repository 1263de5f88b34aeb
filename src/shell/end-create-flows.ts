import { hostPorts } from "@/host-runtime/session/host-ports";
import { createFlowStore } from "@/session/create-flow/create-flow-store";

/** What stood in for a new agent's conversation goes when that is here. */
export function endCreateFlows(): void {
  hostPorts.timelineCaughtUp.connect((serverId, agentId) =>
    createFlowStore.getState().clearByAgent({ serverId, agentId }),
  );
}

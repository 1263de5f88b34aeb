import { hostPorts } from "@/host-runtime/session/host-ports";
import { createFlowStore } from "@/session/create-flow/create-flow-store";

/** Removes the stand-in for a new agent's conversation once the conversation itself is here. */
export function endCreateFlows(): void {
  hostPorts.timelineCaughtUp.connect((serverId, agentId) =>
    createFlowStore.getState().clearByAgent({ serverId, agentId }),
  );
}

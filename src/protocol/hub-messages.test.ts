import { expect, test } from "vitest";
import { HubMessageCorrelationError, parseHubExecutionOutboundMessage } from "./hub-messages.ts";

const flags = ["Streaming", "SessionPersistence", "DynamicModes", "McpServers", "ReasoningStream", "ToolInvocations"];
const agent = {
  id: "a",
  provider: "claude",
  cwd: "/",
  model: null,
  createdAt: "now",
  updatedAt: "now",
  lastUserMessageAt: null,
  status: "idle",
  capabilities: Object.fromEntries(flags.map((name) => [`supports${name}`, true])),
  currentModeId: null,
  availableModes: [],
  pendingPermissions: [],
  persistence: null,
  title: null,
};
const created = (payload: object) => ({
  type: "hub.execution.agent.create.response",
  payload: { requestId: "r", executionId: "e", success: true, error: null, ...payload },
});
const updated = (agentId: string) => ({
  type: "hub.execution.agent.update",
  payload: { executionId: "e", agentId, agent },
});

test("a message about one agent that carries another is refused", () => {
  for (const message of [
    created({ agentId: "a", agent }),
    created({ agentId: null, agent }),
    created({ agentId: "b", agent: null }),
    updated("a"),
  ]) {
    expect(parseHubExecutionOutboundMessage(message).type).toBe(message.type);
  }
  for (const message of [created({ agentId: "b", agent }), updated("b")]) {
    expect(() => parseHubExecutionOutboundMessage(message)).toThrow(new HubMessageCorrelationError(message.type));
  }
});

import type { AgentSnapshotPayload } from "../../src/protocol/agent-records.ts";

/** An idle agent of which nothing is known but its id, as a daemon would send it. */
export function createAgentSnapshot(agent: Partial<AgentSnapshotPayload> = {}): AgentSnapshotPayload {
  return {
    id: "a",
    provider: "claude",
    cwd: "/w",
    model: null,
    createdAt: "2026-01-01T00:00:00Z",
    updatedAt: "2026-01-01T00:00:00Z",
    lastUserMessageAt: null,
    status: "idle",
    capabilities: {
      supportsStreaming: true,
      supportsSessionPersistence: true,
      supportsDynamicModes: true,
      supportsMcpServers: true,
      supportsReasoningStream: true,
      supportsToolInvocations: true,
      supportsRewindConversation: false,
      supportsRewindFiles: false,
      supportsRewindBoth: false,
    },
    currentModeId: null,
    availableModes: [],
    pendingPermissions: [],
    persistence: null,
    title: null,
    labels: {},
    ...agent,
  };
}

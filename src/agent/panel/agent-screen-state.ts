import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import type { ViewedTimelineStatus } from "@/session/timeline/viewed-timeline-owner";
import type { ChatAgent } from "./chat-agent";

/** What the host has said of an agent that its session does not hold. */
export type MissingAgentState = { kind: "resolving" | "not_found" } | { kind: "error"; message: string };

/** How far what is shown of a conversation can be trusted. */
export type AgentScreenSync = "idle" | "reconnecting" | "updating" | "failed" | "retrying";

export type AgentScreenViewState =
  | MissingAgentState
  | {
      kind: "ready";
      agent: ChatAgent;
      sync: AgentScreenSync;
      /** Why there is nothing to show of the conversation. */
      historyError: string | null;
    };

export interface AgentScreenInput {
  /** As the session holds it, or as it was shown last: a record may be away for a moment. */
  agent: ChatAgent | null;
  /** Null while the session holds the agent. */
  missingAgentState: MissingAgentState | null;
  connection: HostConnectionStatus;
  /** How the host's word on the conversation is coming along. */
  visibilityCatchUpStatus: ViewedTimelineStatus;
  visibilityCatchUpError: string | null;
  /** There is something to show of the conversation, be it from this device. */
  hasHydratedHistoryBefore: boolean;
  /** The conversation began here, a moment ago. */
  isJustCreated: boolean;
}

/** What the screen of an agent shows. An agent that was shown once does not make way for a spinner or an error. */
export function deriveAgentScreenViewState(input: AgentScreenInput): AgentScreenViewState {
  const { agent, missingAgentState, hasHydratedHistoryBefore } = input;
  if (missingAgentState?.kind === "not_found") return missingAgentState;
  if (!agent) return missingAgentState ?? { kind: "resolving" };
  const sync = resolveSync(agent, input);
  // An archived agent has its conversation to show as well, and must say when that does not come.
  const hasFailed = input.connection === "online" && input.visibilityCatchUpStatus === "error";
  const historyError = hasFailed && !hasHydratedHistoryBefore ? input.visibilityCatchUpError : null;
  return { kind: "ready", agent, sync, historyError };
}

function resolveSync(
  { archivedAt }: ChatAgent,
  { missingAgentState, connection, visibilityCatchUpStatus, hasHydratedHistoryBefore, isJustCreated }: AgentScreenInput,
): AgentScreenSync {
  if (archivedAt) return "idle";
  // Of a host that cannot be reached the composer tells, with what can be done.
  if (connection !== "online") return connection === "connecting" ? "reconnecting" : "idle";
  if (visibilityCatchUpStatus === "retrying") return "retrying";
  if (visibilityCatchUpStatus === "error" || missingAgentState?.kind === "error") return "failed";
  // Where nothing is shown yet, the empty conversation says what it waits for.
  const isUpdating = visibilityCatchUpStatus === "pending" && hasHydratedHistoryBefore && !isJustCreated;
  return isUpdating ? "updating" : "idle";
}

import type { AgentSnapshot } from "./agent-snapshot.ts";
import { getActiveMessageSubmissions } from "./message-submissions.ts";
import type { SessionState } from "./session-state.ts";
import type { StreamItem } from "./timeline/stream-item.ts";
import type { TimelineRange } from "./timeline/timeline-range.ts";
import { resolveTurnPresentation, TURN_LIVENESS_IDLE, type TurnPresentation } from "./timeline/turn-liveness.ts";

/** An agent that its host lists, or that was asked for by itself. */
export function findAgent(
  session: Pick<SessionState, "agents" | "agentDetails"> | undefined,
  agentId: string,
): AgentSnapshot | undefined {
  return session?.agents.get(agentId) ?? session?.agentDetails.get(agentId);
}

/** How far an agent's timeline is known. */
export type AgentTimelineState =
  | { status: "cold" }
  /** Something to show, from the device or just typed, but nothing yet that the daemon stands for. */
  | { status: "painted"; items: StreamItem[] }
  | {
      status: "synced";
      items: StreamItem[];
      range: TimelineRange | null;
      older: "available" | "none";
      newer: "available" | "none";
    };

const none: StreamItem[] = [];

/** Makes a new record each time: subscribe to a field of it. */
export function selectAgentTimelineState(session: SessionState | undefined, agentId: string): AgentTimelineState {
  const items = session?.agentStreamTail.get(agentId) ?? none;
  if (!session?.agentAuthoritativeHistoryApplied.get(agentId)) {
    return items.length > 0 ? { status: "painted", items } : { status: "cold" };
  }
  return {
    status: "synced",
    items,
    range: session.agentTimelineCursor.get(agentId) ?? null,
    older: session.agentTimelineHasOlder.get(agentId) ? "available" : "none",
    newer: session.agentTimelineHasNewer.get(agentId) ? "available" : "none",
  };
}

/**
 * Where the oldest entry that is held begins. When the held entries have gaps between them, that is in the earliest
 * part, not in the main one. Null while the timeline is not in step with its host. Makes a new record each time.
 */
export function selectOldestHeld(
  session: SessionState | undefined,
  agentId: string,
): { epoch: string; seq: number; hasOlder: boolean } | null {
  const timeline = selectAgentTimelineState(session, agentId);
  if (timeline.status !== "synced" || !timeline.range) return null;
  const { epoch, startSeq, retainedRanges } = timeline.range;
  const earliest = retainedRanges?.[0];
  if (!earliest) return { epoch, seq: startSeq, hasOlder: timeline.older === "available" };
  return { epoch, seq: earliest.startSeq, hasOlder: earliest.hasOlder ?? earliest.startSeq > 1 };
}

/** Makes a new record each time: subscribe to a field of it, or compare field by field. */
export function selectAgentTurnPresentation(session: SessionState | undefined, agentId: string): TurnPresentation {
  const agent = findAgent(session, agentId);
  const submissions = getActiveMessageSubmissions(session?.messageSubmissions.get(agentId));
  return resolveTurnPresentation(agent?.turn ?? TURN_LIVENESS_IDLE, submissions.length > 0);
}

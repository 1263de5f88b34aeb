import { dequal } from "dequal";
import type { TodoEntry } from "../protocol/timeline-items.ts";
import { withHotEntry } from "./layered-map.ts";
import { mapSetter } from "./map-setter.ts";
import { withEntry } from "./preserve-identity.ts";
import type { SessionAccess } from "./session-access.ts";
import type { SessionState } from "./session-state.ts";
import type { HeldTimeline } from "./timeline/live-events.ts";
import type { StreamItem } from "./timeline/stream-item.ts";
import { deriveStreamHead, deriveStreamTail } from "./timeline/stream-lanes.ts";

/** What is known anew of an agent's timeline. What is absent stays. */
export interface AgentTimelineChange extends HeldTimeline {
  /** Whether the host has entries before and after those that are held. */
  older?: "available" | "none" | "unchanged";
  newer?: boolean;
  /** Whether the timeline is complete up to now. */
  synchronized?: boolean;
}

/** The task list that stands last in a conversation, also when it is empty. */
export function latestTasksFromStream(items: readonly StreamItem[]): TodoEntry[] {
  return items.findLast((item) => item.kind === "todo_list")?.items ?? [];
}

/** Lists are held only while they have something in them. */
const filled = <List extends readonly unknown[]>(list: List) => (list.length > 0 ? list : undefined);

/** The fields of the session that hold an agent's conversation. A streamed word costs the same however long that is. */
export function withAgentTimeline(session: SessionState, agentId: string, { record, submissions }: HeldTimeline) {
  const before = session.agentTimelineRecords.get(agentId);
  const submissionsBefore = session.messageSubmissions.get(agentId);
  const submissionsNow = filled(submissions);
  const isHeadSame = before?.open === record?.open && submissionsBefore === submissionsNow;
  const isTailSame = before?.entries === record?.entries;
  const tail = isTailSame ? session.agentStreamTail.get(agentId) : record && deriveStreamTail(record);
  return {
    agentTimelineRecords: withHotEntry(session.agentTimelineRecords, agentId, record),
    agentTimelineCursor: withHotEntry(session.agentTimelineCursor, agentId, record?.range),
    agentStreamTail: withEntry(session.agentStreamTail, agentId, tail),
    agentStreamHead: isHeadSame
      ? session.agentStreamHead
      : withHotEntry(session.agentStreamHead, agentId, filled(deriveStreamHead(record, submissions))),
    messageSubmissions: withEntry(session.messageSubmissions, agentId, submissionsNow),
    ...(!isTailSame && { agentTasks: updateAgentTasks(session, agentId, latestTasksFromStream(tail ?? [])) }),
  };
}

function updateAgentTasks({ agentTasks }: SessionState, agentId: string, tasks: TodoEntry[]) {
  return dequal(tasks, agentTasks.get(agentId) ?? []) ? agentTasks : withEntry(agentTasks, agentId, filled(tasks));
}

/** The only way in which a conversation changes, so that its lists never tell different things. */
function changeTimeline(session: SessionState, agentId: string, change: AgentTimelineChange): Partial<SessionState> {
  const { older = "unchanged", newer, synchronized } = change;
  const { agentTimelineHasOlder, agentTimelineHasNewer, historySyncGeneration } = session;
  return {
    ...withAgentTimeline(session, agentId, change),
    ...(older !== "unchanged" && {
      agentTimelineHasOlder: withEntry(agentTimelineHasOlder, agentId, older === "available"),
    }),
    ...(newer !== undefined && { agentTimelineHasNewer: withEntry(agentTimelineHasNewer, agentId, newer) }),
    ...(synchronized && {
      agentAuthoritativeHistoryApplied: withEntry(session.agentAuthoritativeHistoryApplied, agentId, true),
      agentHistorySyncGeneration: withEntry(session.agentHistorySyncGeneration, agentId, historySyncGeneration),
    }),
  };
}

export type TimelineActions = ReturnType<typeof timelineActions>;

export function timelineActions(access: SessionAccess) {
  const { update } = access;
  return {
    setInitializingAgents: mapSetter(access, "initializingAgents"),

    /** Every view of the agent sees the one request. */
    setAgentTimelineOlderFetchInFlight: (serverId: string, agentId: string, isInFlight: boolean): void =>
      update(serverId, ({ agentTimelineOlderFetchInFlight: before }) => ({
        agentTimelineOlderFetchInFlight: withEntry(before, agentId, isInFlight || undefined),
      })),

    changeAgentTimeline: (serverId: string, agentId: string, change: AgentTimelineChange): void =>
      update(serverId, (session) => changeTimeline(session, agentId, change)),

    changeAgentTimelines: (serverId: string, changes: ReadonlyMap<string, AgentTimelineChange>): void =>
      update(serverId, (session) => {
        let changed = session;
        for (const [agentId, change] of changes) changed = { ...changed, ...changeTimeline(changed, agentId, change) };
        return changed;
      }),

    /** Forgets an agent's conversation. */
    removeAgentTimeline: (serverId: string, agentId: string): void =>
      update(serverId, (session) => ({
        ...withAgentTimeline(session, agentId, { record: undefined, submissions: [] }),
        agentTimelineHasOlder: withEntry(session.agentTimelineHasOlder, agentId, undefined),
        agentTimelineHasNewer: withEntry(session.agentTimelineHasNewer, agentId, undefined),
        agentAuthoritativeHistoryApplied: withEntry(session.agentAuthoritativeHistoryApplied, agentId, undefined),
        agentHistorySyncGeneration: withEntry(session.agentHistorySyncGeneration, agentId, undefined),
      })),

    bumpHistorySyncGeneration: (serverId: string): void =>
      update(serverId, ({ historySyncGeneration }) => ({ historySyncGeneration: historySyncGeneration + 1 })),
  };
}

import { dequal } from "dequal";
import type { TodoEntry } from "../protocol/timeline-items.ts";
import { withHotEntry } from "./layered-map.ts";
import { mapSetter } from "./map-setter.ts";
import { observeMessageSubmissionCanonical } from "./message-submissions.ts";
import { withEntry } from "./preserve-identity.ts";
import type { SessionAccess } from "./session-access.ts";
import type { SessionState } from "./session-state.ts";
import type { StreamItem } from "./timeline/stream-item.ts";
import type { TimelineRange } from "./timeline/timeline-range.ts";

/** What folding live events has changed for one agent. What is absent stays. */
export interface AgentStreamPatch {
  tail?: StreamItem[];
  head?: StreamItem[];
  /** The prompts that the daemon's timeline shows by now. */
  acknowledgedClientMessageIds?: readonly string[];
  taskSnapshot?: TodoEntry[];
}

/** A page that was merged into the timeline. */
export interface AgentTimelineResponseState {
  items: StreamItem[];
  head: StreamItem[];
  range: TimelineRange | null | undefined;
  older: "available" | "none" | "unchanged";
  newer: boolean;
  /** Whether it makes the timeline complete up to now. */
  synchronized: boolean;
  acknowledgedClientMessageIds: readonly string[];
}

/** The task list that stands last in a conversation, also when it is empty. */
export function latestTasksFromStream(items: readonly StreamItem[]): TodoEntry[] {
  return items.findLast((item) => item.kind === "todo_list")?.items ?? [];
}

/** Lists are held only while they have something in them. */
const filled = <List extends readonly unknown[]>(list: List) => (list.length > 0 ? list : undefined);

function observeSubmissions({ messageSubmissions }: SessionState, agentId: string, acknowledged: readonly string[]) {
  const submissions = messageSubmissions.get(agentId);
  if (!submissions) return messageSubmissions;
  return withEntry(messageSubmissions, agentId, filled(observeMessageSubmissionCanonical(submissions, acknowledged)));
}

function updateAgentTasks({ agentTasks }: SessionState, agentId: string, tasks: TodoEntry[] | undefined) {
  if (!tasks || dequal(tasks, agentTasks.get(agentId) ?? [])) return agentTasks;
  return withEntry(agentTasks, agentId, filled(tasks));
}

export type TimelineActions = ReturnType<typeof timelineActions>;

export function timelineActions(access: SessionAccess) {
  const { update } = access;
  return {
    setAgentStreamTail: mapSetter(access, "agentStreamTail"),
    setAgentStreamHead: mapSetter(access, "agentStreamHead"),
    setAgentTimelineCursor: mapSetter(access, "agentTimelineCursor"),
    setAgentTimelineHasOlder: mapSetter(access, "agentTimelineHasOlder"),
    setAgentTimelineHasNewer: mapSetter(access, "agentTimelineHasNewer"),
    setAgentTimelineOlderFetchInFlight: mapSetter(access, "agentTimelineOlderFetchInFlight"),
    setInitializingAgents: mapSetter(access, "initializingAgents"),

    setAgentStreamState: (serverId: string, agentId: string, patch: AgentStreamPatch): void =>
      update(serverId, (session) => {
        const { agentStreamTail, agentStreamHead } = session;
        const { tail, head, acknowledgedClientMessageIds = [], taskSnapshot } = patch;
        return {
          agentStreamTail: tail ? withEntry(agentStreamTail, agentId, tail) : agentStreamTail,
          agentStreamHead: head ? withHotEntry(agentStreamHead, agentId, filled(head)) : agentStreamHead,
          messageSubmissions: observeSubmissions(session, agentId, acknowledgedClientMessageIds),
          agentTasks: updateAgentTasks(session, agentId, taskSnapshot),
        };
      }),

    clearAgentStreamHead: (serverId: string, agentId: string): void =>
      update(serverId, ({ agentStreamHead }) => ({ agentStreamHead: withEntry(agentStreamHead, agentId, undefined) })),

    bumpHistorySyncGeneration: (serverId: string): void =>
      update(serverId, ({ historySyncGeneration }) => ({ historySyncGeneration: historySyncGeneration + 1 })),

    markAgentHistorySynchronized: (serverId: string, agentId: string): void =>
      update(serverId, ({ agentHistorySyncGeneration: generations, historySyncGeneration }) => ({
        agentHistorySyncGeneration: withEntry(generations, agentId, historySyncGeneration),
      })),

    setAgentAuthoritativeHistoryApplied: (serverId: string, agentId: string, isApplied: boolean): void =>
      update(serverId, ({ agentAuthoritativeHistoryApplied: applied }) => ({
        agentAuthoritativeHistoryApplied: withEntry(applied, agentId, isApplied || undefined),
      })),

    applyAgentTimelineResponseState: (serverId: string, agentId: string, page: AgentTimelineResponseState): void =>
      update(serverId, (session) => {
        const { items, head, range, older, newer, synchronized } = page;
        const { agentTimelineHasOlder, agentAuthoritativeHistoryApplied, agentHistorySyncGeneration } = session;
        const latestTasks = latestTasksFromStream(head.some(({ kind }) => kind === "todo_list") ? head : items);
        return {
          agentStreamTail: new Map(session.agentStreamTail).set(agentId, items),
          agentStreamHead: withEntry(session.agentStreamHead, agentId, filled(head)),
          agentTimelineCursor: withEntry(session.agentTimelineCursor, agentId, range ?? undefined),
          agentTimelineHasOlder:
            older === "unchanged"
              ? agentTimelineHasOlder
              : withEntry(agentTimelineHasOlder, agentId, older === "available"),
          agentTimelineHasNewer: withEntry(session.agentTimelineHasNewer, agentId, newer),
          messageSubmissions: observeSubmissions(session, agentId, page.acknowledgedClientMessageIds),
          agentTasks: updateAgentTasks(session, agentId, latestTasks),
          ...(synchronized && {
            agentAuthoritativeHistoryApplied: withEntry(agentAuthoritativeHistoryApplied, agentId, true),
            agentHistorySyncGeneration: withEntry(agentHistorySyncGeneration, agentId, session.historySyncGeneration),
          }),
        };
      }),
  };
}

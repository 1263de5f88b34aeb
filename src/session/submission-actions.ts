/*
 * Keeps the list of sent messages of each agent in step with its timeline. Each action runs inside
 * `update`, reads the agent's present list, has a function of `message-submissions.ts` work out
 * the next one or builds it itself, and stores it through `withAgentTimeline`, which derives the
 * visible lanes from it. A message is begun first and then accepted, stopped or rejected; a
 * handed-off prompt enters as accepted at once.
 */
import {
  acceptMessageSubmission,
  beginMessageSubmission,
  isEchoOf,
  matchSubmission,
  rejectMessageSubmission,
  stopMessageSubmissions,
  type MessageSubmission,
  type RejectionOutcome,
} from "./message-submissions.ts";
import type { SessionAccess } from "./session-access.ts";
import type { SessionState } from "./session-state.ts";
import { withAgentTimeline } from "./timeline-actions.ts";
import type { UserMessageItem } from "./timeline/stream-item.ts";
import type { TimelineRecord } from "./timeline/timeline-record.ts";

type Submissions = readonly MessageSubmission[];

const readSubmissions = (session: SessionState, agentId: string): Submissions =>
  session.messageSubmissions.get(agentId) ?? [];

/**
 * Passes the record on as it is held, so that the settled tail stays and only the head is derived
 * again.
 */
function storeSubmissions(session: SessionState, agentId: string, submissions: Submissions) {
  // An agent without an entry reads as a new empty array each time, so this holds only where a
  // list is stored. For the others `withAgentTimeline` turns an empty list back into no entry.
  if (submissions === readSubmissions(session, agentId)) return {};
  return withAgentTimeline(session, agentId, { record: session.agentTimelineRecords.get(agentId), submissions });
}

export type SubmissionActions = ReturnType<typeof submissionActions>;

/** A message is on screen from the moment that it is sent, until the daemon's timeline shows it or it is taken back. */
export function submissionActions({ update }: SessionAccess) {
  return {
    /** Throws, and changes nothing, for a message without `clientMessageId` and for one that is already there. */
    beginAgentMessageSubmission: (
      serverId: string,
      agentId: string,
      message: UserMessageItem,
      { isUntracked = false } = {},
    ): void =>
      update(serverId, (session) => {
        const { clientMessageId } = message;
        if (!clientMessageId) throw new Error("Beginning a message submission requires client identity");
        const submissions = readSubmissions(session, agentId);
        const record = session.agentTimelineRecords.get(agentId);
        // Both places count: once its echo has come, a message is no longer in the list but only
        // in the record.
        if (
          submissions.some((each) => each.clientMessageId === clientMessageId) ||
          isInTimeline(record, clientMessageId)
        )
          throw new Error(`Submitted user message already exists: ${clientMessageId}`);
        // `sentAfter` is the range held at the time of sending, and undefined while there is no
        // record.
        const submission = { clientMessageId, message, sentAfter: record?.range, ...(isUntracked && { isUntracked }) };
        return storeSubmissions(session, agentId, beginMessageSubmission(submissions, submission));
      }),

    acceptAgentMessageSubmission: (serverId: string, agentId: string, clientMessageId: string): void =>
      update(serverId, (session) =>
        storeSubmissions(session, agentId, acceptMessageSubmission(readSubmissions(session, agentId), clientMessageId)),
      ),

    stopAgentMessageSubmissions: (serverId: string, agentId: string): void =>
      update(serverId, (session) =>
        storeSubmissions(session, agentId, stopMessageSubmissions(readSubmissions(session, agentId))),
      ),

    rejectAgentMessageSubmission: (serverId: string, agentId: string, clientMessageId: string): RejectionOutcome => {
      // Set from within the callback, so `update` has to run that before it returns. If it does
      // not run, "unknown" stands.
      let outcome: RejectionOutcome = "unknown";
      update(serverId, (session) => {
        const rejection = rejectMessageSubmission(readSubmissions(session, agentId), clientMessageId);
        outcome = rejection.outcome;
        return storeSubmissions(session, agentId, rejection.submissions);
      });
      return outcome;
    },

    /** Gives a new agent's conversation the prompt that it was made with. Tells whether that changed anything. */
    handoffCreatedAgentUserMessage: (serverId: string, agentId: string, message: UserMessageItem): boolean => {
      let isChanged = false;
      update(serverId, (session) => {
        const { clientMessageId } = message;
        const submissions = readSubmissions(session, agentId);
        // Unlike beginning a message, a repeated handoff is no error: it changes nothing and
        // returns false.
        if (!clientMessageId || submissions.some((each) => each.clientMessageId === clientMessageId)) return {};
        const submission: MessageSubmission = { clientMessageId, message, status: "accepted" };
        const record = session.agentTimelineRecords.get(agentId);
        // Without a match this is -1, and reading `entries` there gives undefined, the same as
        // having no record.
        const place = record ? record.entries.findIndex((entry) => matchSubmission([submission], entry)) : -1;
        const echo = record?.entries[place];
        if (echo?.sent) return {};
        isChanged = true;
        // Without an echo the prompt waits as a submission, ahead of those sent since, because the
        // conversation began with it.
        if (!record || !echo) return storeSubmissions(session, agentId, [submission, ...submissions]);
        // With an echo, the entry itself takes the prompt and the submissions stay as they are, or
        // it would show twice. `with` copies the array, and the tail is derived again only for a
        // new one.
        const entries = record.entries.with(place, { ...echo, sent: message });
        return withAgentTimeline(session, agentId, { record: { ...record, entries }, submissions });
      });
      return isChanged;
    },
  };
}

function isInTimeline(record: TimelineRecord | undefined, clientMessageId: string): boolean {
  return record?.entries.some(({ item }) => isEchoOf(item, clientMessageId)) === true;
}

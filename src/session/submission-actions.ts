import {
  acceptMessageSubmission,
  beginMessageSubmission,
  rejectMessageSubmission,
  type MessageSubmission,
  type RejectionOutcome,
} from "./message-submissions.ts";
import { withEntry } from "./preserve-identity.ts";
import type { SessionAccess } from "./session-access.ts";
import type { SessionState } from "./session-state.ts";
import type { StreamLanes, UserMessageItem } from "./timeline/stream-item.ts";
import {
  appendSubmittedUserMessage,
  handoffCreatedAgentUserMessageToStream,
  removeSubmittedUserMessage,
} from "./timeline/submitted-prompts.ts";

const lanesOf = (session: SessionState, agentId: string): StreamLanes => ({
  tail: session.agentStreamTail.get(agentId) ?? [],
  head: session.agentStreamHead.get(agentId) ?? [],
});

/** Stores only the lane that changed, so that an agent without one does not get an empty one. */
function storeLanes(session: SessionState, agentId: string, before: StreamLanes, { tail, head }: StreamLanes) {
  const { agentStreamTail, agentStreamHead } = session;
  return {
    agentStreamTail: tail === before.tail ? agentStreamTail : withEntry(agentStreamTail, agentId, tail),
    agentStreamHead: head === before.head ? agentStreamHead : withEntry(agentStreamHead, agentId, head),
  };
}

const storeSubmissions = (session: SessionState, agentId: string, submissions: readonly MessageSubmission[]) => ({
  messageSubmissions: withEntry(session.messageSubmissions, agentId, submissions.length > 0 ? submissions : undefined),
});

export type SubmissionActions = ReturnType<typeof submissionActions>;

/** A message is on screen from the moment that it is sent, until the daemon's timeline shows it or it is taken back. */
export function submissionActions({ update }: SessionAccess) {
  return {
    /** Throws, and changes nothing, for a message without `clientMessageId` and for one that is already there. */
    beginAgentMessageSubmission: (serverId: string, agentId: string, message: UserMessageItem): void =>
      update(serverId, (session) => {
        const { clientMessageId } = message;
        if (!clientMessageId) throw new Error("Beginning a message submission requires client identity");
        const before = lanesOf(session, agentId);
        const submissions = session.messageSubmissions.get(agentId) ?? [];
        return {
          ...storeLanes(session, agentId, before, appendSubmittedUserMessage({ ...before, message })),
          ...storeSubmissions(session, agentId, beginMessageSubmission(submissions, { clientMessageId })),
        };
      }),

    acceptAgentMessageSubmission: (serverId: string, agentId: string, clientMessageId: string): void =>
      update(serverId, (session) => {
        const submissions = session.messageSubmissions.get(agentId);
        if (!submissions) return {};
        return storeSubmissions(session, agentId, acceptMessageSubmission(submissions, clientMessageId));
      }),

    rejectAgentMessageSubmission: (serverId: string, agentId: string, clientMessageId: string): RejectionOutcome => {
      let outcome: RejectionOutcome = "unknown";
      update(serverId, (session) => {
        const rejection = rejectMessageSubmission(session.messageSubmissions.get(agentId) ?? [], clientMessageId);
        outcome = rejection.outcome;
        if (outcome === "unknown") return {};
        const before = lanesOf(session, agentId);
        const after = outcome === "rejected" ? removeSubmittedUserMessage({ ...before, clientMessageId }) : before;
        return {
          ...storeLanes(session, agentId, before, after),
          ...storeSubmissions(session, agentId, rejection.submissions),
        };
      });
      return outcome;
    },

    /** Gives a new agent's conversation the prompt that it was made with. Tells whether that changed anything. */
    handoffCreatedAgentUserMessage: (serverId: string, agentId: string, message: UserMessageItem): boolean => {
      let isChanged = false;
      update(serverId, (session) => {
        const before = lanesOf(session, agentId);
        const after = handoffCreatedAgentUserMessageToStream({ ...before, message });
        isChanged = after.changedTail || after.changedHead;
        return isChanged ? storeLanes(session, agentId, before, after) : {};
      });
      return isChanged;
    },
  };
}

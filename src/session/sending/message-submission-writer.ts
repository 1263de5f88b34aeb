import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { RejectionOutcome } from "../message-submissions.ts";
import { sessionStore } from "../session-store.ts";
import type { UserMessageItem } from "../timeline/stream-item.ts";

/** Shows a message while it is being sent, and settles it. */
export interface MessageSubmissionWriter {
  begin(agentId: string, message: UserMessageItem): void;
  accept(agentId: string, clientMessageId: string): void;
  reject(agentId: string, clientMessageId: string): RejectionOutcome;
}

/** To be made for each message, since what the host can do may change. */
export function createMessageSubmissionWriter(serverId: string): MessageSubmissionWriter {
  const { sessions, ...actions } = sessionStore.getState();
  // Older hosts do not say reliably which message an echo belongs to: it may never end, so it must not look like work.
  const isUntracked = !hostSupportsFeature(sessions.get(serverId)?.serverInfo, "canonicalSubmittedPrompts");
  return {
    begin: (agentId, message) => actions.beginAgentMessageSubmission(serverId, agentId, message, { isUntracked }),
    accept(agentId, clientMessageId) {
      actions.acceptAgentMessageSubmission(serverId, agentId, clientMessageId);
      actions.getSession(serverId)?.viewedTimelineSync?.expectMessage(agentId, clientMessageId);
    },
    reject: (agentId, clientMessageId) => actions.rejectAgentMessageSubmission(serverId, agentId, clientMessageId),
  };
}

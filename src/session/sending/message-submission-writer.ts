import { hostSupportsFeature } from "../../protocol/server-info.ts";
import type { RejectionOutcome } from "../message-submissions.ts";
import { sessionStore } from "../session-store.ts";
import type { StreamLanes, UserMessageItem } from "../timeline/stream-item.ts";
import { appendSubmittedUserMessage, removeSubmittedUserMessage } from "../timeline/submitted-prompts.ts";

/** Shows a message while it is being sent, and settles it. */
export interface MessageSubmissionWriter {
  begin(agentId: string, message: UserMessageItem): void;
  accept(agentId: string, clientMessageId: string): void;
  reject(agentId: string, clientMessageId: string): RejectionOutcome;
}

/** To be made for each message, since what the host can do may change. */
export function createMessageSubmissionWriter(serverId: string): MessageSubmissionWriter {
  const { sessions, ...actions } = sessionStore.getState();
  if (hostSupportsFeature(sessions[serverId]?.serverInfo, "canonicalSubmittedPrompts")) {
    return {
      begin: (agentId, message) => actions.beginAgentMessageSubmission(serverId, agentId, message),
      accept: (agentId, clientMessageId) => actions.acceptAgentMessageSubmission(serverId, agentId, clientMessageId),
      reject: (agentId, clientMessageId) => actions.rejectAgentMessageSubmission(serverId, agentId, clientMessageId),
    };
  }

  // The host doesn't say which message an echo belongs to, so there would be nothing to end the submission.
  const changeLanes = (agentId: string, change: (lanes: StreamLanes) => StreamLanes) => {
    const session = sessionStore.getState().sessions[serverId];
    if (!session) return;
    const tail = session.agentStreamTail.get(agentId) ?? [];
    const head = session.agentStreamHead.get(agentId) ?? [];
    actions.setAgentStreamState(serverId, agentId, change({ tail, head }));
  };
  return {
    begin: (agentId, message) => changeLanes(agentId, (lanes) => appendSubmittedUserMessage({ ...lanes, message })),
    accept() {},
    reject(agentId, clientMessageId) {
      changeLanes(agentId, (lanes) => removeSubmittedUserMessage({ ...lanes, clientMessageId }));
      return "rejected";
    },
  };
}

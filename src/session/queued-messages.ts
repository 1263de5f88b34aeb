import { toErrorMessage } from "@/base/error-message";
import { i18n } from "@/i18n/i18n";
import { withEntry } from "./preserve-identity.ts";
import type { SentMessageIds } from "./sending/settle-message.ts";
import { sessionStore } from "./session-store.ts";
import type { QueuedComposerMessage, SessionState } from "./session-state.ts";
import { generateMessageId } from "./timeline/message-id.ts";

type Queues = SessionState["queuedMessages"];

/** What waits for the agents of one host, oldest first. */
export interface MessageQueue {
  read(agentId: string): QueuedComposerMessage[];
  write(change: (queues: Queues) => Queues): void;
}

export function createMessageQueue(serverId: string): MessageQueue {
  return {
    read: (agentId) => sessionStore.getState().sessions.get(serverId)?.queuedMessages.get(agentId) ?? [],
    write: (change) => sessionStore.getState().setQueuedMessages(serverId, change),
  };
}

type Content = Pick<QueuedComposerMessage, "text" | "attachments" | "emptied">;

interface QueuedMessage {
  agentId: string;
  messageId: string;
  queue: MessageQueue;
}

function changeQueue(
  { agentId, queue }: Pick<QueuedMessage, "agentId" | "queue">,
  change: (messages: QueuedComposerMessage[]) => QueuedComposerMessage[],
): void {
  queue.write((queues) => withEntry(queues, agentId, change(queues.get(agentId) ?? [])));
}

function takeOut(queued: QueuedMessage): QueuedComposerMessage | undefined {
  const { agentId, messageId, queue } = queued;
  const message = queue.read(agentId).find(({ id }) => id === messageId);
  if (message) changeQueue(queued, (messages) => messages.filter(({ id }) => id !== messageId));
  return message;
}

/** Lets a message wait until its agent has finished. Null when there is nothing to say. */
export function queueComposerMessage({
  text,
  attachments,
  emptied,
  ...target
}: Content & Pick<QueuedMessage, "agentId" | "queue">): { queued: QueuedComposerMessage | null } {
  const queued = { id: generateMessageId(), text: text.trim(), attachments, ...(emptied && { emptied }) };
  if (!queued.text && attachments.length === 0) return { queued: null };
  changeQueue(target, (messages) => [...messages, queued]);
  return { queued };
}

/** Gives a message back, with all that it carried. Null when it is gone. */
export function editQueuedComposerMessage(queued: QueuedMessage): QueuedComposerMessage | null {
  return takeOut(queued) ?? null;
}

export type QueuedSendResult =
  | { status: "submitted" }
  /** Someone else has taken the message out. */
  | { status: "missing" }
  /** The message is first in the queue again. */
  | { status: "failed"; errorMessage: string };

/** What sending a queued message needs. */
export interface QueuedDispatch extends Content {
  queuedId: string;
  /** The same in each tab: should several send the message at a time, its host takes it once. */
  clientMessageId: string;
  takeBack: (message: SentMessageIds) => unknown;
}

/** Takes a message out of its queue and sends it. */
export async function sendQueuedComposerMessageNow({
  submitMessage,
  failedToSendMessage,
  ...queued
}: QueuedMessage & {
  submitMessage: (message: QueuedDispatch) => Promise<unknown>;
  failedToSendMessage?: string;
}): Promise<QueuedSendResult> {
  const message = takeOut(queued);
  if (!message) return { status: "missing" };
  let isBack = false;
  function putBack(attempt?: string): void {
    if (isBack) return;
    isBack = true;
    const returned = attempt === undefined ? message!.returned : [...(message!.returned ?? []), attempt];
    changeQueue(queued, (messages) => [{ ...message!, ...(returned && { returned }) }, ...messages]);
  }
  const { id: queuedId, text, attachments, emptied } = message;
  try {
    await submitMessage({
      text,
      attachments,
      queuedId,
      // Another one for each attempt, since a host that has refused a message may do so again.
      clientMessageId: `${queuedId}_${message.returned?.length ?? 0}`,
      ...(emptied && { emptied }),
      takeBack: ({ clientMessageId }) => putBack(clientMessageId),
    });
    return { status: "submitted" };
  } catch (error) {
    // Sending may have failed before `takeBack` could be called.
    putBack();
    const fallback = failedToSendMessage ?? i18n.t("composer.errors.failedToSend");
    return { status: "failed", errorMessage: error instanceof Error ? toErrorMessage(error) : fallback };
  }
}

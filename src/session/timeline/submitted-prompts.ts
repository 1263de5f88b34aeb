import type { StreamItem, StreamLanes, UserMessageItem } from "./stream-item.ts";
import { isUnreconciledLocalUserMessage } from "./user-message.ts";
import { upsertUserMessageAcrossStream, type UserMessageUpsert } from "./user-message-matching.ts";

/** Shows a prompt from the moment that its sending begins, below what still streams. */
export function appendSubmittedUserMessage({
  tail,
  head,
  message,
}: StreamLanes & { message: UserMessageItem }): StreamLanes {
  const { clientMessageId } = message;
  if (!clientMessageId) throw new Error("Submitted user message requires client identity");
  const isHeld = (item: StreamItem) => item.kind === "user_message" && item.clientMessageId === clientMessageId;
  if (tail.some(isHeld) || head.some(isHeld)) {
    throw new Error(`Submitted user message already exists: ${clientMessageId}`);
  }
  return head.length > 0 ? { tail, head: [...head, message] } : { tail: [...tail, message], head };
}

/** Takes a prompt back that could not be sent. One that the daemon has echoed did arrive: it stays. */
export function removeSubmittedUserMessage({
  tail,
  head,
  clientMessageId,
}: StreamLanes & { clientMessageId: string }): StreamLanes {
  const isTakenBack = (item: StreamItem) =>
    item.kind === "user_message" && item.clientMessageId === clientMessageId && isUnreconciledLocalUserMessage(item);
  const without = (items: StreamItem[]) =>
    items.some(isTakenBack) ? items.filter((item) => !isTakenBack(item)) : items;
  return { tail: without(tail), head: without(head) };
}

/** Gives an agent that was made together with its first prompt that prompt, whether its echo is here already or not. */
export function handoffCreatedAgentUserMessageToStream(
  input: StreamLanes & { message: UserMessageItem },
): UserMessageUpsert {
  return upsertUserMessageAcrossStream({ ...input, insert: "tail", presentation: "incoming", matchPolicy: "handoff" });
}

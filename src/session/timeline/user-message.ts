import type { UserMessageItem } from "./stream-item.ts";

/** Its id is the first of `id`, `clientMessageId` and `messageId`; what is empty is left out. */
export function createUserMessage(input: Omit<UserMessageItem, "kind" | "id"> & { id?: string }): UserMessageItem {
  const { clientMessageId, messageId, turnId, timelineCursor, text, timestamp, images, attachments } = input;
  const id = input.id ?? clientMessageId ?? messageId;
  if (!id) throw new Error("User message identity is required");
  return {
    kind: "user_message",
    id,
    ...(clientMessageId && { clientMessageId }),
    ...(messageId && { messageId }),
    ...(turnId && { turnId }),
    ...(timelineCursor && { timelineCursor }),
    text,
    timestamp,
    ...(images?.length && { images }),
    ...(attachments?.length && { attachments }),
  };
}

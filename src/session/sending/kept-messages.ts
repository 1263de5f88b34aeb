/*
 * Binds the generic record store to sent messages: each lies under a shared prefix plus its
 * `clientMessageId`, so keeping one again overwrites its earlier record.
 */
import { SENT_MESSAGE_PREFIX } from "../drafts/text-moves.ts";
import { createKeptRecords } from "./kept-records.ts";
import { SentMessageSchema, type SentMessage } from "./sent-message.ts";

/** Messages to agents that are on their way. */
export const {
  keep: keepMessage,
  forget: forgetMessage,
  isKept: isMessageKept,
  readAll: readKeptMessages,
} = createKeptRecords<SentMessage>({
  keyPrefix: SENT_MESSAGE_PREFIX,
  idOf: ({ clientMessageId }) => clientMessageId,
  schema: SentMessageSchema,
});

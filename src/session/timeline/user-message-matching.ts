import { replaceItem, type StreamItem, type StreamLanes, type UserMessageItem } from "./stream-item.ts";
import { createUserMessage } from "./user-message.ts";

/** "handoff": the incoming message is the local prompt, and the held one may be its echo. */
export type UserMessageMatchPolicy = "canonical-incoming" | "handoff";

/** Whose id, turn, text, time, images and attachments a merged message shows. */
export type UserMessagePresentation = "existing" | "incoming";

type MessageIdentity = Pick<UserMessageItem, "clientMessageId" | "messageId" | "text">;

/** Whether both are one message. Older daemons echo a prompt under its client's id, or with no more than its text. */
export function matchesUserMessage(
  held: MessageIdentity,
  incoming: MessageIdentity,
  policy: UserMessageMatchPolicy = "canonical-incoming",
): boolean {
  if (held.clientMessageId && incoming.clientMessageId) return held.clientMessageId === incoming.clientMessageId;
  if (held.messageId && incoming.messageId) return held.messageId === incoming.messageId;
  return isLegacyEcho(held, incoming) || (policy === "handoff" && isLegacyEcho(incoming, held));
}

function isLegacyEcho(prompt: MessageIdentity, echo: MessageIdentity): boolean {
  if (!prompt.clientMessageId || prompt.messageId || !echo.messageId) return false;
  return echo.messageId === prompt.clientMessageId || echo.text === prompt.text;
}

/** Merges the message into the first that matches it, in place, or inserts it at `insertAt`. */
export function produceUserMessage(
  items: StreamItem[],
  message: UserMessageItem,
  insertAt: number | undefined,
  presentation: UserMessagePresentation,
  policy?: UserMessageMatchPolicy,
): { items: StreamItem[]; index: number; message: UserMessageItem; matched: boolean } {
  for (const [index, held] of items.entries()) {
    if (held.kind !== "user_message" || !matchesUserMessage(held, message, policy)) continue;
    const merged = mergeUserMessage(held, message, presentation);
    return { items: merged === held ? items : items.with(index, merged), index, message: merged, matched: true };
  }
  if (insertAt === undefined) return { items, index: -1, message, matched: false };
  return { items: items.toSpliced(insertAt, 0, message), index: insertAt, message, matched: false };
}

const comparedFields = [
  "id",
  "clientMessageId",
  "messageId",
  "timelineCursor",
  "text",
  "timestamp",
  "images",
  "attachments",
] as const;

function mergeUserMessage(
  held: UserMessageItem,
  incoming: UserMessageItem,
  presentation: UserMessagePresentation,
): UserMessageItem {
  const merged = createUserMessage({
    ...(presentation === "existing" ? held : incoming),
    clientMessageId: incoming.clientMessageId ?? held.clientMessageId,
    messageId: incoming.messageId ?? held.messageId,
    timelineCursor: incoming.timelineCursor ?? held.timelineCursor,
  });
  return comparedFields.every((field) => merged[field] === held[field]) ? held : merged;
}

/** Merges the message into the first that matches it, or inserts it at `index`, by default at the end. */
export function upsertUserMessage(items: StreamItem[], message: UserMessageItem, index = items.length): StreamItem[] {
  return produceUserMessage(items, message, index, "existing").items;
}

export interface UserMessageLocation {
  lane: "tail" | "head";
  index: number;
  /** As it now stands there. */
  message: UserMessageItem;
  /** Whether it merged into one that was held. */
  matched: boolean;
}

export interface UserMessageUpsert extends StreamLanes {
  changedTail: boolean;
  changedHead: boolean;
  /** Null: it matched nothing and was not to be inserted. */
  location: UserMessageLocation | null;
}

export function upsertUserMessageAcrossStream(input: {
  tail: StreamItem[];
  head: StreamItem[];
  message: UserMessageItem;
  /** Where it goes when it matches nothing. */
  insert: "none" | "head" | "tail" | "prepend-tail";
  presentation: UserMessagePresentation;
  matchPolicy?: UserMessageMatchPolicy;
}): UserMessageUpsert {
  const { tail, head, message, insert, presentation, matchPolicy } = input;
  const upsertInto = (lane: "tail" | "head", insertAt?: number): UserMessageUpsert | undefined => {
    const { items, ...place } = produceUserMessage(input[lane], message, insertAt, presentation, matchPolicy);
    if (place.index < 0) return undefined;
    const lanes = { tail, head, [lane]: items };
    return {
      ...lanes,
      changedTail: lanes.tail !== tail,
      changedHead: lanes.head !== head,
      location: { lane, ...place },
    };
  };
  const matched = upsertInto("tail") ?? upsertInto("head");
  if (matched) return matched;
  const inserted =
    insert === "head"
      ? upsertInto("head", head.length)
      : insert !== "none" && upsertInto("tail", insert === "tail" ? tail.length : 0);
  return inserted || { tail, head, changedTail: false, changedHead: false, location: null };
}

/** Puts an echoed prompt at the end, below all that streamed before the echo. */
export function placeCanonicalUserMessageAtTail(
  items: StreamItem[],
  echo: UserMessageItem,
  appendUnmatched: boolean,
): { items: StreamItem[]; message: UserMessageItem; matched: boolean } {
  const { index, message, matched } = produceUserMessage(items, echo, undefined, "existing");
  if (!matched && !appendUnmatched) return { items, message, matched };
  return { items: [...items.filter((_item, place) => place !== index), message], message, matched };
}

/** The prompt is in the turn that the daemon's echo names, or in none. */
export function reconcileCanonicalUserTurnMembership(
  items: StreamItem[],
  clientMessageId: string,
  turnId: string | undefined,
): StreamItem[] {
  const prompt = items.find(
    (item): item is UserMessageItem => item.kind === "user_message" && item.clientMessageId === clientMessageId,
  );
  return !prompt || prompt.turnId === turnId
    ? items
    : replaceItem(items, prompt, createUserMessage({ ...prompt, turnId }));
}

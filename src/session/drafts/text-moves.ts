import { z } from "zod";
import type { BulkKeyValueStore } from "@/base/key-value-store";
import { readableList } from "../readable-list.ts";
import { createDraftRecord, EMPTY_DRAFT, isLaterDraft, type DraftRecord, type Drafts } from "./draft-record.ts";

// What a person has typed moves between drafts, the queues of agents and the messages on their way to a host, and each of
// these is a record of its own. A text is written in its new place before it leaves the old one, and with it goes where it
// came from. So, should the app end in between, its next start finds the text twice and knows which one holds: the new one.

export const DRAFTS_KEY = "ruvak-drafts";
export const QUEUES_KEY = "@ruvak:queued-messages";
/** Each sent message has a record of its own. */
export const SENT_MESSAGE_PREFIX = "@ruvak:sent-message:";
/** The same, of first messages to agents that are being made. */
export const DRAFT_CREATION_PREFIX = "@ruvak:draft-creation:";

/** The draft that a text has left, as it was without the text. */
export const EmptiedDraftSchema = z.object({ draftKey: z.string(), updatedAt: z.number(), version: z.number() });
export type EmptiedDraft = z.infer<typeof EmptiedDraftSchema>;

/** To be called when a text has just been taken out. Undefined when it had not reached the draft, or something is left. */
export function describeEmptiedDraft(drafts: Drafts, draftKey: string): EmptiedDraft | undefined {
  const record = drafts.get(draftKey);
  if (!record || record.lifecycle === "active") return undefined;
  return { draftKey, updatedAt: record.updatedAt, version: record.version };
}

export interface TextMoves {
  /** By messages that wait or are on their way. */
  emptied: readonly EmptiedDraft[];
  /** The ids of messages that have come back, into a draft or a queue. */
  returned: ReadonlySet<string>;
  /** The ids under which messages have waited that are on their way now. */
  sentFromQueue: ReadonlySet<string>;
}

const idsSchema = z.array(z.string()).catch([]);
const optional = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined);
const DraftsSchema = z.object({
  state: z.object({ drafts: z.record(z.string(), z.object({ returned: idsSchema }).catch({ returned: [] })) }),
});
const WaitingSchema = z.object({ returned: idsSchema, emptied: optional(EmptiedDraftSchema) });
const QueuesSchema = readableList(z.object({ messages: readableList(WaitingSchema) }));
const SentSchema = z.object({
  /** First messages have other ids. */
  clientMessageId: z.string().default(""),
  queuedId: optional(z.string()),
  emptied: optional(EmptiedDraftSchema),
});

/** As the device has it now. */
export async function readTextMoves(storage: BulkKeyValueStore): Promise<TextMoves> {
  const prefixes = [SENT_MESSAGE_PREFIX, DRAFT_CREATION_PREFIX];
  const keys = (await storage.getAllKeys()).filter((key) => prefixes.some((prefix) => key.startsWith(prefix)));
  const texts = new Map(await storage.multiGet([DRAFTS_KEY, QUEUES_KEY, ...keys]));
  const drafts = parse(DraftsSchema, texts.get(DRAFTS_KEY))?.state.drafts ?? {};
  const waiting = parse(QueuesSchema, texts.get(QUEUES_KEY))?.flatMap(({ messages }) => messages) ?? [];
  const sent = keys.flatMap((key) => parse(SentSchema, texts.get(key)) ?? []);
  const returned = new Set([...Object.values(drafts), ...waiting].flatMap((place) => place.returned));
  const underWay = sent.filter(({ clientMessageId }) => !returned.has(clientMessageId));
  return {
    emptied: [...waiting, ...sent].flatMap(({ emptied }) => emptied ?? []),
    returned,
    sentFromQueue: new Set(underWay.flatMap(({ queuedId }) => queuedId ?? [])),
  };
}

function parse<Schema extends z.ZodType>(schema: Schema, text: string | null | undefined): z.infer<Schema> | undefined {
  try {
    return schema.parse(JSON.parse(text ?? "null"));
  } catch {
    return undefined; // The store that the record belongs to reports it.
  }
}

/** The drafts without the texts that have left them. What was written since then stays. */
export function withoutTakenTexts(drafts: Drafts, emptied: readonly EmptiedDraft[]): Drafts {
  const left = new Map(drafts);
  for (const { draftKey, updatedAt, version } of emptied) {
    const record = left.get(draftKey);
    const without: DraftRecord = { ...createDraftRecord(record, EMPTY_DRAFT, "sent"), updatedAt, version };
    if (record && isLaterDraft(without, record)) left.set(draftKey, without);
  }
  return left;
}

const beingKept = new Set<Promise<unknown>>();

/**
 * Wrap the writing of a text that has just left its draft in this. Drafts are not written until it has ended: up to
 * then, the stored draft is the only place on the device that has the text.
 */
export function keepBeforeDrafts<Result>(writing: Promise<Result>): Promise<Result> {
  beingKept.add(writing);
  const end = () => void beingKept.delete(writing);
  writing.then(end, end);
  return writing;
}

export const areTakenTextsKept = (): boolean => beingKept.size === 0;

export async function whenTakenTextsAreKept(): Promise<void> {
  while (!areTakenTextsKept()) await Promise.allSettled(beingKept);
}

import { z } from "zod";
import { AgentAttachmentSchema, type AgentAttachment } from "@/protocol/agent-attachments";
import { AgentTimelineEntryPayloadSchema } from "@/protocol/timeline-items";
import { placeOf } from "@/session/timeline/merge-page-entries";
import { lastSeqOf, readPageEntry, type TimelineEntry } from "@/session/timeline/timeline-entry";
import type { UserMessageItem } from "@/session/timeline/stream-item";
import type { TimelineRecord } from "@/session/timeline/timeline-record";
import { createUserMessage } from "@/session/timeline/user-message";

const MAX_ENTRIES = 50;

const { seqStart: seq } = AgentTimelineEntryPayloadSchema.shape;

const StoredEntrySchema = AgentTimelineEntryPayloadSchema.omit({ collapsed: true }).extend({
  /** What was attached to a prompt from here, by name. The host doesn't tell it, and the rest of it is not kept. */
  attached: z.array(AgentAttachmentSchema).optional(),
});

export const StoredTimelineSchema = z.strictObject({
  agentId: z.string(),
  epoch: z.string(),
  startSeq: seq,
  /** Before the first number, as long as the timeline is empty. */
  endSeq: z.int().min(-1),
  hasOlder: z.boolean(),
  /** In the form in which the host tells them. */
  entries: z.array(StoredEntrySchema),
});

/** The end of an agent's timeline. */
export interface StoredTimeline {
  agentId: string;
  record: TimelineRecord;
  hasOlder: boolean;
}

/** Keeps the last entries. To be called only when a row is written, not with every word that streams. */
export function serializeTimeline({ agentId, record, hasOlder }: StoredTimeline): z.infer<typeof StoredTimelineSchema> {
  const { epoch, startSeq, endSeq } = record.range;
  const all = record.open ? [...record.entries, record.open] : record.entries;
  const main = all.filter((entry) => entry.runs.length > 0 && lastSeqOf(entry) >= startSeq);
  const kept = main.slice(-MAX_ENTRIES);
  const isCut = kept.length < main.length;
  return {
    agentId,
    epoch,
    startSeq: isCut ? placeOf(kept[0]!, [record.range]) : startSeq,
    endSeq,
    hasOlder: hasOlder || isCut,
    entries: kept.map(serializeEntry),
  };
}

function serializeEntry({ provider, item, turnId, timestamp, runs, sent }: TimelineEntry) {
  const attached = sent && nameAttachments(sent);
  return {
    provider,
    item,
    ...(turnId && { turnId }),
    timestamp: timestamp.toISOString(),
    seqStart: runs[0]!.startSeq,
    seqEnd: runs.at(-1)!.endSeq,
    sourceSeqRanges: [...runs],
    ...(attached?.length && { attached }),
  };
}

function nameAttachments({ images = [], attachments = [] }: UserMessageItem): AgentAttachment[] {
  return [
    ...images.map(({ id, mimeType, fileName, byteSize }) => ({
      type: "uploaded_file" as const,
      id,
      fileName: fileName ?? mimeType.replace("/", "."),
      mimeType,
      size: byteSize ?? 0,
      path: "",
    })),
    ...attachments.map((attachment) => (attachment.type === "text" ? { ...attachment, text: "" } : attachment)),
  ];
}

function readStoredEntry({ attached, ...stored }: z.infer<typeof StoredEntrySchema>): TimelineEntry {
  const entry = readPageEntry(stored);
  if (!attached || entry.item.type !== "user_message") return entry;
  const { text, clientMessageId, messageId } = entry.item;
  const { timestamp } = entry;
  const sent = createUserMessage({
    // Older hosts echo no more than the text.
    id: clientMessageId || messageId || `user_message_${stored.seqStart}`,
    clientMessageId,
    text,
    timestamp,
    attachments: attached,
  });
  return { ...entry, sent };
}

export function deserializeTimeline(stored: z.infer<typeof StoredTimelineSchema>): StoredTimeline {
  const { agentId, epoch, startSeq, endSeq, hasOlder, entries } = stored;
  const record = {
    range: { epoch, startSeq, endSeq },
    entries: entries.map(readStoredEntry),
    open: null,
  };
  return { agentId, record, hasOlder };
}

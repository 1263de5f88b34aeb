import type { MessageSubmission } from "../message-submissions.ts";
import { deriveOpenItem, deriveStreamItems } from "./derive-stream-items.ts";
import type { StreamItem, StreamLanes } from "./stream-item.ts";
import type { TimelineRecord } from "./timeline-record.ts";

export function deriveStreamTail({ entries, range }: TimelineRecord): StreamItem[] {
  return deriveStreamItems(entries, range.epoch);
}

/** The text that grows, and below it the messages from here that the host has not told of yet. */
export function deriveStreamHead(
  record: TimelineRecord | undefined,
  submissions: readonly MessageSubmission[],
): StreamItem[] {
  const open = record?.open && deriveOpenItem(record.open, record.range.epoch);
  const sent = submissions.map(({ message }) => message);
  return open ? [open, ...sent] : sent;
}

export function deriveStreamLanes(record: TimelineRecord, submissions: readonly MessageSubmission[]): StreamLanes {
  return { tail: deriveStreamTail(record), head: deriveStreamHead(record, submissions) };
}

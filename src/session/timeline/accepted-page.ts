import { applyStreamEvent } from "./apply-stream-event.ts";
import {
  extendItem,
  isMaybeSameMessage,
  replaceItem,
  type AssistantMessageItem,
  type StreamItem,
  type StreamLanes,
  type ThoughtItem,
} from "./stream-item.ts";
import { finalizeActiveThoughts, originOf, reduceStreamUpdate, toChunk } from "./stream-reducer.ts";
import { appendTodoList } from "./task-lists.ts";
import type { TimelineSpan } from "./timeline-range.ts";
import type { TimelineUnit } from "./timeline-unit.ts";
import { matchesUserMessage } from "./user-message-matching.ts";

interface AcceptedPage extends StreamLanes, TimelineSpan {
  units: readonly TimelineUnit[];
  epoch: string;
  /** Whether the part comes after all that is held. */
  isNewest: boolean;
  /** Whether what is held before it ends right there. */
  joinsEarlier: boolean;
  /** Whether what is held after it begins right there. */
  joinsLater: boolean;
}

export interface MergedLanes extends StreamLanes {
  /** The prompts from here that the page confirmed. */
  acknowledgedClientMessageIds: string[];
}

/**
 * Puts a missing part of the timeline in its place. Some of it may stand further down already: a prompt on its way, a
 * call that began in this part and ended live, and what was streamed before anyone knew how it hangs together.
 */
export function applyAcceptedTimelinePage(page: AcceptedPage): MergedLanes {
  const { epoch, startSeq, endSeq, isNewest, joinsEarlier, joinsLater } = page;
  const units = page.units.filter(({ sourceSeqRanges }) => touches(sourceSeqRanges, startSeq, endSeq));
  const { earlier, later } = splitAtPage(page, units);
  const head = isNewest ? [] : page.head;
  const folded = foldUnits(units, epoch, { earlier, joinsEarlier, others: [...later, ...head] });

  const isLeft = (item: StreamItem) => !folded.moved.has(item);
  const rest = later.filter(isLeft);
  const { items, acknowledgedClientMessageIds } = folded;
  if (isNewest) return { tail: items, head: rest, acknowledgedClientMessageIds };
  const settled = finalizeActiveThoughts(items);
  return {
    tail: joinsLater ? joinAtSeam(settled, rest) : [...settled, ...rest],
    head: head.every(isLeft) ? head : head.filter(isLeft),
    acknowledgedClientMessageIds,
  };
}

/** What stands before the page and after it, without what the page tells again. */
function splitAtPage(page: AcceptedPage, units: readonly TimelineUnit[]) {
  const { epoch, startSeq, endSeq, isNewest } = page;
  const items = isNewest ? [...page.tail, ...page.head] : page.tail;
  const seqOf = ({ timelineCursor }: StreamItem) => (timelineCursor?.epoch === epoch ? timelineCursor.seq : Infinity);
  const isEarlier = (item: StreamItem) => {
    if (seqOf(item) < startSeq) return true;
    // A call stands where it began, though later events told of it.
    if (!isToldOfAgain(item) || units.some((unit) => unit.seq >= startSeq && tellsOf(unit, item))) return false;
    return isNewest ? item.kind !== "user_message" && !page.head.includes(item) : seqOf(item) <= endSeq;
  };
  // The newest page also has what came live without a place of its own.
  const isRepeated = (item: StreamItem) =>
    !isToldOfAgain(item) && (seqOf(item) <= endSeq || (isNewest && !item.timelineCursor));
  const place = items.findLastIndex(isEarlier) + 1;
  return { earlier: items.slice(0, place), later: items.slice(place).filter((item) => !isRepeated(item)) };
}

/** Adds the units to the earlier items. Those of the others that a unit tells of move up to it. */
function foldUnits(
  units: readonly TimelineUnit[],
  epoch: string,
  { earlier, joinsEarlier, others }: { earlier: StreamItem[]; joinsEarlier: boolean; others: StreamItem[] },
) {
  // Across a hole no text goes on.
  let items = joinsEarlier ? earlier : [];
  const moved = new Set<StreamItem>();
  const acknowledged = new Set<string>();
  const reservedItemIds = new Set([...earlier, ...others].map(({ id }) => id));
  for (const unit of units) {
    const held = others.find((item) => !moved.has(item) && tellsOf(unit, item));
    if (held) {
      moved.add(held);
      items = [...items, held];
    }
    const { event, timestamp, seqEnd } = unit;
    const options = { source: "canonical", timelineCursor: { epoch, seq: seqEnd }, reservedItemIds } as const;
    if (event.item.type === "user_message") {
      const applied = applyStreamEvent({ tail: items, head: [], event, timestamp, ...options });
      items = applied.tail;
      for (const id of applied.acknowledgedClientMessageIds ?? []) acknowledged.add(id);
    } else {
      items =
        extendStreamedText(items, unit, epoch) ??
        replaceCompaction(items, unit, epoch) ??
        reduceStreamUpdate(items, event, timestamp, options);
    }
  }
  return {
    items: joinsEarlier ? items : [...earlier, ...items],
    moved,
    acknowledgedClientMessageIds: [...acknowledged],
  };
}

/** Which prompts from here the units confirm. */
export function deriveCanonicalAcknowledgements(units: readonly TimelineUnit[], { tail, head }: StreamLanes): string[] {
  const prompts = [...tail, ...head].filter((item) => item.kind === "user_message" && item.clientMessageId);
  return units.flatMap((unit) => {
    const prompt = prompts.find((item) => tellsOf(unit, item));
    return prompt?.kind === "user_message" && prompt.clientMessageId ? [prompt.clientMessageId] : [];
  });
}

function touches(spans: readonly TimelineSpan[], startSeq: number, endSeq: number): boolean {
  return spans.some((span) => span.startSeq <= endSeq && startSeq <= span.endSeq);
}

/** Later events change these wherever they stand. A prompt is one of them: its echo finds it. */
function isToldOfAgain({ kind }: StreamItem): boolean {
  return kind === "tool_call" || kind === "plugin" || kind === "user_message";
}

function tellsOf({ event: { item, turnId }, sourceSeqRanges }: TimelineUnit, held: StreamItem): boolean {
  const { seq = 0 } = held.timelineCursor ?? {};
  switch (held.kind) {
    case "user_message":
      return item.type === "user_message" && matchesUserMessage(held, item);
    case "plugin":
      return item.type === "plugin" && held.pluginId === item.pluginId && held.pluginItemId === item.id;
    case "tool_call":
      return item.type === "tool_call" && held.payload.data.callId === item.callId && held.turnId === turnId;
    case "compaction":
      return item.type === "compaction" && touches(sourceSeqRanges, seq, seq);
    default:
      return false;
  }
}

/** The daemon merges the pieces of a text, so that a unit can begin with what is held. Null: this one does not. */
function extendStreamedText(items: StreamItem[], unit: TimelineUnit, epoch: string): StreamItem[] | null {
  const { event, timestamp, sourceSeqRanges, seqEnd } = unit;
  const { item } = event;
  if (item.type !== "assistant_message" && item.type !== "reasoning") return null;
  const kind = item.type === "reasoning" ? "thought" : item.type;
  const held = items.findLast((it): it is AssistantMessageItem | ThoughtItem => {
    const last = it.timelineCursor;
    return it.kind === kind && last?.epoch === epoch && touches(sourceSeqRanges, last.seq, last.seq);
  });
  if (!held) return null;
  const text = joinOverlapping(held.text, toChunk(item.text));
  const origin = { timestamp, timelineCursor: { epoch, seq: seqEnd } };
  const extended =
    held.kind === "thought"
      ? extendItem(held, origin, { text, status: "loading" })
      : extendItem(held, origin, { text });
  return replaceItem(items, held, extended);
}

/** A marker that has ended is told of again by every page with news of it. Null: this one is not held. */
function replaceCompaction(items: StreamItem[], unit: TimelineUnit, epoch: string): StreamItem[] | null {
  const { event, timestamp, seqEnd } = unit;
  if (event.item.type !== "compaction") return null;
  const held = items.find((item) => item.kind === "compaction" && tellsOf(unit, item));
  if (!held) return null;
  const { type: _type, ...marker } = event.item;
  return replaceItem(items, held, extendItem(held, { timestamp, timelineCursor: { epoch, seq: seqEnd } }, marker));
}

/** The held text can begin earlier than the other one, when a call interrupted it, or later. */
function joinOverlapping(held: string, text: string): string {
  if (text.includes(held)) return text;
  for (let length = Math.min(held.length, text.length); length > 0; length -= 1) {
    if (held.endsWith(text.slice(0, length))) return held + text.slice(length);
  }
  return text;
}

/** A text that was cut between two pages, or by a report of an earlier call, is one again. */
function joinAtSeam(page: StreamItem[], later: StreamItem[]): StreamItem[] {
  const [last, first] = [page.at(-1), later[0]];
  const joined = last && first && joinTexts(last, first);
  return joined ? joinTaskLists(page.slice(0, -1), [joined, ...later.slice(1)]) : joinTaskLists(page, later);
}

/**
 * Without what came before it, the first state of a task list looks like a new list. Now it can tell what it changed.
 * It keeps its id, by which a screen may know its place.
 */
function joinTaskLists(page: StreamItem[], later: StreamItem[]): StreamItem[] {
  const place = later.findIndex(({ kind }) => kind === "todo_list");
  const list = later[place];
  const isMisread = list?.kind === "todo_list" && list.activity.type === "created";
  if (!isMisread || !page.some(({ kind }) => kind === "todo_list")) return [...page, ...later];
  const { id, provider, items, timestamp, timelineCursor } = list;
  const before = [...page, ...later.slice(0, place)];
  const told = appendTodoList(before, provider, items, originOf(list, timestamp, timelineCursor));
  const first = told[before.length];
  return first ? [...told.with(before.length, { ...first, id }), ...later.slice(place + 1)] : [...page, ...later];
}

function joinTexts(earlier: StreamItem, later: StreamItem): StreamItem | undefined {
  if (earlier.kind === "thought" && later.kind === "thought") return { ...later, text: earlier.text + later.text };
  if (earlier.kind !== "assistant_message" || later.kind !== "assistant_message") return undefined;
  return isMaybeSameMessage(earlier, later) ? { ...earlier, ...later, text: earlier.text + later.text } : undefined;
}

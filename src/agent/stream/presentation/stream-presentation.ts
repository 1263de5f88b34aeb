import { isSameList } from "@/base/is-same-list";
import type { StreamItem, ThoughtItem, UserMessageItem } from "@/session/timeline/stream-item";
import {
  prepareToolCallHistory,
  projectToolCallDetailLevel,
  type OverviewToolCallGroup,
  type PreparedToolCallHistory,
  type ToolCallDetailLevel,
} from "../../tool-calls/tool-call-groups";
import { isText, joinMessageParts } from "../join-message-parts";
import { LastingIds } from "./lasting-ids";
import { MessageBlocks } from "./message-blocks";
import { projectPluginTimelineItems, type TimelineTransform } from "./plugin-timeline-items";
import type { GrowingItem, PresentedItem, ToolCallGroupItem } from "./presented-item";
import { stripSpokenInput } from "./spoken-input";
import { withoutCutCompactions } from "./without-cut-compactions";

interface StreamInput {
  /** From the oldest on, as the session holds them. */
  tail: StreamItem[];
  head: StreamItem[];
  transform?: TimelineTransform | undefined;
  level: ToolCallDetailLevel;
  isTurnActive: boolean;
  /** The daemon's id of the turn that runs, as far as it is known. */
  activeTurnId?: string | null;
  /** Rows can read the words that come in from their `source`: the head is the one that the session holds. */
  isLive?: boolean;
}

type Groups = ReadonlyMap<string, OverviewToolCallGroup>;

/** A conversation in the order in which it is read, from the oldest on. */
export interface PresentedStream {
  /** What is settled, each text in one piece: `showHistory` makes rows of the part that is shown. */
  history: StreamItem[];
  /** The finished blocks of a text that still grows. They follow the history. */
  settledBlocks: PresentedItem[];
  /** The end of that text, and whatever stands below it. */
  head: PresentedItem[];
  /** By the id of the item that stands for the run. */
  groups: Groups;
}

interface Settled extends Pick<StreamInput, "transform" | "level"> {
  joined: StreamItem[];
  tail: StreamItem[];
  preparedHistory: PreparedToolCallHistory | null;
}

/**
 * Makes rows of one agent's conversation. Whatever has not changed stays the same object: all that follows compares by
 * identity. Lives as long as the view.
 */
export class StreamPresentation {
  readonly #ids = new LastingIds();
  readonly #blocks = new MessageBlocks();
  readonly #groupRows = new WeakMap<OverviewToolCallGroup, ToolCallGroupItem>();
  readonly #renamedThoughts = new WeakMap<ThoughtItem, ThoughtItem>();
  readonly #steeringPrompts = new WeakMap<UserMessageItem, UserMessageItem>();
  #input: StreamInput | undefined;
  #stream: PresentedStream | undefined;
  #settled: Settled | undefined;
  #shown: { stream: PresentedStream; start: number; rows: PresentedItem[] } | undefined;

  /**
   * The very same stream for as long as a turn does no more than lengthen its last row: that row reads the new words
   * itself, from its `source`.
   */
  present(input: StreamInput): PresentedStream {
    const [before, stream] = [this.#input, this.#stream];
    const isSame =
      before?.tail === input.tail &&
      before.transform === input.transform &&
      before.level === input.level &&
      before.isTurnActive === input.isTurnActive &&
      before.activeTurnId === input.activeTurnId;
    if (stream && isSame && before.head === input.head) return stream;
    this.#input = input;
    const next = this.#read(input);
    const { isTurnActive, isLive = true } = input;
    if (stream && isSame && isTurnActive && isLive && hasOnlyGrown(stream, next)) return stream;
    this.#stream = next;
    return next;
  }

  /** The rows of the history from an index on, with the finished blocks that follow it. */
  showHistory(stream: PresentedStream, start: number): PresentedItem[] {
    const before = this.#shown;
    const isSame =
      before?.start === start &&
      before.stream.history === stream.history &&
      before.stream.settledBlocks === stream.settledBlocks &&
      before.stream.groups === stream.groups;
    if (isSame) return before.rows;
    const rows = stream.history.slice(start).flatMap((item) => this.#toRows(item, stream.groups));
    rows.push(...stream.settledBlocks);
    this.#shown = { stream, start, rows: before && isSameList(before.rows, rows) ? before.rows : rows };
    return this.#shown.rows;
  }

  #read({ tail, head, transform, level, isTurnActive }: StreamInput): PresentedStream {
    const joined = joinMessageParts({ tail: withoutCutCompactions(tail, isTurnActive), head });
    const settled = this.#settle({ joined: joined.tail, transform, level });
    const projected = projectToolCallDetailLevel({
      level,
      tail: settled.tail,
      head: projectPluginTimelineItems(joined.head, transform, "streaming"),
      preparedHistory: settled.preparedHistory,
      isTurnActive,
    });
    const groups = projected.groupsByHostId;
    const settledBlocks: PresentedItem[] = [];
    const rows: PresentedItem[] = [];
    const source = head.findLast(isText);
    const growing = source && joined.head.findLast(isText);
    for (const item of projected.head) {
      const own = this.#toRows(item, groups);
      // Below something that stays in the head, nothing may leave it: it would jump above.
      if (rows.length === 0 && item.kind === "assistant_message") settledBlocks.push(...own.splice(0, own.length - 1));
      const last = own.at(-1);
      if (source && item === growing && last && isText(last))
        own.splice(-1, 1, { ...last, source: { id: source.id, length: source.text.length } } as GrowingItem);
      rows.push(...own);
    }
    const before = this.#stream?.settledBlocks;
    return {
      history: projected.tail,
      settledBlocks: before && isSameList(before, settledBlocks) ? before : settledBlocks,
      head: rows,
      groups,
    };
  }

  /** What follows from the settled items alone, and stays while words stream in. */
  #settle({ joined, transform, level }: Pick<Settled, "joined" | "transform" | "level">): Settled {
    const before = this.#settled;
    if (before?.joined === joined && before.transform === transform && before.level === level) return before;
    const tail = projectPluginTimelineItems(joined, transform);
    this.#settled = { joined, transform, level, tail, preparedHistory: prepareToolCallHistory(level, tail) };
    return this.#settled;
  }

  #toRows(item: StreamItem, groups: Groups): PresentedItem[] {
    switch (item.kind) {
      case "user_message":
        return [this.#placePrompt(stripSpokenInput(item))];
      case "assistant_message":
        return [...this.#blocks.of(item, this.#ids.of(item))];
      case "thought":
        return [this.#nameThought(item)];
      case "tool_call": {
        const group = groups.get(item.id);
        if (!group) return [item];
        let row = this.#groupRows.get(group);
        if (!row) this.#groupRows.set(group, (row = { ...item, id: this.#ids.of(item), group }));
        return [row];
      }
      default:
        return [item];
    }
  }

  /**
   * What is said to an agent at work belongs to its turn until the host tells otherwise. Else the answer above would seem
   * to have ended.
   */
  #placePrompt(item: UserMessageItem): UserMessageItem {
    const turnId = this.#input?.activeTurnId;
    if (!turnId || item.turnId || item.timelineCursor) return item;
    let placed = this.#steeringPrompts.get(item);
    if (placed?.turnId !== turnId) this.#steeringPrompts.set(item, (placed = { ...item, turnId }));
    return placed;
  }

  #nameThought(item: ThoughtItem): ThoughtItem {
    const id = this.#ids.of(item);
    if (id === item.id) return item;
    let renamed = this.#renamedThoughts.get(item);
    if (!renamed) this.#renamedThoughts.set(item, (renamed = { ...item, id }));
    return renamed;
  }
}

function hasOnlyGrown(stream: PresentedStream, next: PresentedStream): boolean {
  return (
    stream.history === next.history &&
    stream.settledBlocks === next.settledBlocks &&
    stream.groups === next.groups &&
    stream.head.length === next.head.length &&
    stream.head.every((item, index) => item === next.head[index] || isLongerForm(item, next.head[index]!))
  );
}

/** Whether the row gets from one to the other by reading on in its source. */
function isLongerForm(item: PresentedItem, next: PresentedItem): boolean {
  if (!("source" in item && "source" in next) || item.id !== next.id || item.source.id !== next.source.id) return false;
  const grown = next.text.length - item.text.length;
  return grown === next.source.length - item.source.length && next.text.startsWith(item.text);
}

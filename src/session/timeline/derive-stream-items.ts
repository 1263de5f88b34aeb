import type { AgentTimelineCursor, TodoEntry } from "../../protocol/timeline-items.ts";
import type { AgentToolCallData, CompactionItem, ItemOrigin, StreamItem, TodoListItem } from "./stream-item.ts";
import { tellTaskList, type PreviousPlace, type TaskListState } from "./task-lists.ts";
import { isBlankText, lastSeqOf, type TimelineEntry } from "./timeline-entry.ts";
import { readTaskListCall } from "./tool-calls.ts";
import { createUserMessage } from "./user-message.ts";

/** What an entry is by itself. Null: nothing to see. */
type Derived = StreamItem | TaskListState | null;

/** Entries and their lists never change, so neither does what is derived of them. */
const ofEntry = new WeakMap<TimelineEntry, Derived>();
const ofEntries = new WeakMap<readonly TimelineEntry[], StreamItem[]>();
/** A task list tells what has changed since it was told of last. */
const toldOfTasks = new WeakMap<TimelineEntry, ToldOfTasks>();

/** Compactions that have ended, by the item with which they began. */
const endedCompactions = new WeakMap<CompactionItem, { end: CompactionItem; whole: CompactionItem }>();

type ToldOfTasks = ReturnType<typeof tellTaskList> & PreviousPlace & { previous: TodoListItem | undefined };

/** The entries as a conversation. An entry that is the same gives the very same item. */
export function deriveStreamItems(entries: readonly TimelineEntry[], epoch: string): StreamItem[] {
  const known = ofEntries.get(entries);
  if (known) return known;
  const items: StreamItem[] = [];
  const taskLists = new Map<string, number>();
  const ids = new Set<string>();
  for (const entry of entries) {
    let derived = ofEntry.get(entry);
    if (derived === undefined) ofEntry.set(entry, (derived = deriveEntry(entry, epoch)));
    if (!derived || (isBlankPiece(entry) && !goesOn(items, derived))) continue;
    if (!("kind" in derived)) putTaskList(items, taskLists, entry, derived);
    // An entry with several numbers tells of a compaction from its beginning to its end. One with a single number may
    // be the end of a compaction that is shown already.
    else if (derived.kind === "compaction" && !hasSeveralNumbers(entry)) putCompaction(items, derived);
    else items.push(withOwnId(entry, derived, ids));
  }
  ofEntries.set(entries, items);
  return items;
}

/**
 * Gives an item another id if its own is taken: older hosts may have taken a message twice when it was sent again, and
 * some providers count their calls anew each turn.
 */
function withOwnId(entry: TimelineEntry, item: StreamItem, taken: Set<string>): StreamItem {
  const isTaken = taken.has(item.id);
  const own = isTaken ? { ...item, id: `${item.id}:${entry.runs[0]?.startSeq ?? entry.localId}` } : item;
  if (isTaken) ofEntry.set(entry, own);
  taken.add(own.id);
  return own;
}

/** The text that grows at the end of a timeline. */
export function deriveOpenItem(entry: TimelineEntry, epoch: string): StreamItem | null {
  const derived = isBlankText(entry) ? null : deriveEntry(entry, epoch);
  if (!derived || !("kind" in derived)) return null;
  return derived.kind === "thought" ? { ...derived, status: "loading" } : derived;
}

function hasSeveralNumbers({ runs: [first, ...rest] }: TimelineEntry): boolean {
  return rest.length > 0 || (first !== undefined && first.startSeq < first.endSeq);
}

/** A prompt without words can still have pictures. */
function isBlankPiece(entry: TimelineEntry): boolean {
  return entry.item.type !== "user_message" && isBlankText(entry);
}

/**
 * Whether `next` continues the last text, which may have been cut in two by a compaction, a prompt or news of something
 * further up. An empty line is shown only then. After a prompt, nothing but the same message id proves it.
 */
function goesOn(items: readonly StreamItem[], next: StreamItem | TaskListState): boolean {
  const place = items.findLastIndex(({ kind }) => kind !== "user_message" && kind !== "compaction");
  const item = items[place];
  if (!item || !("kind" in next) || item.kind !== next.kind) return false;
  const [id, nextId] = [item, next].map((text) => (text.kind === "assistant_message" ? text.messageId : undefined));
  return (
    id === nextId && (id !== undefined || !items.some(({ kind }, index) => index > place && kind === "user_message"))
  );
}

/** The end of a compaction is shown where it began. */
function putCompaction(items: StreamItem[], told: CompactionItem): void {
  // A compaction that was cut off with its turn never ends, so only one of the same turn can be meant.
  const isBegun = (item: StreamItem) =>
    item.kind === "compaction" && item.status === "loading" && item.turnId === told.turnId;
  const place = items.findLastIndex(isBegun);
  const start = items[place];
  if (told.status === "loading" || start?.kind !== "compaction") return void items.push(told);
  let ended = endedCompactions.get(start);
  if (ended?.end !== told) {
    ended = { end: told, whole: { ...start, ...told, id: start.id, timestamp: start.timestamp } };
    endedCompactions.set(start, ended);
  }
  items[place] = ended.whole;
}

function putTaskList(
  items: StreamItem[],
  taskLists: Map<string, number>,
  entry: TimelineEntry,
  state: TaskListState,
): void {
  const place = taskLists.get(state.provider);
  const previous = place === undefined ? undefined : (items[place] as TodoListItem);
  let told = toldOfTasks.get(entry);
  const isPreviousLast = place === items.length - 1;
  const isPreviousAnswered = place !== undefined && items.findLastIndex(({ kind }) => kind === "user_message") > place;
  const isKnown =
    told?.previous === previous &&
    told?.isPreviousLast === isPreviousLast &&
    told.isPreviousAnswered === isPreviousAnswered;
  if (!told || !isKnown) {
    const at = { isPreviousLast, isPreviousAnswered };
    told = { previous, ...at, ...tellTaskList(previous, at, state) };
    toldOfTasks.set(entry, told);
  }
  if (told.replaced && place !== undefined) items[place] = told.replaced;
  if (told.added.length === 0) return;
  items.push(...told.added);
  taskLists.set(state.provider, items.length - 1);
}

function deriveEntry(entry: TimelineEntry, epoch: string): Derived {
  const { item, provider, timestamp, turnId, runs, localId, sent } = entry;
  const first = runs[0]?.startSeq;
  const timelineCursor: AgentTimelineCursor | undefined =
    first === undefined ? undefined : { epoch, seq: lastSeqOf(entry) };
  const origin: ItemOrigin = { timestamp, ...(timelineCursor && { timelineCursor }), ...(turnId && { turnId }) };
  // An entry has the same first number whether it was streamed or fetched.
  const id = `${item.type}_${first ?? localId}`;
  switch (item.type) {
    case "user_message": {
      const { messageId, clientMessageId, text } = item;
      if (sent) return createUserMessage({ ...sent, ...origin, timestamp: sent.timestamp, turnId, messageId });
      return createUserMessage({ id: clientMessageId || messageId || id, clientMessageId, messageId, ...origin, text });
    }
    case "assistant_message": {
      const { messageId, text } = item;
      return { kind: "assistant_message", id, ...origin, ...(messageId && { messageId }), text };
    }
    case "reasoning":
      return { kind: "thought", id, ...origin, text: item.text, status: "ready" };
    case "tool_call": {
      const tasks = readTaskListCall(provider, item);
      if (tasks === "hidden") return null;
      if (tasks) return taskList(tasks.map(({ text, completed }) => ({ text, completed })));
      const { type: _type, ...call } = item;
      const data: AgentToolCallData = { provider, ...call };
      const identity = turnId ? `${encodeURIComponent(turnId)}/${encodeURIComponent(call.callId)}` : call.callId;
      return { kind: "tool_call", id: `agent_tool_${identity}`, ...origin, payload: { source: "agent", data } };
    }
    case "todo":
      return taskList(item.items);
    case "error":
      return notification("error", "error", item.message || "Unknown error");
    case "notification":
      return notification("notification", item.level, item.message);
    case "compaction": {
      const { type: _type, ...marker } = item;
      return { kind: "compaction", id, ...origin, ...marker };
    }
    case "plugin": {
      const { type: _type, id: pluginItemId, kind: itemKind, ...content } = item;
      return { kind: "plugin", id: `${item.pluginId}/${item.id}`, ...origin, ...content, pluginItemId, itemKind };
    }
    case "unreadable":
      return null;
  }

  function taskList(items: TodoEntry[]): TaskListState {
    return { id, provider, items, ...origin };
  }
  function notification(
    sourceType: "error" | "notification",
    level: "info" | "warning" | "error",
    message: string,
  ): StreamItem {
    return { kind: "notification", id, ...origin, sourceType, level, message };
  }
}

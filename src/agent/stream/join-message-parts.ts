import type {
  AssistantMessageItem,
  StreamItem,
  StreamLanes,
  ThoughtItem,
  UserMessageItem,
} from "@/session/timeline/stream-item";

/** What an agent writes piece by piece. */
type TextItem = AssistantMessageItem | ThoughtItem;

/** A settled list whose texts are whole. */
interface Settled {
  items: StreamItem[];
  /** What the list ends with: a text and what does not end it, or nothing. */
  end: StreamItem[];
  /** What stands above the end. */
  above: StreamItem[];
  /** The same with the compactions in the end, for when its text goes on after them. */
  aboveText: StreamItem[];
}

const settledLists = new WeakMap<StreamItem[], Settled>();
/** By its second part, each joined text: as long as the parts are the same, so is the text. */
const joinedTexts = new WeakMap<TextItem, { text: TextItem; joined: TextItem }>();

/**
 * A message to an agent can arrive in the middle of a sentence, or of a code block, and so can the end of a tool call,
 * a compaction, or what a plugin was asked for. The conversation keeps each part in its turn; shown or copied, the text
 * is in one piece, with the compactions above it and all else below. A text that may still grow stands in the head,
 * with the prompts below it.
 */
export function joinMessageParts({ tail, head }: StreamLanes): StreamLanes {
  let settled = settledLists.get(tail);
  if (!settled) settledLists.set(tail, (settled = settle(tail)));
  const { items, end, above, aboveText } = settled;
  const live = joinParts([...end, ...head]);
  const mayGrow = end.length > 0 && (live[0] !== end[0] || isWithinText(end));
  if (mayGrow && live[0]?.kind === "compaction") return { tail: aboveText, head: live.filter(isNoCompaction) };
  if (mayGrow) return { tail: above, head: live };
  return { tail: items, head: live.length === end.length + head.length ? head : live.slice(end.length) };
}

function settle(tail: StreamItem[]): Settled {
  const items = joinParts(tail);
  const last = items.findLastIndex(({ kind }) => !isBetweenParts(kind));
  const start = last >= 0 && isText(items[last]!) ? last : items.length;
  const [above, end] = [items.slice(0, start), items.slice(start)];
  const compactions = end.filter((item) => !isNoCompaction(item));
  return { items, end, above, aboveText: compactions.length > 0 ? [...above, ...compactions] : above };
}

function joinParts(items: StreamItem[]): StreamItem[] {
  const whole: StreamItem[] = [];
  /** Where the last text stands, while nothing that ends it is below. */
  let textAt = -1;
  let isPrompted = false;
  for (const item of items) {
    const text = whole[textAt];
    if (text && isText(text) && isText(item) && goesOn(text, item, isPrompted)) {
      const below = whole.splice(textAt).slice(1);
      whole.push(...below.filter((each) => !isNoCompaction(each)));
      textAt = whole.length;
      whole.push(join(text, item), ...below.filter(isNoCompaction));
      continue;
    }
    if (item.kind === "user_message") isPrompted ||= isTakenUp(item);
    else if (!isBetweenParts(item.kind)) {
      textAt = isText(item) ? whole.length : -1;
      isPrompted = false;
    }
    whole.push(item);
  }
  return whole.length === items.length ? items : whole;
}

const isNoCompaction = ({ kind }: StreamItem) => kind !== "compaction";

/** What can come in the middle of a text, and does not end it. */
function isBetweenParts(kind: StreamItem["kind"]): boolean {
  return kind === "user_message" || kind === "compaction" || kind === "plugin";
}

export function isText(item: StreamItem): item is TextItem {
  return item.kind === "assistant_message" || item.kind === "thought";
}

/** A prompt that the host has not told of yet can't have ended anything. */
function isTakenUp({ messageId, timelineCursor }: UserMessageItem): boolean {
  return !!messageId || !!timelineCursor;
}

function goesOn(text: TextItem, next: TextItem, isPrompted: boolean): boolean {
  if (text.kind !== next.kind) return false;
  const [id, nextId] = [text, next].map((item) => (item.kind === "assistant_message" ? item.messageId : undefined));
  return nextId ? nextId === id : !isPrompted && next.turnId === text.turnId;
}

function join(text: TextItem, next: TextItem): TextItem {
  const known = joinedTexts.get(next);
  if (known?.text === text) return known.joined;
  const joined: TextItem = { ...text, ...next, id: text.id, text: text.text + next.text };
  joinedTexts.set(next, { text, joined });
  return joined;
}

/** Whether the prompts came while the agent was writing: it reads them, and may go on where it was. */
function isWithinText([text, ...prompts]: StreamItem[]): boolean {
  return prompts.length > 0 && !!text?.turnId && prompts.every(({ turnId }) => turnId === text.turnId);
}

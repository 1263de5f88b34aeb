import type { AgentTimelineItem } from "@/protocol/timeline-items";
import type { PluginItem, StreamItem } from "@/session/timeline/stream-item";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";

/** What a plugin shows in place of an item. */
export interface PluginTimelineEntry {
  pluginId: string;
  id: string;
  kind: string;
  version: number;
  data?: unknown;
}

/** Gives nothing where no plugin has a say, and an empty list where the item is not to be shown. */
export interface TimelineTransform {
  (offered: {
    item: AgentTimelineItem;
    phase: TextPhase;
    sourceId: string;
  }): readonly PluginTimelineEntry[] | undefined;
  /** The types of items that plugins ask for; all types when left out. */
  itemTypes?: ReadonlySet<string>;
}

type Projected = readonly StreamItem[];
const projections = new WeakMap<TimelineTransform, WeakMap<StreamItem, Map<TextPhase, Projected>>>();

/** The items with what plugins show in their place. The very same list where they change nothing. */
export function projectPluginTimelineItems(
  items: StreamItem[],
  transform: TimelineTransform | undefined,
  phase: TextPhase = "complete",
): StreamItem[] {
  if (!transform) return items;
  const { itemTypes } = transform;
  const projected = items.map((item, index) => {
    // Of ten thousand items hardly any concern a plugin, and the others must cost nothing.
    if (itemTypes && !itemTypes.has(typeOf(item))) return item;
    const shown = project(item, transform, phase);
    if (shown[0] === item) return item;
    return isSameTaskList(items[index - 1], item) ? [] : shown;
  });
  return projected.some((shown, index) => shown !== items[index]) ? projected.flat() : items;
}

/** What the host calls it. */
function typeOf(item: StreamItem): string {
  if (item.kind === "thought") return "reasoning";
  if (item.kind === "todo_list") return "todo";
  return item.kind === "notification" ? item.sourceType : item.kind;
}

/** Of one update several items can tell, each of another task. A plugin is given the whole list, and shows it once. */
function isSameTaskList(before: StreamItem | undefined, item: StreamItem): boolean {
  return item.kind === "todo_list" && before?.kind === "todo_list" && before.items === item.items;
}

function project(item: StreamItem, transform: TimelineTransform, phase: TextPhase): Projected {
  let ofTransform = projections.get(transform);
  if (!ofTransform) projections.set(transform, (ofTransform = new WeakMap()));
  let ofItem = ofTransform.get(item);
  if (!ofItem) ofTransform.set(item, (ofItem = new Map()));
  let shown = ofItem.get(phase);
  if (!shown) ofItem.set(phase, (shown = ask(item, transform, phase)));
  return shown;
}

function ask(item: StreamItem, transform: TimelineTransform, phase: TextPhase): Projected {
  const offered = toWireItem(item);
  if (!offered) return [item];
  const entries = transform({
    item: deepFreeze(JSON.parse(JSON.stringify(offered)) as AgentTimelineItem),
    phase: isGrowing(item, phase) ? "streaming" : "complete",
    sourceId: item.id,
  });
  return entries?.map((entry) => toPluginItem(item, entry)) ?? [item];
}

function toPluginItem(
  { timestamp, timelineCursor, turnId }: StreamItem,
  { pluginId, id, kind, version, data }: PluginTimelineEntry,
): PluginItem {
  return {
    kind: "plugin",
    id: `${pluginId}/${id}`,
    timestamp,
    ...(timelineCursor && { timelineCursor }),
    ...(turnId && { turnId }),
    pluginId,
    pluginItemId: id,
    itemKind: kind,
    version,
    data,
  };
}

function isGrowing(item: StreamItem, phase: TextPhase): boolean {
  if (item.kind === "assistant_message") return phase === "streaming";
  if (item.kind === "thought") return item.status === "loading";
  return item.kind === "tool_call" && item.payload.data.status === "running";
}

/** As the host told of it; what plugins made themselves is not offered again. */
function toWireItem(item: StreamItem): AgentTimelineItem | undefined {
  switch (item.kind) {
    case "user_message": {
      const { text, messageId, clientMessageId } = item;
      return {
        type: "user_message",
        text,
        ...(messageId && { messageId }),
        ...(clientMessageId && { clientMessageId }),
      };
    }
    case "assistant_message": {
      const { text, messageId } = item;
      return { type: "assistant_message", text, ...(messageId && { messageId }) };
    }
    case "thought":
      return { type: "reasoning", text: item.text };
    case "tool_call": {
      const { provider: _provider, ...call } = item.payload.data;
      return { type: "tool_call", ...call };
    }
    case "todo_list":
      return { type: "todo", items: item.items };
    case "notification": {
      const { sourceType, level, message } = item;
      return sourceType === "error" ? { type: "error", message } : { type: "notification", level, message };
    }
    case "compaction": {
      const { status, trigger, preTokens } = item;
      return { type: "compaction", status, ...(trigger && { trigger }), ...(preTokens !== undefined && { preTokens }) };
    }
    case "plugin":
      return undefined;
  }
}

/** No plugin can change the conversation. */
function deepFreeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null) {
    for (const part of Object.values(value)) deepFreeze(part);
    Object.freeze(value);
  }
  return value;
}

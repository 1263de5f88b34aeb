/*
 * Asks the plugins in their order what to make of an item, and turns the first answer into checked
 * entries. Transformers whose query names the item's type are called until one returns something
 * other than undefined; parseTransformResult then checks that result and throws at the first thing
 * wrong. The same loop catches this, so a bad result is logged and the search goes on.
 */
import { isRecord } from "@/base/is-record";
import type { PluginTimelineTransformer } from "@/plugins/records/contributions";
import type { PluginTimelineEntry, TimelineTransform } from "../stream/presentation/plugin-timeline-items";

export interface TransformingPlugin {
  id: string;
  timelineTransformers: readonly PluginTimelineTransformer[];
}

type Offered = Parameters<TimelineTransform>[0] & { plugins: readonly TransformingPlugin[] };

/** What the first plugin that has a say makes of the item; nothing where none has. One that fails is passed over. */
export function transformTimelineItem({ item, phase, sourceId, plugins }: Offered): PluginTimelineEntry[] | undefined {
  for (const { id: pluginId, timelineTransformers } of plugins) {
    for (const { id, query, transform } of timelineTransformers) {
      if (query.itemType !== item.type) continue;
      try {
        const result = transform({ item, phase });
        // Parsing belongs inside the try: one bad entry discards the whole result, its good
        // entries too. An empty `items` passes and ends the search with [].
        if (result !== undefined) return parseTransformResult(result, pluginId, sourceId);
      } catch (error) {
        console.warn(`[Plugins] Timeline transformer failed: ${pluginId}/${id}`, error);
      }
    }
  }
  return undefined;
}

function parseTransformResult(result: unknown, pluginId: string, sourceId: string): PluginTimelineEntry[] {
  if (!isRecord(result)) throw new Error("transform must return an object containing items");
  if (!Array.isArray(result.items)) throw new Error("transform result items must be an array");
  return result.items.map((entry: unknown, index) => {
    if (!isRecord(entry) || entry.type !== "plugin")
      throw new Error('transformed timeline items must have type "plugin"');
    // The default id comes from the entry's place: the second entry of source "s" gets "s/1". It
    // stands in for undefined only; an empty id fails below.
    const { kind, id = `${sourceId}/${index}`, version, data } = entry;
    // "card-2" passes; "Card" and "2card" do not.
    if (typeof kind !== "string" || !/^[a-z][a-z0-9-]*$/.test(kind))
      throw new Error(`invalid transformed timeline item kind: ${String(kind)}`);
    if (typeof id !== "string" || !id) throw new Error(`invalid transformed timeline item id: ${String(id)}`);
    if (typeof version !== "number" || !Number.isInteger(version) || version < 1)
      throw new Error(`invalid transformed timeline item version: ${String(version)}`);
    if (!isTimelineData(data)) throw new Error(`transformed timeline item ${kind} data must be JSON-compatible`);
    // A copy: what the plugin does to its own later must not reach the conversation.
    return { pluginId, id, kind, version, data: JSON.parse(JSON.stringify(data)) };
  });
}

/** Whether JSON says all of it. `within` are the objects that this one lies in: none may hold itself. */
function isTimelineData(value: unknown, within: readonly object[] = []): boolean {
  // JSON would write NaN and the infinities as null.
  if (typeof value === "number") return Number.isFinite(value);
  if (value === null || typeof value === "string" || typeof value === "boolean") return true;
  // Undefined, functions, symbols and bigints end here. `within` holds the ancestors, not all that
  // was seen, so [a, a] passes while an `a` inside itself fails instead of recursing without end.
  if (typeof value !== "object" || within.includes(value)) return false;
  const isPart = (part: unknown) => isTimelineData(part, [...within, value]);
  // Array.from makes a hole an undefined, which then fails; `every` on the array itself would skip
  // it.
  if (Array.isArray(value)) return Array.from(value as unknown[]).every(isPart);
  const prototype: unknown = Object.getPrototypeOf(value);
  // Dates, maps and class instances are refused, since JSON would not give them back as they were.
  const isPlain = prototype === null || prototype === Object.prototype;
  // JSON drops symbol keys without a word, so an object that has one is refused.
  return isPlain && Object.getOwnPropertySymbols(value).length === 0 && Object.values(value).every(isPart);
}

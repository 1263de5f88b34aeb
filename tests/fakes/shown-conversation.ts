import type { StreamItem } from "../../src/session/timeline/stream-item.ts";
import type { TimelineRange } from "../../src/session/timeline/timeline-range.ts";
import { formatLines, PlayedTimeline } from "./played-timeline.ts";

/** What an app shows of an agent's conversation. */
export interface ShownConversation {
  items: readonly StreamItem[];
  range: TimelineRange | undefined;
}

/** What is shown should be what the host holds, all of it or its end: every word, in order, once. Gives the first fault. */
export function findDifference({ items, range }: ShownConversation, host: PlayedTimeline): string | undefined {
  const ids = items.map(({ id }) => id);
  const place = `${range?.epoch} ${range?.endSeq}`;
  const fault =
    differ("ids", ids, [...new Set(ids)]) ?? differ("range", [place], [`${host.epoch} ${host.rows.at(-1)?.seq ?? 0}`]);
  const shown = readItems(items);
  if (fault || !range || (range.startSeq === 1 && !range.retainedRanges))
    return fault ?? differ("text", shown, host.read());
  // What began before the part that is held is not there to separate texts, so only the words are compared.
  const since = new PlayedTimeline();
  since.rows = host.rows.filter(({ seq }) =>
    [range, ...(range.retainedRanges ?? [])].some((part) => part.startSeq <= seq && seq <= part.endSeq),
  );
  return differ("words", wordsOf(shown), wordsOf(since.read()));
}

function differ(what: string, shown: readonly string[], truth: readonly string[]): string | undefined {
  const length = Math.max(shown.length, truth.length);
  const place = Array.from({ length }, (_, index) => index).find((index) => shown[index] !== truth[index]);
  if (place === undefined) return undefined;
  const near = (lines: readonly string[]) => JSON.stringify(lines.slice(Math.max(0, place - 2), place + 3));
  return `${what}, from ${place} on:\nshown ${near(shown)}\ntruth ${near(truth)}`;
}

function wordsOf(lines: string[]): string[] {
  const texts = lines.filter((line) => /^(says|prompt)/.test(line)).map((line) => line.replace(/^.*?: /, ""));
  return texts.flatMap((text) => text.trim().split(/\s+/));
}

function readItems(items: readonly StreamItem[]): string[] {
  const lines: { key: string; text: string }[] = [];
  for (const item of items) {
    const last = lines.at(-1);
    switch (item.kind) {
      case "assistant_message":
      case "thought": {
        const key = item.kind === "thought" ? "thinks" : `says ${item.messageId ?? ""}`;
        if (last?.key === key) last.text += item.text;
        else lines.push({ key, text: item.text });
        break;
      }
      case "tool_call":
        lines.push({
          key: `call ${item.turnId ?? ""} ${item.payload.data.callId}`,
          text: item.payload.data.status,
        });
        break;
      case "plugin":
        lines.push({ key: `plugin ${item.pluginItemId}`, text: String(item.data) });
        break;
      case "user_message":
        lines.push({ key: "prompt", text: item.text });
        break;
      case "notification":
        lines.push({ key: item.sourceType, text: item.message });
        break;
      default: // What a task list or a compaction shows depends on those before it.
    }
  }
  return formatLines(lines);
}

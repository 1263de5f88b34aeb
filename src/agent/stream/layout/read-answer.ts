import type { StreamItem } from "@/session/timeline/stream-item";
import { continuesResponse } from "../turn-boundaries";
import type { StreamLayout } from "./stream-layout";

/**
 * What an agent has written in one answer, down to the text `last`, as markdown. The rows run from the oldest on, those
 * that are live behind those of the history: an answer can have its last words in both.
 */
export function readAnswer(rows: readonly StreamItem[], last: StreamItem, layout: Pick<StreamLayout, "of">): string {
  const texts: string[] = [];
  for (let index = rows.indexOf(last), below: StreamItem | undefined; rows[index]; index -= 1) {
    const item = rows[index]!;
    // What stands above missing messages was part of another answer, or is cut off from this one.
    if (below && (!continuesResponse(item, below) || layout.of(item)?.missingAfter != null)) break;
    if (item.kind === "assistant_message") texts.push(item.text.trimEnd());
    below = item;
  }
  return texts.toReversed().join("\n\n");
}

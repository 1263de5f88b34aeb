/*
 * Turns the counts of a run into one sentence: kinds that didn't occur drop out, and the others
 * are translated and joined.
 */
import type { TFunction } from "i18next";
import { capitalize } from "./name-words";
import type { OverviewSummary } from "./tool-call-groups";

type Texts = "editedFiles" | "commands" | "readFiles" | "searches" | "otherTools" | "ruvakCalls";

/**
 * The order here is the order within the sentence.
 */
const PARTS: [count: keyof OverviewSummary, texts: Texts][] = [
  ["editedFileCount", "editedFiles"],
  ["commandCount", "commands"],
  ["readFileCount", "readFiles"],
  ["searchCount", "searches"],
  ["otherToolCount", "otherTools"],
  ["ruvakCallCount", "ruvakCalls"],
];

/** "Edited 2 files, ran 1 command, and read 3 files": what a run of tool calls did. */
export function formatOverviewSummary(summary: OverviewSummary, t: TFunction): string {
  const parts = PARTS.filter(([count]) => summary[count] > 0).map(([name, texts]) => {
    const count = summary[name];
    return t(`toolCallGroup.${texts}.${count === 1 ? "one" : "other"}`, { count });
  });
  return joinSummaryParts(parts, t("toolCallGroup.and"));
}

export function joinSummaryParts(parts: string[], and: string): string {
  const last = parts.at(-1) ?? "";
  const others = parts.slice(0, -1);
  // No parts give an empty text, and a single one needs no "and".
  if (others.length === 0) return capitalize(last);
  // The comma before "and" comes with the third part: "a" and "b" give "A and b", with "c" it is
  // "A, b, and c".
  return capitalize(`${others.join(", ")}${others.length > 1 ? "," : ""} ${and} ${last}`);
}

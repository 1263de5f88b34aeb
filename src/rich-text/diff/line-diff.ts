import type { DiffLine } from "../../protocol/checkout-records.ts";
import { align, type Step } from "./align.ts";
import { splitIntoLines } from "./unified-diff.ts";

/** Enough for 700 changed lines; without a bound one long minified line would stop the app. */
const MAX_COMPARISONS = 500_000;

/** A part of a line. */
export interface WordDiffSegment {
  text: string;
  /** The line that stands in place of this one, or of which this one takes the place, does not have it. */
  changed: boolean;
}

export interface ComparedLine extends DiffLine {
  segments?: WordDiffSegment[];
}

const LINE_TYPES = { same: "context", removed: "remove", added: "add" } as const;

/** The lines to show of an edit; a removed line and an added one right below it also tell which words changed. */
export function buildLineDiff(before: string | undefined, after: string | undefined): ComparedLine[] {
  const budget = { comparisons: MAX_COMPARISONS };
  const steps = align(splitIntoLines(before), splitIntoLines(after), budget);
  const lines = steps.map(({ type, text }): ComparedLine => ({ type: LINE_TYPES[type], content: text }));
  for (const [index, line] of lines.entries()) {
    const next = lines[index + 1];
    if (line.type !== "remove" || next?.type !== "add") continue;
    const words = align(splitIntoWords(line.content), splitIntoWords(next.content), budget);
    line.segments = toSegments(words, "removed");
    next.segments = toSegments(words, "added");
  }
  return lines;
}

function splitIntoWords(text: string): string[] {
  return text.match(/\w+|\W+/g) ?? [];
}

function toSegments(words: Step[], side: "removed" | "added"): WordDiffSegment[] {
  const segments: WordDiffSegment[] = [];
  for (const { type, text } of words) {
    if (type !== "same" && type !== side) continue;
    const changed = type === side;
    const last = segments.at(-1);
    if (last?.changed === changed) last.text += text;
    else segments.push({ text, changed });
  }
  return segments;
}

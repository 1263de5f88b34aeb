import { stripVTControlCharacters } from "node:util";
import { countSameAtEnd, countSameAtStart } from "../../../src/base/count-same.ts";

/** In characters. A conversation keeps each text for good, and every client fetches it. */
const longestText = 50_000;

export function keepStart(text: string): string {
  return text.length > longestText ? `${text.slice(0, longestText)}\n…` : text;
}

/** For output: its end says how it went. */
export function keepEnd(text: string): string {
  return text.length > longestText ? `…\n${text.slice(-longestText)}` : text;
}

/** The same for what a command has written for a terminal: without its colours, and the blanks that fill its lines. */
export function keepOutput(text: string): string {
  const lines = stripVTControlCharacters(keepEnd(text)).split("\n");
  return lines.map((line) => line.trimEnd()).join("\n");
}

const contextLines = 3;

/**
 * What differs between two texts, with a few lines around it. Many agents give the whole file before and after, where a
 * line or two have changed.
 */
export function keepChange(before: string, after: string): { oldString: string; newString: string } {
  const old = before.split("\n");
  const now = after.split("\n");
  const start = countSameAtStart(old, now);
  const end = countSameAtEnd(old, now, start);
  const cut = (lines: string[]) =>
    lines.slice(Math.max(0, start - contextLines), lines.length - Math.max(0, end - contextLines)).join("\n");
  return { oldString: keepStart(cut(old)), newString: keepStart(cut(now)) };
}

const sign = (mark: string, lines: string[]) => lines.map((line) => mark + line);

/** The same as the lines of a diff. */
export function writeChange(before: string, after: string): string[] {
  const { oldString, newString } = keepChange(before, after);
  const old = oldString ? oldString.split("\n") : [];
  const now = newString ? newString.split("\n") : [];
  const start = countSameAtStart(old, now);
  const end = countSameAtEnd(old, now, start);
  return [
    ...sign(" ", now.slice(0, start)),
    ...sign("-", old.slice(start, old.length - end)),
    ...sign("+", now.slice(start, now.length - end)),
    ...sign(" ", now.slice(now.length - end)),
  ];
}

import { stripVTControlCharacters } from "node:util";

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

/** How many lines two texts share at their start and at their end. */
function findShared(old: readonly string[], now: readonly string[]): { start: number; end: number } {
  const shorter = Math.min(old.length, now.length);
  let start = 0;
  while (start < shorter && old[start] === now[start]) start += 1;
  let end = 0;
  while (end < shorter - start && old.at(-1 - end) === now.at(-1 - end)) end += 1;
  return { start, end };
}

const contextLines = 3;

/**
 * What differs between two texts, with a few lines around it. Many agents give the whole file before and after, where a
 * line or two have changed.
 */
export function keepChange(before: string, after: string): { oldString: string; newString: string } {
  const old = before.split("\n");
  const now = after.split("\n");
  const { start, end } = findShared(old, now);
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
  const { start, end } = findShared(old, now);
  return [
    ...sign(" ", now.slice(0, start)),
    ...sign("-", old.slice(start, old.length - end)),
    ...sign("+", now.slice(start, now.length - end)),
    ...sign(" ", now.slice(now.length - end)),
  ];
}

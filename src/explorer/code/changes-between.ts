import { Text } from "@codemirror/state";
import { countSameAtEnd, countSameAtStart } from "@/base/count-same";
import { align } from "@/rich-text/diff/align";

interface Change {
  from: number;
  to: number;
  insert: Text;
}

/** Enough for 700 changed lines. Beyond, whole stretches are replaced. */
const MAX_COMPARISONS = 500_000;

/** What leads from one text to the other, and touches only what differs: cursors and undo steps elsewhere stay. */
export function changesBetween(before: Text, after: Text): Change[] {
  const changes: Change[] = [];
  let line = 0;
  let removed = 0;
  let added: string[] = [];
  function finishStretch(): void {
    // As many lines as before are most likely the same ones, each changed for itself.
    const size = removed === added.length ? 1 : Math.max(removed, added.length);
    for (let at = 0; at < Math.max(removed, added.length); at += size) {
      const [start, end] = [line + at, line + Math.min(at + size, removed)];
      changes.push(narrow(before, replaceLines(before, start, end, added.slice(at, at + size))));
    }
    line += removed;
    removed = 0;
    added = [];
  }
  for (const { type, text } of align(before.toJSON(), after.toJSON(), { comparisons: MAX_COMPARISONS })) {
    if (type === "added") added.push(text);
    else if (type === "removed") removed += 1;
    else {
      finishStretch();
      line += 1;
    }
  }
  finishStretch();
  return changes;
}

interface Replacement {
  from: number;
  to: number;
  insert: string;
}

/** With the line break after them or, for the last ones, with that before them. Lines count from 0. */
function replaceLines(text: Text, start: number, end: number, lines: readonly string[]): Replacement {
  const startOf = (line: number) => text.line(line + 1).from;
  if (end < text.lines)
    return { from: startOf(start), to: startOf(end), insert: lines.map((each) => `${each}\n`).join("") };
  if (start === 0) return { from: 0, to: text.length, insert: lines.join("\n") };
  return { from: text.line(start).to, to: text.length, insert: lines.map((each) => `\n${each}`).join("") };
}

/** Leaves out what is the same at both ends. */
function narrow(text: Text, { from, to, insert }: Replacement): Change {
  const old = text.sliceString(from, to);
  const start = countSameAtStart(old, insert);
  const end = countSameAtEnd(old, insert, start);
  const lines = insert.slice(start, insert.length - end).split("\n");
  return { from: from + start, to: to - end, insert: Text.of(lines) };
}

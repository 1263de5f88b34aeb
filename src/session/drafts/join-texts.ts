import { countSameAtEnd, countSameAtStart } from "../../base/count-same.ts";

interface Change {
  /** Where the letters stood that were replaced. */
  start: number;
  end: number;
  letters: string[];
}

function findChange(before: readonly string[], after: string): Change {
  const letters = Array.from(after);
  const start = countSameAtStart(before, letters);
  const rest = countSameAtEnd(before, letters, start);
  return { start, end: before.length - rest, letters: letters.slice(start, letters.length - rest) };
}

/**
 * Makes one text of two that have both come of `before`, with all that was typed in either. Where that was at the same
 * place, the first one's stands in front.
 */
export function joinTexts(before: string, first: string, second: string): string {
  if (first === second) return first;
  // Two beginnings have nothing to do with each other.
  if (!before) return [first, second].filter(Boolean).join("\n");
  // By whole signs: half of one is no letter.
  const old = Array.from(before);
  const changes = [findChange(old, first), findChange(old, second)];
  const [one, other] = changes.toSorted((a, b) => a.start - b.start || a.end - b.end) as [Change, Change];
  const end = Math.max(one.end, other.end);
  const middle =
    one.end <= other.start
      ? [...one.letters, ...old.slice(one.end, other.start), ...other.letters]
      : changes.flatMap((change) => [
          ...old.slice(one.start, change.start),
          ...change.letters,
          ...old.slice(change.end, end),
        ]);
  return [...old.slice(0, one.start), ...middle, ...old.slice(end)].join("");
}

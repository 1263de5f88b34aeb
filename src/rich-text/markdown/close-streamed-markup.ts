import { MAX_NESTING } from "./bound-markdown";

/** Where the next run of exactly these backticks ends, or -1. */
function findCodeEnd(text: string, ticks: string, from: number): number {
  const run = /`+/g;
  run.lastIndex = from;
  for (let found = run.exec(text); found; found = run.exec(text)) if (found[0] === ticks) return run.lastIndex;
  return -1;
}

/** An address that has not arrived whole: its link shows already, an image waits. */
function closeAddress(text: string): string {
  return text.replace(/(!?)(\[[^[\]\n]*\]\()[^()\n]*$/, (_, image: string, label: string) =>
    image ? "" : `${label})`,
  );
}

/**
 * Ends the emphasis, code and link that a text still growing has begun, and hides marks at its very end that may yet
 * become anything: bold words are bold from their first letter on, and no asterisks flash up before them.
 */
export function closeStreamedMarkup(text: string): string {
  const open: string[] = [];
  const close = (shown: string, ending = "") => `${shown.trimEnd()}${ending}${open.toReversed().join("")}`;
  const marks = /\\[^]|`+|\*+|_+|~~/g;
  for (let found = marks.exec(text); found; found = marks.exec(text)) {
    let [run] = found;
    const before = text[found.index - 1] ?? " ";
    const after = text[marks.lastIndex];
    if (run.startsWith("\\")) continue;
    if (run.startsWith("`")) {
      const end = findCodeEnd(text, run, marks.lastIndex);
      if (end === -1) return after ? close(text, run) : close(text.slice(0, found.index));
      marks.lastIndex = end;
      continue;
    }
    while (/\S/.test(before) && open.length > 0 && run.startsWith(open.at(-1)!)) run = run.slice(open.pop()!.length);
    const isWithinWord = /\w/.test(before);
    if (!after && run && (!isWithinWord || open.at(-1)?.startsWith(run))) return close(text.slice(0, -run.length));
    if (run && after && /\S/.test(after) && !isWithinWord && open.length < MAX_NESTING) open.push(run);
  }
  const shown = closeAddress(text);
  return open.length > 0 ? close(shown) : shown;
}

import type { CheckoutDiffFile, DiffHunk, DiffLine } from "@/protocol/checkout-records";
import type { DiffLayout } from "./diff-look";

/** The texts of one row: a single one, or an old and a new one with a gap where a side has none. */
export type RowTexts = [string] | [string | undefined, string | undefined];

/**
 * Calls back for each row that a file's lines take, in the order of `buildUnifiedDiffLines` and `buildSplitDiffRows`. Those
 * make records of every line; this is for what has to be known of all lines at once.
 */
export function forEachRow({ hunks }: CheckoutDiffFile, layout: DiffLayout, visit: (...texts: RowTexts) => void): void {
  for (const { lines } of hunks) {
    if (layout === "unified") for (const { content } of lines) visit(content);
    else forEachSplitRow(lines, visit);
  }
}

function forEachSplitRow(lines: readonly DiffLine[], visit: (...texts: RowTexts) => void): void {
  visit(lines.find(({ type }) => type === "header")?.content ?? "@@");
  let removed: string[] = [];
  let added: string[] = [];
  const flush = () => {
    for (let index = 0; index < Math.max(removed.length, added.length); index += 1) visit(removed[index], added[index]);
    removed = [];
    added = [];
  };
  for (const { type, content } of lines) {
    if (type === "remove") removed.push(content);
    else if (type === "add") added.push(content);
    else if (type === "context") {
      flush();
      visit(content, content);
    }
  }
  flush();
}

/** The same without a look at any text. */
export function countRows({ hunks }: CheckoutDiffFile, layout: DiffLayout): number {
  if (layout === "unified") return hunks.reduce((count, { lines }) => count + lines.length, 0);
  return hunks.reduce((count, hunk) => count + countSplitRows(hunk), 0);
}

function countSplitRows({ lines }: DiffHunk): number {
  let count = 1;
  let removed = 0;
  let added = 0;
  for (const { type } of lines) {
    if (type === "remove") removed += 1;
    else if (type === "add") added += 1;
    else if (type === "context") {
      count += Math.max(removed, added) + 1;
      removed = 0;
      added = 0;
    }
  }
  return count + Math.max(removed, added);
}

/*
 * Checks the rows that the diff tree functions make from a flat list of files, and which file
 * objects `retainDiffFiles` and `shareCommitFileDiff` carry over. The sharing checks compare by
 * identity where it matters, because equal copies would pass `toEqual` as well.
 */
import { expect, test } from "vitest";
import { buildDiffTree, collectDirPaths, compressSingleChildChains, flattenDiffTree } from "./diff-tree";
import { retainDiffFiles, shareCommitFileDiff } from "./share-diff";

/**
 * Each file counts +1 -2, so a folder's totals tell how many files lie below it: +3 -6 means
 * three.
 */
const file = (path: string, tokens?: { text: string; style: null }[]) => ({
  path,
  additions: 1,
  deletions: 2,
  isNew: false,
  isDeleted: false,
  hunks: [
    { oldStart: 1, oldCount: 1, newStart: 1, newCount: 1, lines: [{ type: "add" as const, content: "x", tokens }] },
  ],
});

const rowsOf = (paths: string[], collapsed: string[] = []) =>
  flattenDiffTree(compressSingleChildChains(buildDiffTree(paths.map((path) => file(path)))), new Set(collapsed)).map(
    (row) =>
      row.kind === "file"
        ? `${row.depth} ${row.file.path} #${row.fileIndex}`
        : `${row.depth} ${row.displayName}/ +${row.additions} -${row.deletions}`,
  );

// The number after # is the file's position in the list passed in, not its row: `A/y.txt` comes
// first but keeps #2.
test("shows folders first, with the changes below them, and joins those that hold only one", () => {
  expect(rowsOf(["b.txt", "a/x.txt", "A/y.txt"])).toEqual([
    "0 A/ +1 -2",
    "1 A/y.txt #2",
    "0 a/ +1 -2",
    "1 a/x.txt #1",
    "0 b.txt #0",
  ]);
  const paths = ["src/app/ui/a", "src/app/ui/b", "src/app/c"];
  // `src` holds only `app`, so they share one row, while `ui` has `c` beside it and keeps its own.
  // A joined row collapses by its full path, `src/app`.
  expect(rowsOf(paths, ["src/app/ui"])).toEqual(["0 src/app/ +3 -6", "1 ui/ +2 -4", "1 src/app/c #2"]);
  expect(rowsOf(paths, ["src/app"])).toEqual(["0 src/app/ +3 -6"]);
  expect(collectDirPaths(buildDiffTree(paths.map((path) => file(path))))).toEqual(["src", "src/app", "src/app/ui"]);
  expect(rowsOf([])).toEqual([]);
});

test("keeps the objects of files that are as they were", () => {
  const before = [file("a"), file("b")];
  expect(retainDiffFiles(before, [file("a"), file("b")])).toBe(before);
  // Files are matched by path, so a new order still reuses both objects.
  const swapped = retainDiffFiles(before, [file("b"), file("a")]);
  expect([swapped[0] === before[1], swapped[1] === before[0]]).toEqual([true, true]);
  expect(retainDiffFiles(before, [file("a")])).toEqual([before[0]]);
  // Only the tokens differ here, and that is enough for the new object to be taken.
  const highlighted = file("b", [{ text: "x", style: null }]);
  expect(retainDiffFiles(before, [file("a"), highlighted])[1]).toBe(highlighted);
  const none = { file: null };
  expect(shareCommitFileDiff(none, { file: null })).toBe(none);
});

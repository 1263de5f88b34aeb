import { expect, test } from "vitest";
import type { CheckoutDiffFile, DiffLine } from "./checkout-records.ts";
import { buildNumberedDiffHunks, buildSplitDiffRows, buildUnifiedDiffLines } from "./numbered-diff-rows.ts";

const types = { "-": "remove", "+": "add", " ": "context", "@": "header" } as const;

/** Each line as git prints it. */
function fileOf(...lines: string[]): CheckoutDiffFile {
  const parsed = lines.map((line): DiffLine => ({
    type: types[line[0] as keyof typeof types],
    content: line.slice(1),
  }));
  const hunk = { oldStart: 10, oldCount: 0, newStart: 12, newCount: 0, lines: parsed };
  return { path: "a.ts", isNew: false, isDeleted: false, additions: 0, deletions: 0, hunks: [hunk] };
}

test("each side counts for itself, and a line that did not change can be commented on at both", () => {
  const file = fileOf("@@ one", "-X", "+Z", " same");
  const [hunk] = buildNumberedDiffHunks(file);
  expect(hunk!.hunkHeader).toBe("@ one");
  expect(hunk!.lines.map((line) => [line.oldLineNumber, line.newLineNumber, line.unifiedCell?.key])).toEqual([
    [null, null, undefined],
    [10, null, "a.ts:old:10"],
    [null, 12, "a.ts:new:12"],
    [11, 13, "a.ts:new:13"],
  ]);
  expect(hunk!.lines[3]!.oldCell!.key).toBe("a.ts:old:11");
  expect(buildUnifiedDiffLines(file).map(({ key, lineNumber }) => [key, lineNumber])).toEqual([
    ["0-0", null],
    ["0-1", 10],
    ["0-2", 12],
    ["0-3", 13],
  ]);
});

test.each([
  ["more removed than added", [" a", "-X", "-Y", "+Z", " b"], ["@@", "a|a", "X|Z", "Y|", "b|b"]],
  ["added before removed", ["@@", "+Z", "-X"], ["@", "X|Z"]],
  ["a second header", ["@1", "+Z", "@2", "+W"], ["1", "|Z", "|W"]],
])("side by side: %s", (_, lines, expected) => {
  const rows = buildSplitDiffRows(fileOf(...lines));
  expect(
    rows.map((row) => (row.kind === "header" ? row.content : `${row.left?.content ?? ""}|${row.right?.content ?? ""}`)),
  ).toEqual(expected);
});

/*
 * Runs texts through the line diff and the unified diff parser and compares the result in a
 * compact notation, with signs in front and changed words in brackets. The long inputs exceed the
 * budget for exact comparison, so they exercise the path through anchors.
 */
import { expect, test } from "vitest";
import { DIFF_LINE_SIGNS } from "./diff-line-signs.ts";
import { buildLineDiff, type ComparedLine } from "./line-diff.ts";
import { parseUnifiedDiff } from "./unified-diff.ts";

/** What changed in a line stands in brackets. */
function show({ type, content, segments }: ComparedLine): string {
  const sign = DIFF_LINE_SIGNS[type];
  if (!segments) return sign + content;
  return sign + segments.map(({ text, changed }) => (changed ? `[${text}]` : text)).join("");
}

// Only a removed line directly above an added one is compared by words: of x, y against p, q that
// is just y and p. An accented letter is no \w, so "café" splits into "caf" and "é".
test.each([
  ["nothing", "", "", []],
  ["a new text", "", "x", ["+x"]],
  ["a changed line", "a\r\nfoo bar\n", "a\nfoo baz\n", [" a", "-foo [bar]", "+foo [baz]", " "]],
  ["removals first", "x\ny", "p\nq", ["-x", "-[y]", "+[p]", "+q"]],
  ["a moved line", "a\nb\nc", "b\nc\na", ["-a", " b", " c", "+a"]],
  ["letters with accents", "café", "cafè", ["-caf[é]", "+caf[è]"]],
])("%s", (_, before, after, lines) => {
  expect(buildLineDiff(before, after).map(show)).toEqual(lines);
});

const numbered = (count: number, separator: string) => Array.from({ length: count }, (_, n) => `n${n}`).join(separator);
// After the seven equal lines at the start, some 25 million comparisons would remain, against a
// budget of 500,000.
test("a long text still shows just what changed", () => {
  const text = numbered(5000, "\n");
  const changed = text.replace("n7\n", "new\n").replace("n4000\n", "");
  const lines = buildLineDiff(text, changed).filter(({ type }) => type !== "context");
  expect(lines.map(show)).toEqual(["-[n7]", "+[new]", "-n4000"]);
});

// The separators repeat and cannot be anchors; the numbers occur once each and can.
test("a long minified line still shows just what changed", () => {
  const text = numbered(50_000, ";");
  const lines = buildLineDiff(text, text.replace("n7;", "new;").replace("n4000;", "old;"));
  expect(lines.map((line) => show(line).match(/\[.+?\]/g))).toEqual([
    ["[n7]", "[n4000]"],
    ["[new]", "[old]"],
  ]);
});

// The third file starts without "diff --git". Inside a hunk "--- comment" is a removed line, and
// showing it puts back the sign that parsing took off.
test("a unified diff loses the lines that name its files, and none that look like them", () => {
  const file = ["diff --git a/x b/x", "index 1..2", "--- a/x", "+++ b/x"];
  const hunk = ["@@ -1,2 +1,2 @@", "--- comment", "+++i;", "", " same", "\\ No newline at end of file"];
  const lines = parseUnifiedDiff([...file, ...hunk, ...file, ...hunk, ...file.slice(2), ...hunk].join("\r\n"));
  expect(lines.map(show).map((line) => line.trimEnd())).toEqual([...hunk, ...hunk, ...hunk]);
  expect(lines.slice(0, 6).map(({ type }) => type)).toEqual([
    "header",
    "remove",
    "add",
    "context",
    "context",
    "header",
  ]);
});

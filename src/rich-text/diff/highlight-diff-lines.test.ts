/*
 * Checks that the two sides of a diff are coloured apart, and that a path without a known language
 * gives back the very same array.
 */
import { expect, test } from "vitest";
import { getLanguageForFile } from "@/base/code/grammars";
import { highlightDiffLines } from "./highlight-diff-lines";
import type { ComparedLine } from "./line-diff";

/**
 * The backtick in the removed line is never closed: read as one text with the rest, it would turn
 * the lines below into a string.
 */
const diff: ComparedLine[] = [
  { type: "header", content: "@@ -1 +1 @@" },
  { type: "remove", content: "const a = `open" },
  { type: "add", content: "const a = 1;" },
  { type: "context", content: "const b = 2;" },
  { type: "context", content: "" },
];

test("each side of a diff is coloured as a text of its own, and what stayed as it is now", async () => {
  // Highlighting is synchronous and cannot wait for a grammar, so it is loaded first.
  await getLanguageForFile("x.js")?.load();
  const [header, removed, added, context, empty] = highlightDiffLines(diff, "src/a.js");
  expect(header).toBe(diff[0]);
  expect(removed?.tokens?.at(-1)).toEqual({ text: "`open", style: "string" });
  expect(added?.tokens?.[0]).toEqual({ text: "const", style: "keyword" });
  expect(context?.tokens?.[0]).toEqual({ text: "const", style: "keyword" });
  expect(empty?.tokens).toEqual([{ text: "", style: null }]);
});

test.each(["Makefile", ".env", "a.unheardof"])("a diff of %s stays as it is", (path) => {
  expect(highlightDiffLines(diff, path)).toBe(diff);
});

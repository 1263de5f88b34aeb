/*
 * Checks how a text is cut into blocks, first whole and then as it grows. The growing text goes
 * through one splitter that keeps its pieces between calls, and each result must equal that of a
 * fresh split.
 */
import { expect, test } from "vitest";
import { createMarkdownBlockSplitter, splitMarkdownBlocks } from "./split-markdown-blocks";

test.each([
  ["", []],
  [" \n\n", []],
  ["\n\na\nb\n\n\nc\n", ["a\nb", "c"]],
  ["# a\n- b", ["# a\n- b"]],
  ["```\na\n\n\nb\n```\nc", ["```\na\n\n\nb\n```\nc"]],
  ["```\na\n\nb", ["```\na\n\nb"]],
  ["1%\r9%\r\n\r\n```\r\na\r\n\r\nb", ["1%\n9%\r", "```\r\na\r\n\r\nb"]],
  ["    a\n\n    b", ["    a\n\n    b"]],
  ["- a\n\n  b\n\n\n- c\n\nd", ["- a\n\n  b\n\n\n- c", "d"]],
  ["> a\n\n> b", ["> a", "> b"]],
  ["a [b]\n\n\n[b]: /c\n\n[d]: /e", ["a [b]\n\n[b]: /c\n\n[d]: /e"]],
  ["[b]: /c\n\na [b]\n\nd", ["[b]: /c\n\na [b]", "d"]],
  ["[b]: /c", ["[b]: /c"]],
])("%j splits into %j", (text, blocks) => {
  expect(splitMarkdownBlocks(text)).toEqual(blocks);
});

test("a text that grows letter by letter splits as if it were new, and settled blocks stay", () => {
  // Later letters change earlier pieces here: after "1. b" a lone "2" is a paragraph, but "2. c"
  // goes on with the list.
  const text =
    "- a\n\n2\n\n1. b\n\n2. c\n\n   d\n\n```\n\ne\n\n```\nf\n\n[g]: /h\n\n    i\n\n   j\n\n[k]\n\n[k]: /l\n\nm\n===\n\n> n\n\no";
  const split = createMarkdownBlockSplitter();
  for (let length = 1; length <= text.length; length += 1) {
    const shown = text.slice(0, length);
    expect(split(shown)).toEqual(splitMarkdownBlocks(shown));
  }
  // This does not begin with the former text, so no piece is reused.
  expect(split("other\n\ntext")).toEqual(["other", "text"]);
});

/*
 * Checks the rules behind the previews without rendering: how the block before a Markdown text is
 * split off, which policy and addresses an HTML page gets, and which sizes are shown in which way.
 * Each test calls plain functions and compares what they return.
 */
import { expect, test } from "vitest";
import { parseMarkdownPreviewDocument } from "./markdown-document";
import { htmlPreviewNavigationKind, withPreviewCsp } from "./preview-document";
import { selectSourcePresentation } from "./source-presentation";

/**
 * A list of one item that is referred to 101 times. The row that uses it expects no table, and the
 * whole text as the body.
 */
const aliases = `a: &a [1]\nb: [${"*a, ".repeat(101)}]`;

test.each([
  ["---\ntitle: Friday\ntags: [a, b]\n---\n# Text", "title=Friday; tags=a, b", "# Text"],
  ["\uFEFF---  \r\n2: two\r\nday: 2026-12-24\r\n1: yes\r\n---\t\r\n", "1=yes; 2=two; day=2026-12-24", ""],
  ["---\nempty: null\nnested: {one: [1.0, x]}\n---", "empty=null; nested=one:\n  - 1\n  - x", ""],
  ["---\n{}\n---\nText", "", "Text"],
  ["---\n---\nText", "", null],
  ["---\n---\na: 1\n---\n", "", null],
  ["---\na: 1\n--- Text\n---\n", "", null],
  ["\n---\na: 1\n---\n", "", null],
  ["---\n- a\n---\n", "", null],
  ["---\na: [\n---\n", "", null],
  [`---\n${aliases}\n---\n`, "", null],
])("the block before a markdown text is a table, or part of the text: %j", (text, table, body) => {
  // A null body in a row stands for the text unchanged, so a block that is not accepted loses
  // nothing, not even its dashes.
  const document = parseMarkdownPreviewDocument(text);
  expect(document.frontMatter.map(({ key, value }) => `${key}=${value}`).join("; ")).toBe(table);
  expect(document.body).toBe(body ?? text);
});

test("an HTML file gets its policy first, and may go to its own parts alone", () => {
  expect(withPreviewCsp("\uFEFF<p>")).toMatch(
    /^<!doctype html><meta http-equiv="Content-Security-Policy" content="default-src 'none'; .*"><p>$/,
  );
  // "about:blankets" is blocked since only the exact address, or one with "#" right after it, is
  // let through.
  const kinds = ["", "about:blank", "about:srcdoc#a", "about:blankets", "https://a.example/"].map(
    htmlPreviewNavigationKind,
  );
  expect(kinds).toEqual(["initialDocument", "initialDocument", "fragment", "blocked", "blocked"]);
});

test("large texts lose their colours, and huge ones are not shown", () => {
  // Each limit is tried at its last byte and one above: 262144 bytes still have colours and 262145
  // do not.
  const sizes = [256 * 1024, 256 * 1024 + 1, 10 * 2 ** 20, 10 * 2 ** 20 + 1];
  const shown = sizes.map((size) => selectSourcePresentation({ size, platform: "native" }));
  expect(shown).toEqual(["highlighted", "plain", "plain", "unsupported"]);
});

import { expect, test } from "vitest";
import { getMarkdownListSpacing } from "./markdown-lists";
import { createMarkdownReader } from "./markdown-node";
import { createMarkdownParser } from "./markdown-parser";

const read = (text: string) => createMarkdownReader()(createMarkdownParser({ linkify: true }), text);

test.each([
  ["- a", 0],
  ["- a\n\n1. b", 8],
  ["- a\n\n# b", 16],
])("below the first list of %j: %i", (text, marginBottom) => {
  const body = read(text);
  expect(getMarkdownListSpacing(body.children[0]!, [body])).toEqual({ marginTop: 4, marginBottom });
});

test("images stand beside the texts, never within them", () => {
  const [paragraph] = read("**a ![b](c)**\n[![d](e)](f)").children;
  expect(paragraph!.children.map(({ type }) => type)).toEqual(["textgroup", "image", "blocklink"]);
});

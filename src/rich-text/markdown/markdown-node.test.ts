/*
 * Parses short texts and checks list spacing, marker direction and how images divide a paragraph.
 */
import { expect, test } from "vitest";
import { getMarkdownListItemDirection, getMarkdownListSpacing } from "./markdown-lists";
import { createMarkdownReader } from "./markdown-node";
import { createMarkdownParser } from "./markdown-parser";

/**
 * Each call makes a new reader, so no nodes are carried over from one text to the next.
 */
const read = (text: string) => createMarkdownReader()(createMarkdownParser({ linkify: true }), text);

test.each([
  ["- a", 0],
  ["- a\n\n1. b", 8],
  ["- a\n\n# b", 16],
])("below the first list of %j: %i", (text, marginBottom) => {
  const body = read(text);
  expect(getMarkdownListSpacing(body.children[0]!, [body])).toEqual({ marginTop: 4, marginBottom });
});

test.each([
  ["- **שלום** a", "rtl"],
  ["1. 2: سلام", "rtl"],
  ["- a שלום", undefined],
  ["-", undefined],
])("the marker of %j stands where its text begins", (text, direction) => {
  expect(getMarkdownListItemDirection(read(text).children[0]!.children[0]!)?.direction).toBe(direction);
});

test("images stand beside the texts, never within them", () => {
  const [paragraph] = read("**a ![b](c)**\n[![d](e)](f)").children;
  // The line break after the first image opens no textgroup, since space right after an image is
  // dropped.
  expect(paragraph!.children.map(({ type }) => type)).toEqual(["textgroup", "image", "blocklink"]);
  // The emphasis is put back around the words alone; the image that stood within it comes out
  // bare.
  expect(paragraph!.children[0]!.children.map(({ type }) => type)).toEqual(["strong"]);
});

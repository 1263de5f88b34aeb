/*
 * Feeds the Markdown parser texts that would grow out of proportion and checks that the result
 * stays bounded while the words survive. Depth, node count and text are measured on the tree that
 * the reader builds; a few checks look at the rendered HTML instead.
 */
import { expect, test } from "vitest";
import { createMarkdownReader, type MarkdownNode } from "./markdown-node";
import { createAssistantMarkdownParser } from "./markdown-parser";

const parser = createAssistantMarkdownParser();
const streamingParser = createAssistantMarkdownParser({ streaming: true });

const countNodes = (node: MarkdownNode): number => node.children.reduce((sum, child) => sum + countNodes(child), 1);
const depthOf = (node: MarkdownNode): number => 1 + Math.max(0, ...node.children.map(depthOf));
const textOf = ({ content, children }: MarkdownNode): string => content + children.map(textOf).join("");

/**
 * Each item is indented two blanks further than the last, which makes 60 lists within one another.
 */
const list = Array.from({ length: 60 }, (_, level) => `${"  ".repeat(level)}- a\n`).join("");
test.each([
  ["emphasis", `${"*a **b ".repeat(400)}${"c** d* ".repeat(400)}`, parser],
  ["emphasis that streams", "*a **b ".repeat(400), streamingParser],
  ["struck text", `${"~~a ".repeat(400)}${"b~~ ".repeat(400)}`, parser],
  ["quotations", `${"> ".repeat(400)}a`, parser],
  ["lists", list, parser],
])("%s nest so deep and no deeper, and no word is lost", (_, text, reader) => {
  const body = createMarkdownReader()(reader, text);
  expect(depthOf(body)).toBeGreaterThan(20);
  expect(depthOf(body)).toBeLessThan(30);
  // Only letters are compared, since marks beyond the depth limit stay in the text while the
  // others become elements.
  expect(textOf(body).replace(/[^a-z]/g, "")).toBe(text.replace(/[^a-z]/g, ""));
});

test("a table with short rows takes no more cells than it has letters, and what is below stays text", () => {
  // Filled up, 5000 rows of 500 columns would make 2.5 million cells. The ruled line gives a
  // reserve of 2000 and each "b" costs 499, so four rows fit and the fifth ends the table.
  const text = `${"|a".repeat(500)}\n${"|-".repeat(500)}\n${"b\n".repeat(5000)}`;
  const body = createMarkdownReader()(parser, text);
  expect(countNodes(body)).toBeLessThan(3 * text.length);
  expect(textOf(body).match(/b/g)).toHaveLength(5000);
  expect(parser.render("|a|b|\n|-|-|\n|c|\n")).toContain("<td>c</td>\n<td></td>");
});

// A block of code weighs 20, so of the 4000 the 1200th takes the sum past 24,000; from there on
// the text is one plain paragraph.
test.each([
  ["a table", `|a|b|\n|-|-|\n${"|w|w|\n".repeat(30_000)}`],
  ["emphasis", "*w_".repeat(20_000)],
  ["links", "[w](b) ".repeat(20_000)],
  ["blocks of code", "```\nw\n```\n\n".repeat(4000)],
  ["paragraphs", "w `w`\n\n".repeat(20_000)],
])("of %s without end there is no more to draw than a page can bear, and no word is lost", (_, text) => {
  const body = createMarkdownReader()(parser, `Before\n\n${text}`);
  expect(countNodes(body)).toBeLessThan(30_000);
  expect(body.children[0]!.type).toBe("paragraph");
  expect(textOf(body).match(/w/g)).toHaveLength(text.match(/w/g)!.length);
});

test("an address that is written once is not copied without end", () => {
  const picture = `data:image/png;base64,${"A".repeat(200_000)}`;
  expect(parser.render(`![a]\n\n[a]: ${picture}`)).toContain(picture);
  // A thousand copies would take 200 million letters. The allowance, 100,000 plus ten times the
  // text's length, pays for about ten, and the remaining marks stay text.
  const html = parser.render(`${"![a] ".repeat(1000)}\n\n[a]: ${picture}`);
  expect(html.length).toBeLessThan(20 * picture.length);
  expect(html).toContain("![a]</p>");
});

test("a letter keeps as many accents as can be read, and no words or emoji are cut", () => {
  const [letter, crowded] = ["a\u0301\u0323", `b${"\u0301".repeat(50_000)}`];
  const text = `${letter} नमस्ते 👩🏽‍🚀 ${crowded} c`;
  // The 33 characters kept are the letter itself and 32 accents.
  expect(textOf(createMarkdownReader()(parser, text))).toBe(text.replace(crowded, crowded.slice(0, 33)));
});

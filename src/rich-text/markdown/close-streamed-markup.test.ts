/*
 * Checks what a streaming parser shows of a text that breaks off in the middle of its markup.
 */
import { expect, test } from "vitest";
import { createAssistantMarkdownParser } from "./markdown-parser";

const parser = createAssistantMarkdownParser({ streaming: true });

// In "a **b*" the last asterisk may be half of the closing pair, so it is hidden and the bold text
// closed.
test.each([
  ["a **b c", "a <strong>b c</strong>"],
  ["a **b ", "a <strong>b</strong>"],
  ["a **b*", "a <strong>b</strong>"],
  ["a **", "a"],
  ["**a *b*** c", "<strong>a <em>b</em></strong> c"],
  ["**a *b", "<strong>a <em>b</em></strong>"],
  ["a `b **c", "a <code>b **c</code>"],
  ["`a` `", "<code>a</code>"],
  ["2 * 3, 4*5, snake_case_", "2 * 3, 4*5, snake_case_"],
  ["**[a](https://b", '<strong><a href="">a</a></strong>'],
  ["a ![b](https://c", "a "],
  ["a\n-", "a\n-"],
  ["\\*a", "*a"],
])("%j while it streams", (text, html) => {
  expect(parser.render(text)).toBe(`<p>${html}</p>\n`);
});

// Bold text left open in an earlier paragraph keeps its asterisks.
test("only the end of the text is open", () => {
  expect(parser.render("a **b\n\n```\n**c")).toBe("<p>a **b</p>\n<pre><code>**c</code></pre>\n");
});

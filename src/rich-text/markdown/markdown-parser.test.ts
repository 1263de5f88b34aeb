/*
 * Checks in the parser's HTML that an agent's files and SVG drawings become links and images while
 * script and other data addresses stay text, and that task items get boxes.
 */
import { expect, test } from "vitest";
import { createAssistantMarkdownParser } from "./markdown-parser";
import { writeMarkdownTask } from "./markdown-tasks";

test.each([
  ["![a drawing](data:image/svg+xml;base64,PHN2Zy8+)", "<img"],
  ["[a file](file:///home/ana/soup.md)", "<a"],
  ["[no address](javascript:alert)", "<p>[no address]"],
  ["![no image](data:text/html,x)", "<p>![no image]"],
])("what an agent may lead to: %s", (text, html) => {
  expect(createAssistantMarkdownParser().render(text)).toContain(html);
});

test("a list of tasks has boxes, and is copied as it was written", () => {
  const html = createAssistantMarkdownParser().render("- [x] one\n- [ ] two\n- [x](url)\n");
  const items = [...html.matchAll(/<li.*?>(.*)<\/li>/g)].map(([, item = ""]) => item);
  expect(items.slice(0, 2).map(writeMarkdownTask)).toEqual(["[x] one", "[ ] two"]);
  // The third item is a link whose text is x, so its HTML begins with a tag and not with a box.
  expect(items.map((item) => item[0])).toEqual(["☑", "☐", "<"]);
});

import { expect, test } from "vitest";
import { createAssistantMarkdownParser } from "./markdown-parser";

test.each([
  ["![a drawing](data:image/svg+xml;base64,PHN2Zy8+)", "<img"],
  ["[a file](file:///home/ana/soup.md)", "<a"],
  ["[no address](javascript:alert)", "<p>[no address]"],
  ["![no image](data:text/html,x)", "<p>![no image]"],
])("what an agent may lead to: %s", (text, html) => {
  expect(createAssistantMarkdownParser().render(text)).toContain(html);
});

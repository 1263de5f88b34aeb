/*
 * Gives the markdown writer small pieces of HTML and compares the exact text that comes back.
 */
import { expect, test } from "vitest";
import { createMarkdownWriter } from "./markdown-writer.web";

test("code that holds fences of its own is copied between longer ones", () => {
  const drawn = document.createElement("div");
  drawn.innerHTML = '<pre lang="md"><code>Run:\n```sh\nls\n```</code></pre>';
  expect(createMarkdownWriter()(drawn)).toBe("````md\nRun:\n```sh\nls\n```\n````");
});

// The widest row has two cells and the first row one, so one empty cell is put in front of "b".
test("cells stay in their columns when the first row is not selected whole", () => {
  const drawn = document.createElement("div");
  drawn.innerHTML = "<table><tr><th>b</th></tr><tr><td>1</td><td>2</td></tr></table>";
  expect(createMarkdownWriter()(drawn)).toBe("|  | b |\n| --- | --- |\n| 1 | 2 |");
});

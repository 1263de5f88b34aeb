/*
 * Checks what is written to the clipboard, and in which order the ways of writing are tried. The
 * environments are made of mocks, so a test can see whether plain text was written as well as or
 * in place of the rich form.
 */
import { expect, test, vi } from "vitest";
import {
  createCodeClipboardContent,
  createMarkdownClipboardContent,
  writeMarkdownToRichClipboard,
} from "./rich-clipboard";

// The phone kit's clipboard does not load in plain Node.
vi.mock("@/device/clipboard", () => ({}));

/**
 * Holds a link to a file, which has to stay a link, and raw HTML, which has to come out escaped.
 */
const markdown = "# Hi\n\n[a](file:///b) <i>c</i>";

/**
 * Both writers succeed unless a test says otherwise.
 */
function clipboard(html: boolean, write = vi.fn<(forms: Record<string, string>) => Promise<void>>()) {
  const writePlainText = vi.fn<(text: string) => Promise<void>>();
  return { richWriter: { supportsHtml: () => html, write }, writePlainText };
}

test("a browser that takes HTML gets it beside the source", async () => {
  const environment = clipboard(true);
  await writeMarkdownToRichClipboard(markdown, environment);
  expect(environment.richWriter.write).toHaveBeenCalledWith({
    "text/plain": markdown,
    "text/html": '<meta charset="utf-8"><h1>Hi</h1>\n<p><a href="file:///b">a</a> &lt;i&gt;c&lt;/i&gt;</p>\n',
  });
  // A rich write that succeeds ends the work, or the plain text would be written over it.
  expect(environment.writePlainText).not.toHaveBeenCalled();
});

// "README.md" looks like a host name, so a looser search for links would make one of it.
test("what is pasted elsewhere keeps its lines, and makes no addresses of file names", () => {
  expect(createMarkdownClipboardContent("README.md\nhttps://a.test").html).toContain(
    '<p>README.md<br>\n<a href="https://a.test">https://a.test</a></p>',
  );
});

// Three ways to the same fallback: no writer at all, one that does not take HTML, and one whose
// write is rejected.
test.each([
  ["a phone", { ...clipboard(false), richWriter: null }],
  ["a browser without HTML", clipboard(false)],
  ["a refused write", clipboard(true, vi.fn<() => Promise<void>>().mockRejectedValue(new Error("denied")))],
])("%s gets the source alone, and its failure is told", async (_, environment) => {
  // The first call succeeds and the second fails. Nothing is left to try after plain text, so that
  // error reaches the caller.
  environment.writePlainText.mockResolvedValueOnce().mockRejectedValueOnce(new Error("full"));
  await writeMarkdownToRichClipboard(markdown, environment);
  expect(environment.writePlainText).toHaveBeenCalledWith(markdown);
  await expect(writeMarkdownToRichClipboard(markdown, environment)).rejects.toThrow("full");
});

// A language of nothing but spaces gives no class. Another is trimmed and then escaped, so its
// quotes cannot end the attribute.
test.each([
  [{ block: false }, "a &lt; b &amp;&amp; c"],
  [{ block: true, language: " " }, "<pre><code>a &lt; b &amp;&amp; c</code></pre>"],
  [{ block: true, language: ' "c" ' }, '<pre><code class="language-&quot;c&quot;">a &lt; b &amp;&amp; c</code></pre>'],
])("code as %j", (options, html) => {
  const code = "a < b && c";
  expect(createCodeClipboardContent(code, options)).toEqual({
    plainText: code,
    html: `<meta charset="utf-8">${html}`,
  });
});

import { copyText } from "@/device/clipboard";
import { getRichClipboardWriter } from "@/device/rich-clipboard";
import { createAssistantMarkdownParser } from "./markdown-parser";

interface MarkdownClipboardEnvironment {
  richWriter: {
    supportsHtml: () => boolean;
    write: (forms: Record<string, string>) => Promise<void>;
  } | null;
  writePlainText: (text: string) => Promise<void>;
}

interface ClipboardContent {
  plainText: string;
  html: string;
}

/** Without it, some programs take the text for another encoding. */
const META = '<meta charset="utf-8">';

const parser = createAssistantMarkdownParser();
// What is pasted has the lines that one saw, and of the links none to "http://README.md".
parser.set({ breaks: true }).linkify.set({ fuzzyLink: false });

export function getDefaultMarkdownClipboardEnvironment(): MarkdownClipboardEnvironment {
  return { richWriter: getRichClipboardWriter(), writePlainText: copyText };
}

export function createMarkdownClipboardContent(markdown: string): ClipboardContent {
  return { plainText: markdown, html: META + parser.render(markdown) };
}

export function createCodeClipboardContent(
  code: string,
  { block, language = "" }: { block: boolean; language?: string },
): ClipboardContent {
  const { escapeHtml } = parser.utils;
  const escaped = escapeHtml(code);
  if (!block) return { plainText: code, html: META + escaped };
  const name = language.trim();
  const attribute = name && ` class="language-${escapeHtml(name)}"`;
  return { plainText: code, html: `${META}<pre><code${attribute}>${escaped}</code></pre>` };
}

/** Plain text is always the source itself; where the clipboard takes HTML as well, it gets that too. */
export async function writeMarkdownToRichClipboard(
  markdown: string,
  { richWriter, writePlainText }: MarkdownClipboardEnvironment,
): Promise<void> {
  if (richWriter?.supportsHtml()) {
    const { plainText, html } = createMarkdownClipboardContent(markdown);
    try {
      await richWriter.write({ "text/plain": plainText, "text/html": html });
      return;
    } catch {
      // The plain text still may go through.
    }
  }
  await writePlainText(markdown);
}

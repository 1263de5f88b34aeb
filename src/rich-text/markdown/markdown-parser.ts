import Parser, { type MarkdownIt } from "markdown-it";
import { boundMarkdown } from "./bound-markdown";
import { closeStreamedMarkup } from "./close-streamed-markup";
import { enableMarkdownTasks } from "./markdown-tasks";

/** HTML in the text stays text. */
export function createMarkdownParser({ linkify }: { linkify: boolean }): MarkdownIt {
  const parser = new Parser({ linkify });
  boundMarkdown(parser);
  enableMarkdownTasks(parser);
  return parser;
}

/** Makes the parser read every text as one that still grows. */
function enableStreamingMarkdown(parser: MarkdownIt): void {
  // The "-" of a list's first item would make a heading of the line above it.
  parser.disable("lheading");
  parser.core.ruler.after("block", "streamed", ({ tokens }) => {
    const last = tokens.findLast(({ nesting }) => nesting !== -1);
    if (last?.type === "inline") last.content = closeStreamedMarkup(last.content);
  });
}

/**
 * Files on the agent's machine, and drawings. Those show in image elements, where nothing in them runs; as a link, neither
 * the app nor a browser opens one.
 */
const AGENTS_OWN = /^\s*(file:\/\/|data:image\/svg\+xml[;,])/i;

/** For what agents write. `streaming` is for a text whose end is yet to come. */
export function createAssistantMarkdownParser({ streaming = false } = {}): MarkdownIt {
  const parser = createMarkdownParser({ linkify: true });
  // Also finds "example.com", and with it file names such as "README.md": the code that draws the link tells them
  // apart.
  parser.linkify.set({ fuzzyLink: true });
  const isValid = parser.validateLink.bind(parser);
  parser.validateLink = (url) => AGENTS_OWN.test(url) || isValid(url);
  if (streaming) enableStreamingMarkdown(parser);
  return parser;
}

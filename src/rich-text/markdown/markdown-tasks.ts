import type { MarkdownIt } from "markdown-it";

/** Drawn as text, where phones would rather have a picture. */
const DONE = "\u2611\ufe0e";
const OPEN = "\u2610";

/** Has items that begin with "[x]" or "[ ]" begin with a box, which takes the place of their marker. */
export function enableMarkdownTasks(parser: MarkdownIt): void {
  parser.core.ruler.after("inline", "tasks", ({ tokens }) => {
    tokens.forEach(({ type, children }, index) => {
      const item = tokens[index - 2];
      const first = type === "inline" && item?.type === "list_item_open" ? children?.[0] : undefined;
      const box = first?.type === "text" ? /^\[([ xX])\](?=\s)/.exec(first.content) : null;
      if (!first || !box) return;
      first.content = `${box[1] === " " ? OPEN : DONE}${first.content.slice(3)}`;
      item?.attrSet("task", "true");
    });
  });
}

/** The other way round, for what is copied. */
export function writeMarkdownTask(item: string): string {
  return item.replace(new RegExp(`^${DONE}(?=\\s)`), "[x]").replace(new RegExp(`^${OPEN}(?=\\s)`), "[ ]");
}

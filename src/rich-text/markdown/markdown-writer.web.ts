/*
 * Sets up Turndown with rules of its own for struck text, code, lists and tables, and gives back a
 * function that runs it. Turndown works from the inside out: a rule gets its content as finished
 * markdown. So each cell ends with its bar, and the row adds the first one.
 */
import TurndownService from "turndown";
import { MARKDOWN_LINE_END } from "./markdown-copy";
import { writeMarkdownTask } from "./markdown-tasks";

/** Gives back what writes HTML down as markdown. */
export function createMarkdownWriter(): (root: HTMLElement) => string {
  const service = new TurndownService({
    headingStyle: "atx",
    hr: "---",
    bulletListMarker: "-",
    codeBlockStyle: "fenced",
    emDelimiter: "*",
  });
  // Nothing else is escaped: names like read_file stay as they are read.
  service.escape = (text) => text.replaceAll(MARKDOWN_LINE_END, "\n");
  service.addRule("struck", { filter: "s", replacement: (content) => `~~${content}~~` });
  service.addRule("code", {
    filter: "pre",
    replacement(_, pre) {
      // Read from the element and not from the converted content, so that no markup gets into the
      // code.
      const code = pre.textContent.trimEnd();
      // Code that holds fences of its own stands between longer ones.
      const fence = "`".repeat(Math.max(3, ...(code.match(/`{3,}/g) ?? []).map(({ length }) => length + 1)));
      return `\n\n${fence}${pre.lang}\n${code}\n${fence}\n\n`;
    },
  });
  service.addRule("item", {
    filter: "li",
    // An ordered list is known by its `start` attribute: with a start of 3, the second item gets
    // "4. ". Further lines are indented by the mark's width, here three spaces, or they would fall
    // out of the item; empty lines get no spaces.
    replacement(content, node) {
      const list = node.parentElement!;
      const number = Number(list.getAttribute("start")) + [...list.children].indexOf(node);
      const mark = list.hasAttribute("start") ? `${number}. ` : "- ";
      return `${mark}${writeMarkdownTask(content.trim()).replace(/\n(?!\n)/g, `\n${" ".repeat(mark.length)}`)}${node.nextSibling ? "\n" : ""}`;
    },
  });
  service.addRule("cell", {
    filter: ["th", "td"],
    // A row must fit on one line, and a bare bar would begin another cell.
    replacement: (content) => ` ${content.trim().replaceAll("|", "\\|").replaceAll("\n", " ")} |`,
  });
  // As block elements they would otherwise get blank lines around them, which would part the head
  // from its rows.
  service.addRule("rows", { filter: ["thead", "tbody"], replacement: (content) => content });
  const lines = { left: ":--", center: ":-:", right: "--:" };
  service.addRule("row", {
    filter: "tr",
    replacement(content, row) {
      const { rows } = (row as Element).closest("table")!;
      if (row !== rows[0]) return `|${content}\n`;
      // The line below the first row makes this a table in markdown. Cells without a known
      // alignment get "---".
      const below = [...row.childNodes].map((cell) => lines[(cell as HTMLTableCellElement).align as "left"] ?? "---");
      // A selection that begins within a row lacks its first cells.
      const missing = Math.max(...Array.from(rows, ({ cells }) => cells.length)) - below.length;
      return `|${"  |".repeat(missing)}${content}\n| ${"--- | ".repeat(missing)}${below.join(" | ")} |\n`;
    },
  });
  return (root) => service.turndown(root);
}

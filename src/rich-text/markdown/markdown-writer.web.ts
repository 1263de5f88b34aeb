import TurndownService from "turndown";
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
  service.escape = (text) => text; // Names like read_file stay as they are read.
  service.addRule("struck", { filter: "s", replacement: (content) => `~~${content}~~` });
  service.addRule("code", {
    filter: "pre",
    replacement: (_, pre) => `\n\n\`\`\`${pre.lang}\n${pre.textContent.trimEnd()}\n\`\`\`\n\n`,
  });
  service.addRule("item", {
    filter: "li",
    replacement(content, node) {
      const list = node.parentElement!;
      const number = Number(list.getAttribute("start")) + [...list.children].indexOf(node);
      const mark = list.hasAttribute("start") ? `${number}. ` : "- ";
      return `${mark}${writeMarkdownTask(content.trim()).replace(/\n(?!\n)/g, `\n${" ".repeat(mark.length)}`)}${node.nextSibling ? "\n" : ""}`;
    },
  });
  service.addRule("cell", {
    filter: ["th", "td"],
    replacement: (content) => ` ${content.trim().replaceAll("|", "\\|").replaceAll("\n", " ")} |`,
  });
  service.addRule("rows", { filter: ["thead", "tbody"], replacement: (content) => content });
  const lines = { left: ":--", center: ":-:", right: "--:" };
  service.addRule("row", {
    filter: "tr",
    replacement(content, row) {
      const isFirst = row === (row as Element).closest("table")?.querySelector("tr");
      const below = [...row.childNodes].map((cell) => lines[(cell as HTMLTableCellElement).align as "left"] ?? "---");
      return `|${content}\n${isFirst ? `| ${below.join(" | ")} |\n` : ""}`;
    },
  });
  return (root) => service.turndown(root);
}

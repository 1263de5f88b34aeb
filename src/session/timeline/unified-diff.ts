import type { DiffLine } from "../../protocol/checkout-records.ts";

export function splitIntoLines(text: string | undefined): string[] {
  return text ? text.replaceAll("\r\n", "\n").split("\n") : [];
}

/** The lines to show of a unified diff: without the lines that only name the files. */
export function parseUnifiedDiff(diff: string | undefined): DiffLine[] {
  const lines: DiffLine[] = [];
  // After a file's first hunk starts, "--- " is a removed line that begins with "-- ".
  let isBeforeHunks = true;
  for (const content of splitIntoLines(diff)) {
    if (content.startsWith("diff --git")) isBeforeHunks = true;
    else if (content.startsWith("@@")) isBeforeHunks = false;
    if (/^(diff --git|index )/.test(content) || (isBeforeHunks && /^(\+\+\+|---)/.test(content))) continue;
    lines.push({ type: typeOf(content), content });
  }
  return lines;
}

function typeOf(line: string): DiffLine["type"] {
  if (line.startsWith("@@") || line.startsWith("\\ No newline")) return "header";
  if (line.startsWith("+")) return "add";
  return line.startsWith("-") ? "remove" : "context";
}

import type { DiffLine } from "../../protocol/checkout-records.ts";

export function splitIntoLines(text: string | undefined): string[] {
  return text ? text.replaceAll("\r\n", "\n").split("\n") : [];
}

/** The lines to show of a unified diff: without the lines that only name the files. */
export function parseUnifiedDiff(diff: string | undefined): DiffLine[] {
  const given = splitIntoLines(diff);
  const lines: DiffLine[] = [];
  // Not every tool begins the next file with "diff --git".
  const namesFile = (index: number) =>
    ["--- ", "+++ ", "@@"].every((start, offset) => given[index + offset]?.startsWith(start));
  // After a file's first hunk starts, "--- " is a removed line that begins with "-- ".
  let isBeforeHunks = true;
  for (const [index, line] of given.entries()) {
    if (line.startsWith("diff --git") || namesFile(index)) isBeforeHunks = true;
    else if (line.startsWith("@@")) isBeforeHunks = false;
    if (/^(diff --git|index )/.test(line) || (isBeforeHunks && /^(\+\+\+|---)/.test(line))) continue;
    const type = typeOf(line);
    // Context can come without its blank: some tools trim what they print.
    const isSigned = type !== "header" && /^[+ -]/.test(line);
    lines.push({ type, content: isSigned ? line.slice(1) : line });
  }
  return lines;
}

function typeOf(line: string): DiffLine["type"] {
  if (line.startsWith("@@") || line.startsWith("\\ No newline")) return "header";
  if (line.startsWith("+")) return "add";
  return line.startsWith("-") ? "remove" : "context";
}

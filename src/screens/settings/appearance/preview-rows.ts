import type { HighlightToken } from "@/base/code/highlight-code";
import { tokenizeToLines } from "@/rich-text/code/tokenize-to-lines";

const before = [
  "// What a price looks like in the shop.",
  "export function formatPrice(cents: number) {",
  "  const amount = cents / 100;",
  '  return "€" + amount;',
  "}",
];
const after = [
  before[0]!,
  "export function formatPrice(cents: number): string {",
  before[2]!,
  "  return `€${amount.toFixed(2)}`;",
  before[4]!,
];

export type PreviewRowType = "context" | "remove" | "add";

export interface PreviewRow {
  key: string;
  type: PreviewRowType;
  text: string;
  /** Null where the text is to be shown plain. */
  tokens: HighlightToken[] | null;
}

/** A small change as a diff shows it: each changed line as it was, then as it is. */
export function buildPreviewRows(): PreviewRow[] {
  const [tokensBefore, tokensAfter] = [before, after].map((lines) => tokenizeToLines(lines.join("\n"), "ts"));
  return before.flatMap((text, index): PreviewRow[] => {
    const row = (type: PreviewRowType, line: string, tokens = tokensBefore): PreviewRow => ({
      key: `${type}-${index}`,
      type,
      text: line,
      tokens: tokens?.[index] ?? null,
    });
    if (after[index] === text) return [row("context", text)];
    return [row("remove", text), row("add", after[index]!, tokensAfter)];
  });
}

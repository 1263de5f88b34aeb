import { extensionFromPath } from "@/rich-text/code/extension-from-path";
import { isLanguageSupported } from "@/base/code/grammars";
import { tokenizeToLines } from "@/rich-text/code/tokenize-to-lines";
import type { ComparedLine } from "./line-diff";

/**
 * The diff with the colours of its language. What was there before and what is there now are coloured as a text each,
 * so that a removed quote does not turn what follows it into a string. Where nothing can be coloured, the same list.
 */
export function highlightDiffLines(lines: ComparedLine[], filePath: string): ComparedLine[] {
  const extension = extensionFromPath(filePath);
  if (!extension || lines.length === 0 || !isLanguageSupported(`x.${extension}`)) return lines;
  const highlightSide = (isOfSide: (line: ComparedLine) => boolean) => {
    const side = lines.filter(isOfSide);
    const runs = side.length > 0 ? tokenizeToLines(side.map(({ content }) => content).join("\n"), extension) : null;
    return runs && new Map(side.map((line, index) => [line, runs[index]]));
  };
  const before = highlightSide(({ type }) => type === "remove" || type === "context");
  const after = highlightSide(({ type }) => type === "add" || type === "context");
  if (!before && !after) return lines;
  return lines.map((line) => {
    const tokens = (line.type === "remove" ? before : after)?.get(line);
    return tokens ? { ...line, tokens } : line;
  });
}

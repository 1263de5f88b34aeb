import { LRUCache } from "@/base/lru-cache";
import { getLanguageForFile } from "@/base/code/grammars";
import { highlightCode, type HighlightToken } from "@/base/code/highlight-code";

/** A longer text is shown plain. */
export const MAX_HIGHLIGHT_CHARS = 100_000;

/** One cache for the whole app: what is drawn again is not parsed again. */
const highlighted = new LRUCache<string, HighlightToken[][]>(200);

/**
 * Lines of runs, shared by everyone who asks for the same text: read only. Null where the text is to be shown plain,
 * also while the extension's grammar is on its way (see `useIsGrammarReady`).
 */
export function tokenizeToLines(code: string, extension: string | null): HighlightToken[][] | null {
  if (!extension || code.length > MAX_HIGHLIGHT_CHARS) return null;
  const fileName = `x.${extension}`;
  if (getLanguageForFile(fileName)?.parser === null) return null;
  const key = `${extension}:${code}`;
  const known = highlighted.get(key);
  if (known) return known;
  try {
    const lines = highlightCode(code, fileName);
    highlighted.set(key, lines);
    return lines;
  } catch {
    return null;
  }
}

/** A line with keys for drawing it in a list. */
export interface KeyedHighlightLine {
  key: string;
  tokens: { key: string; token: HighlightToken }[];
}

function toKeyedLine(line: HighlightToken[], index: number): KeyedHighlightLine {
  return { key: `line-${index}`, tokens: line.map((token, run) => ({ key: `${index}-${run}`, token })) };
}

export function highlightToKeyedLines(code: string, extension: string | null): KeyedHighlightLine[] | null {
  return tokenizeToLines(code, extension)?.map(toKeyedLine) ?? null;
}

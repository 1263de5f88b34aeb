import { TreeFragment, type Parser, type Tree } from "@lezer/common";
import { highlightCode as highlightTree, tagHighlighter, tags as t } from "@lezer/highlight";
import { getParserForFile } from "./grammars.ts";
import { parseInTime } from "./parse-in-time.ts";

/** A run of equally highlighted text. */
export interface HighlightToken {
  /** Empty only in the one run of an empty line. */
  text: string;
  /** Null where no class applies. */
  style: string | null;
}

const tagsOfClass = {
  keyword: [t.keyword, t.modifier, t.self],
  string: [t.string, t.regexp, t.monospace, t.attributeValue, t.inserted],
  escape: [t.escape],
  constant: [t.literal, t.bool, t.null, t.atom, t.constant(t.name), t.standard(t.name), t.character],
  comment: [t.comment],
  function: [t.function(t.variableName), t.function(t.propertyName), t.macroName],
  type: [t.typeName, t.className, t.namespace],
  variable: [t.name],
  property: [t.propertyName],
  operator: [t.operator],
  punctuation: [t.punctuation, t.derefOperator, t.processingInstruction],
  tag: [t.tagName, t.deleted],
  attribute: [t.attributeName],
  heading: [t.heading],
  link: [t.link, t.url],
  meta: [t.meta, t.annotation],
} satisfies Record<string, Parameters<typeof tagHighlighter>[0][number]["tag"]>;

/** The class of a highlighted run. Diff lines and the theme's colours use the same names. */
export type HighlightClass = keyof typeof tagsOfClass;

export const staticSyntaxHighlighter = tagHighlighter(
  Object.entries(tagsOfClass).map(([name, tag]) => ({ tag, class: name })),
);

/** What was highlighted last. Code that streams in grows at its end: its tree and its lines are taken over. */
let latest: { parser: Parser; code: string; tree: Tree; isWhole: boolean; lines: HighlightToken[][] } | null = null;

/** Code as lines of runs. A language without a grammar, or whose grammar is not there yet, gives plain lines. */
export function highlightCode(code: string, fileName: string): HighlightToken[][] {
  const parser = getParserForFile(fileName);
  if (!parser) return code.split("\n").map((text) => [{ text, style: null }]);
  const earlier = latest?.parser === parser && code.startsWith(latest.code) ? latest : null;
  // When parsing took too long last time, it would again with each new word.
  const isLost = earlier?.isWhole === false;
  const known = earlier ? TreeFragment.addTree(earlier.tree, [], true) : undefined;
  const { tree, isWhole } = isLost ? earlier : parseInTime(parser, code, known);
  const lines = readLines(code, tree).map((line, index) => {
    const before = earlier?.lines[index];
    return before && isSameLine(before, line) ? before : line;
  });
  latest = { parser, code, tree, isWhole, lines };
  return lines;
}

function readLines(code: string, tree: Tree): HighlightToken[][] {
  let line: HighlightToken[] = [];
  const lines = [line];
  const addText = (text: string, classes: string) => {
    // What surrounds a text names its class first: all of a heading is a heading.
    const style = classes.split(" ")[0] || null;
    const last = line.at(-1);
    if (last?.style === style) last.text += text;
    else line.push({ text, style });
  };
  const addLine = () => {
    line = [];
    lines.push(line);
  };
  highlightTree(code, tree, staticSyntaxHighlighter, addText, addLine);
  for (const each of lines) if (!each.length) each.push({ text: "", style: null });
  return lines;
}

function isSameLine(line: HighlightToken[], other: HighlightToken[]): boolean {
  return (
    line.length === other.length &&
    line.every(({ text, style }, run) => text === other[run]!.text && style === other[run]!.style)
  );
}

import type { Env } from "markdown-it";
import { createMarkdownParser } from "@/rich-text/markdown/markdown-parser";

const parser = createMarkdownParser({ linkify: false }).disable("inline");

/** What stands between blank lines at the top of a text, and how far into the text it begins. */
interface Piece {
  start: number;
  text: string;
  /** The piece only says where links lead, and belongs to the text that uses them. */
  isDefinition: boolean;
}

function isDefinition(text: string): boolean {
  if (!/^ {0,3}\[/.test(text)) return false;
  const env: Env = {};
  return parser.parse(text, env).length === 0 && Object.keys(env.references ?? {}).length > 0;
}

/** Blank lines within code and lists, which part nothing. */
function findInnerBlankLines(text: string, isBlank: readonly boolean[]): Set<number> {
  const inner = new Set<number>();
  if (!isBlank.includes(true)) return inner;
  for (const { level, map } of parser.parse(text, {})) {
    if (level > 0 || !map) continue;
    // A list's range takes in the blank line after it.
    for (let line = map[0]; line < map[1] - 1; line += 1) if (isBlank[line]) inner.add(line);
  }
  return inner;
}

function cut(text: string, offset: number): Piece[] {
  // As the parser counts them: what a terminal printed may hold returns without a line feed.
  const lines = text.split(/\n|\r(?!\n)/);
  const isBlank = lines.map((line) => !line.trim());
  const inner = findInnerBlankLines(text, isBlank);
  const pieces: Piece[] = [];
  let current: string[] = [];
  let start = offset;
  const finish = () => {
    const piece = current.join("\n");
    if (piece) pieces.push({ start, text: piece, isDefinition: isDefinition(piece) });
    current = [];
  };
  let isParted = false;
  let position = offset;
  lines.forEach((line, index) => {
    if (isBlank[index] && !inner.has(index)) isParted = true;
    else {
      if (isParted) finish();
      isParted = false;
      if (current.length === 0) start = position;
      current.push(line);
    }
    position += line.length + 1;
  });
  finish();
  return pieces;
}

function joinDefinitions(pieces: readonly Piece[]): string[] {
  const blocks: string[] = [];
  let held = "";
  for (const { text, isDefinition: isHeld } of pieces) {
    if (!isHeld) {
      blocks.push(held + text);
      held = "";
    } else if (blocks.length > 0) blocks.push(`${blocks.pop()}\n\n${text}`);
    else held += `${text}\n\n`;
  }
  return held ? [held.slice(0, -2)] : blocks;
}

/** Splits one text as it grows, and reads only its end again. */
export function createMarkdownBlockSplitter(): (text: string) => string[] {
  let known = "";
  let pieces: Piece[] = [];
  let blocks: string[] = [];
  return (text) => {
    if (text === known) return blocks;
    // The last piece may still join the one before it: "2" is a text, and "2." goes on with a list.
    const settled = text.startsWith(known) ? pieces.slice(0, -2) : [];
    const start = pieces[settled.length]?.start ?? 0;
    const from = settled.length > 0 ? start : 0;
    pieces = [...settled, ...cut(text.slice(from), from)];
    known = text;
    blocks = joinDefinitions(pieces);
    return blocks;
  };
}

/** The blocks at the top of a text: each can be drawn for itself. */
export function splitMarkdownBlocks(text: string): string[] {
  return createMarkdownBlockSplitter()(text);
}

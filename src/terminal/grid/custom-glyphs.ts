/** Cells are drawn from edge to edge, so that lines and blocks meet. Fonts leave gaps. Sizes are parts of a cell. */
export type TerminalCustomGlyph =
  | { kind: "rects"; rects: readonly { x: number; y: number; width: number; height: number }[] }
  | { kind: "path"; path: string; strokeWidth: number };

/** None, light and heavy. */
const thickness = [0, 0.12, 0.24];

/** For each character: how thick its arms are to the left, up, right and down. */
const lines = new Map<string, string>([
  ["─", "1010"],
  ["━", "2020"],
  ["│", "0101"],
  ["┃", "0202"],
  ["┌", "0011"],
  ["┏", "0022"],
  ["┐", "1001"],
  ["┓", "2002"],
  ["└", "0110"],
  ["┗", "0220"],
  ["┘", "1100"],
  ["┛", "2200"],
  ["├", "0111"],
  ["┣", "0222"],
  ["┤", "1101"],
  ["┫", "2202"],
  ["┬", "1011"],
  ["┳", "2022"],
  ["┴", "1110"],
  ["┻", "2220"],
  ["┼", "1111"],
  ["╋", "2222"],
  ["╴", "1000"],
  ["╵", "0100"],
  ["╶", "0010"],
  ["╷", "0001"],
]);

const corners = new Map<string, string>([
  ["╭", "M 0.5 1 C 0.5 0.6 0.7 0.5 1 0.5"],
  ["╮", "M 0.5 1 C 0.5 0.6 0.3 0.5 0 0.5"],
  ["╰", "M 0.5 0 C 0.5 0.4 0.7 0.5 1 0.5"],
  ["╯", "M 0.5 0 C 0.5 0.4 0.3 0.5 0 0.5"],
]);

function drawLines(arms: string): TerminalCustomGlyph {
  const [left = 0, up = 0, right = 0, down = 0] = arms.split("").map((arm) => thickness[Number(arm)]);
  const thickest = Math.max(left, up, right, down) / 2;
  const rects = [
    { x: 0, y: 0.5 - left / 2, width: 0.5 + thickest, height: left },
    { x: 0.5 - up / 2, y: 0, width: up, height: 0.5 + thickest },
    { x: 0.5 - thickest, y: 0.5 - right / 2, width: 0.5 + thickest, height: right },
    { x: 0.5 - down / 2, y: 0.5 - thickest, width: down, height: 0.5 + thickest },
  ];
  return { kind: "rects", rects: rects.filter(({ width, height }) => width > 0 && height > 0) };
}

function rect(x: number, y: number, width: number, height: number): TerminalCustomGlyph {
  return { kind: "rects", rects: [{ x, y, width, height }] };
}

const firstBlock = 0x2580;
/** The half above, then what grows from below, the full block, and what shrinks to the left. */
function drawBlock(index: number): TerminalCustomGlyph | null {
  if (index < 0) return null;
  if (index === 0) return rect(0, 0, 1, 0.5);
  if (index <= 8) return rect(0, 1 - index / 8, 1, index / 8);
  if (index <= 15) return rect(0, 0, (16 - index) / 8, 1);
  return index === 16 ? rect(0.5, 0, 0.5, 1) : null;
}

const glyphs = new Map<string, TerminalCustomGlyph | null>();

/** Null for characters that are written as text. */
export function findTerminalCustomGlyph(character: string): TerminalCustomGlyph | null {
  const code = character.charCodeAt(0);
  if (code < 0x2500 || code > 0x259f || character.length !== 1) return null;
  let glyph = glyphs.get(character);
  if (glyph === undefined) {
    const arms = lines.get(character);
    const path = corners.get(character);
    if (arms) glyph = drawLines(arms);
    else glyph = path ? { kind: "path", path, strokeWidth: 1.2 } : drawBlock(code - firstBlock);
    glyphs.set(character, glyph);
  }
  return glyph;
}

/** Puts a path, whose cell is one by one, into its place in a run. */
export function resolveTerminalCustomGlyphCellTransform({
  cellOffset,
  cellWidth,
  cellHeight,
}: {
  cellOffset: number;
  cellWidth: number;
  cellHeight: number;
}): string {
  return `translate(${cellOffset * cellWidth} 0) scale(${cellWidth} ${cellHeight})`;
}

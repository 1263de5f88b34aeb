import type { TerminalCell, TerminalCursorStyle, TerminalState } from "./terminal-records.ts";

const escape = "\x1b[";
/** A blinking one has the number before. */
const cursorStyles: Record<TerminalCursorStyle, number> = { block: 2, underline: 4, bar: 6 };

/** Output that makes a cleared terminal of the same size show the state, with what lies above the screen. */
export function drawTerminalState(state: TerminalState): string {
  const { grid, scrollback, gridWrapped = [], scrollbackWrapped = [], cursor } = state;
  // With nothing above the screen, its empty end is left out: a window may have become lower since, and would scroll.
  const end = grid.findLastIndex((line) => trimTerminalLine(line).length > 0) + 1;
  const lines = scrollback.length > 0 ? [...scrollback, ...grid] : grid.slice(0, end);
  const text = lines.map((line, index) => {
    const row = index - scrollback.length;
    if (row < 0 ? scrollbackWrapped[index] : gridWrapped[row]) return drawTerminalLine(line);
    return drawTerminalLine(trimTerminalLine(line)) + (index === lines.length - 1 ? "" : "\r\n");
  });
  const style = cursor.style ? `${escape}${cursorStyles[cursor.style] - (cursor.blink ? 1 : 0)} q` : "";
  const hide = cursor.hidden ? `${escape}?25l` : "";
  return `${text.join("")}${escape}${cursor.row + 1};${cursor.col + 1}H${style}${hide}`;
}

/** Without the empty cells at its end. */
export function trimTerminalLine(cells: readonly TerminalCell[]): TerminalCell[] {
  return cells.slice(0, cells.findLastIndex((cell) => cell.char !== " " || describeStyle(cell) !== "0") + 1);
}

/** One line with its colours, which end with it. */
export function drawTerminalLine(cells: readonly TerminalCell[]): string {
  let text = "";
  let style = "0";
  for (const cell of cells) {
    const next = describeStyle(cell);
    if (next !== style) text += `${escape}${next}m`;
    style = next;
    text += cell.char;
  }
  return style === "0" ? text : `${text}${escape}0m`;
}

function describeStyle({ bold, dim, italic, underline, inverse, strikethrough, ...cell }: TerminalCell): string {
  let style = "0";
  if (bold) style += ";1";
  if (dim) style += ";2";
  if (italic) style += ";3";
  if (underline) style += ";4";
  if (inverse) style += ";7";
  if (strikethrough) style += ";9";
  return style + describeColor(38, cell.fg, cell.fgMode) + describeColor(48, cell.bg, cell.bgMode);
}

function describeColor(place: number, color = 0, mode = 0): string {
  if (mode === 0) return "";
  return mode === 3 ? `;${place};2;${color >> 16};${(color >> 8) & 255};${color & 255}` : `;${place};5;${color}`;
}

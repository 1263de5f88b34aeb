import type { TerminalCell, TerminalCursorStyle, TerminalState } from "./terminal-records.ts";

export type TerminalStyle = Omit<TerminalCell, "char">;

const escape = "\x1b[";
/** A blinking one has the number before. */
const cursorStyles: Record<TerminalCursorStyle, number> = { block: 2, underline: 4, bar: 6 };

/** Output that makes a cleared terminal of the same size show the state, with what lies above the screen. */
export function drawTerminalState(state: TerminalState): string {
  const { cols, grid, scrollback, gridWrapped = [], scrollbackWrapped = [], cursor } = state;
  // With nothing above the screen, its empty end is left out: a window may have become lower since, and would scroll.
  const end = grid.findLastIndex((line) => trimTerminalLine(line).length > 0) + 1;
  const lines = scrollback.length > 0 ? [...scrollback, ...grid] : grid.slice(0, end);
  const above = scrollback.length;
  const goesOn = (index: number) => (index < above ? scrollbackWrapped[index] : gridWrapped[index - above]);
  const text = lines.map((line, index) => {
    if (goesOn(index)) return drawTerminalLine(line);
    const lineEnd = index === lines.length - 1 ? "" : "\r\n";
    const trimmed = trimTerminalLine(line);
    if (!goesOn(index - 1)) return drawTerminalLine(trimmed) + lineEnd;
    // This line continues the one before. A terminal joins the two only when a character is written here, so an empty
    // line gets a blank. In joining them the terminal may fill the whole line with that character's colour, so the rest
    // is erased.
    const shown = trimmed.length > 0 ? trimmed : [{ char: " " }];
    return drawTerminalLine(shown) + (shown.length < cols ? `${escape}K` : "") + lineEnd;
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

/** Makes what follows look like this, whatever it was before. */
export function drawTerminalStyle(style: TerminalStyle): string {
  return `${escape}${describeStyle(style)}m`;
}

function describeStyle(style: TerminalStyle): string {
  let text = "0";
  if (style.bold) text += ";1";
  if (style.dim) text += ";2";
  if (style.italic) text += ";3";
  if (style.underline) text += ";4";
  if (style.inverse) text += ";7";
  if (style.strikethrough) text += ";9";
  if (style.fgMode) text += describeColor(38, style.fg, style.fgMode);
  if (style.bgMode) text += describeColor(48, style.bg, style.bgMode);
  return text;
}

function describeColor(place: number, color = 0, mode: number): string {
  return mode === 3 ? `;${place};2;${color >> 16};${(color >> 8) & 255};${color & 255}` : `;${place};5;${color}`;
}

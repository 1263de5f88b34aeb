import type { IBuffer, IBufferCell } from "@xterm/headless";
import type { TerminalStyle } from "./draw-terminal-state.ts";
import type { TerminalCell } from "./terminal-records.ts";

/** Most cells of most screens, by their characters' codes: one record stands for all that are the same. */
const plainCells: readonly TerminalCell[] = Array.from({ length: 128 }, (_, code) => ({
  char: String.fromCharCode(code),
}));

/**
 * The cells of one line of an emulator's buffer; none where there is no such line. While a program has the whole screen,
 * lines stay as long as they were when the terminal gets narrower: what is beyond its columns is not on the screen.
 */
export function readTerminalLine(buffer: IBuffer, index: number, columns: number): TerminalCell[] {
  const line = buffer.getLine(index);
  if (!line) return [];
  const cell = buffer.getNullCell();
  const cells: TerminalCell[] = [];
  const end = Math.min(line.length, columns);
  for (let column = 0; column < end; column += 1) cells.push(readCell(line.getCell(column, cell) ?? cell));
  // Drawn elsewhere, half a wide character would go to the next line whole.
  if (end > 0 && end < line.length && cell.getWidth() === 2) cells[end - 1] = { ...cells[end - 1], char: " " };
  return cells;
}

const isOn = (flag: number) => flag !== 0 || undefined;

function readCell(cell: IBufferCell): TerminalCell {
  const char = cell.getChars() || (cell.getWidth() === 0 ? "" : " "); // A wide character takes two cells.
  if (cell.isAttributeDefault()) return (char.length === 1 && plainCells[char.charCodeAt(0)]) || { char };
  return { char, ...readTerminalStyle(cell) };
}

export function readTerminalStyle(cell: IBufferCell): TerminalStyle {
  const fgMode = cell.isFgRGB() ? 3 : cell.isFgPalette() ? 2 : undefined;
  const bgMode = cell.isBgRGB() ? 3 : cell.isBgPalette() ? 2 : undefined;
  return {
    fg: fgMode && cell.getFgColor(),
    fgMode,
    bg: bgMode && cell.getBgColor(),
    bgMode,
    bold: isOn(cell.isBold()),
    italic: isOn(cell.isItalic()),
    underline: isOn(cell.isUnderline()),
    dim: isOn(cell.isDim()),
    inverse: isOn(cell.isInverse()),
    strikethrough: isOn(cell.isStrikethrough()),
  };
}

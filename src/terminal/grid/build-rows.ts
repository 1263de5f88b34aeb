import type { TextStyle } from "react-native";
import type { TerminalCell } from "@/protocol/terminal-records";
import type { TerminalSelectionRange } from "../touch/terminal-selection";
import type { TerminalCellStyleResolver } from "./cell-styles";
import { findTerminalCustomGlyph, type TerminalCustomGlyph } from "./custom-glyphs";

export interface TerminalGlyphCell {
  key: string;
  /** The cell's place in the run. */
  offset: number;
  glyph: TerminalCustomGlyph;
}

/** Neighbouring cells that look alike. */
export interface TerminalRun {
  key: string;
  text: string;
  cellCount: number;
  style: TextStyle;
  foregroundColor: string;
  renderKind: "text" | "custom-glyph";
  glyphs: TerminalGlyphCell[];
}

export interface TerminalRow {
  /** From the top of the viewport. */
  index: number;
  /** It differs whenever the row looks different. */
  hash: string;
  runs: TerminalRun[];
}

export interface TerminalSelectionOverlay {
  range: TerminalSelectionRange;
  /** The buffer's row at the top of the viewport. */
  firstRow: number;
  backgroundColor: string;
  foregroundColor: string;
}

interface Input {
  grid: readonly (readonly TerminalCell[])[];
  resolver: TerminalCellStyleResolver;
  selection?: TerminalSelectionOverlay | undefined;
}

/** The selected columns of a row, both ends included. */
function findSelectedColumns(row: number, selection: TerminalSelectionOverlay | undefined): [number, number] | null {
  if (!selection) return null;
  const { start, end } = selection.range;
  const bufferRow = selection.firstRow + row;
  if (bufferRow < start.row || bufferRow > end.row) return null;
  return [bufferRow === start.row ? start.col : 0, bufferRow === end.row ? end.col : Infinity];
}

/** One code unit in one cell, from a script whose letters are all as wide: the font keeps the columns by itself. */
const isPlain = (char: string) => char.length === 1 && char < "\u0250";

export function buildRows({ grid, resolver, selection }: Input): TerminalRow[] {
  const selectedStyle = selection && { color: selection.foregroundColor, backgroundColor: selection.backgroundColor };
  return grid.map((cells, index) => {
    const columns = findSelectedColumns(index, selection);
    const runs: TerminalRun[] = [];
    let hash = "";
    let current: TerminalRun | null = null;
    let currentLook = "";
    for (const [column, cell] of cells.entries()) {
      // The second half of a wide character.
      if (cell.char === "" && current) {
        current.cellCount += 1;
        continue;
      }
      const isSelected = columns !== null && column >= columns[0] && column <= columns[1];
      const { key, style, foregroundColor } = resolver.resolve(cell);
      const glyph = findTerminalCustomGlyph(cell.char);
      const isAlone = !glyph && !isPlain(cell.char);
      const look = `${isSelected ? "selected" : key}${glyph ? "#" : ""}`;
      if (!current || isAlone || look !== currentLook) {
        current = {
          key: String(column),
          text: "",
          cellCount: 0,
          style: isSelected ? selectedStyle! : style,
          foregroundColor: isSelected ? selection!.foregroundColor : foregroundColor,
          renderKind: glyph ? "custom-glyph" : "text",
          glyphs: [],
        };
        runs.push(current);
        hash += `\0${column}\0${look}\0`;
      }
      // Whatever comes after a character that may be drawn wider or narrower begins at its own column again.
      currentLook = isAlone ? "" : look;
      if (glyph) current.glyphs.push({ key: String(column), offset: current.cellCount, glyph });
      current.text += cell.char;
      current.cellCount += 1;
      hash += cell.char;
    }
    return { index, hash, runs };
  });
}

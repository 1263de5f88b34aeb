/*
 * Turns a cell's colour numbers and flags into a React Native text style for one theme. The
 * resolver builds its palette once, then works out a key for each cell from the final colours and
 * flags, and looks the style up by that key. Cells with equal keys therefore get the very same
 * object, on which comparing by identity relies.
 */
import type { TextStyle } from "react-native";
import type { TerminalCell } from "@/protocol/terminal-records";
import { darkTheme } from "@/ui/theme/themes";
import { toXtermTheme, type TerminalTheme } from "../renderer/terminal-theme";

export const DEFAULT_TERMINAL_THEME: TerminalTheme = toXtermTheme(darkTheme.colors.terminal);
/**
 * Fixed colours, not taken from the theme.
 */
export const NATIVE_TERMINAL_SELECTION_COLORS = { background: "#ffff00", foreground: "#000000" };

export interface ResolvedCellStyle {
  /** Cells with the same one look the same, and share the style. */
  key: string;
  style: TextStyle;
  foregroundColor: string;
}

export interface TerminalCellStyleResolver {
  themeKey: string;
  backgroundColor: string;
  cursorColor: string;
  resolve: (cell: TerminalCell) => ResolvedCellStyle;
}

/**
 * The order is the meaning: a name's position is its colour number from 0 to 15, so moving one
 * would recolour output.
 */
const themeNames = [
  "black",
  "red",
  "green",
  "yellow",
  "blue",
  "magenta",
  "cyan",
  "white",
  "brightBlack",
  "brightRed",
  "brightGreen",
  "brightYellow",
  "brightBlue",
  "brightMagenta",
  "brightCyan",
  "brightWhite",
] as const;
/**
 * The six steps of each channel in the colour cube of 256-colour terminals.
 */
const cubeLevels = [0, 95, 135, 175, 215, 255];

const toColor = (red: number, green: number, blue: number) => `rgb(${red}, ${green}, ${blue})`;

/**
 * Lays out 256 entries: 16 from the theme, 216 from the cube, 24 greys. Red varies slowest, so
 * 196, which is 16 + 5 * 36, is rgb(255, 0, 0).
 */
function buildPalette(theme: TerminalTheme): string[] {
  const own = themeNames.map((name) => theme[name] ?? DEFAULT_TERMINAL_THEME[name] ?? "#000000");
  const cube = cubeLevels.flatMap((red) =>
    cubeLevels.flatMap((green) => cubeLevels.map((blue) => toColor(red, green, blue))),
  );
  // From 8 at number 232 to 238 at number 255.
  const greys = Array.from({ length: 24 }, (_, index) => 8 + 10 * index).map((level) => toColor(level, level, level));
  return [...own, ...cube, ...greys];
}

/**
 * Each flag has a bit of its own, so that a sum stands for one combination: bold and underline
 * give 5. The names must be those of the cell's fields, since `resolve` reads them by name.
 */
const flags = { bold: 1, italic: 2, underline: 4, dim: 8, inverse: 16, strikethrough: 32 } as const;
const flagEntries = Object.entries(flags) as [keyof typeof flags, number][];

/** For one theme. Every look gets one style object, so that what is drawn can be compared by identity. */
export function createTerminalCellStyleResolver(theme: TerminalTheme): TerminalCellStyleResolver {
  const palette = buildPalette(theme);
  const backgroundColor = theme.background ?? DEFAULT_TERMINAL_THEME.background ?? "#181B1A";
  const foregroundColor = theme.foreground ?? DEFAULT_TERMINAL_THEME.foreground ?? "#fafafa";
  const styles = new Map<string, ResolvedCellStyle>();

  // Mode 3 packs red, green and blue into one number: 0xff8000 gives 255, 128, 0. Modes 1 and 2
  // are places in the palette. Other modes, and numbers outside the palette, fall back to `usual`.
  function toOwnColor(mode = 0, value = 0, usual: string): string {
    if (mode === 3) return toColor((value >> 16) & 255, (value >> 8) & 255, value & 255);
    return (mode === 1 || mode === 2 ? palette[value] : undefined) ?? usual;
  }

  return {
    themeKey: JSON.stringify(theme),
    backgroundColor,
    cursorColor: theme.cursor ?? foregroundColor,
    resolve(cell) {
      const set = flagEntries.reduce((sum, [name, flag]) => (cell[name] ? sum + flag : sum), 0);
      const own = toOwnColor(cell.fgMode, cell.fg, foregroundColor);
      const behind = toOwnColor(cell.bgMode, cell.bg, backgroundColor);
      // Swapped before the key is made, so an inverse cell in default colours gets the foreground
      // as a painted background.
      const [foreground, background] = cell.inverse ? [behind, own] : [own, behind];
      // A background equal to the terminal's own is left out of the style and is "default" in the
      // key, however the cell came by it.
      const isPainted = background !== backgroundColor;
      const key = `${foreground}|${isPainted ? background : "default"}|${set}`;
      let resolved = styles.get(key);
      if (!resolved) {
        const style = buildStyle(cell, foreground, isPainted ? background : null);
        styles.set(key, (resolved = { key, style, foregroundColor: foreground }));
      }
      return resolved;
    },
  };
}

/**
 * Inverse is missing here because the colours arrive already swapped. Underline and strikethrough
 * share one property, so both together become "underline line-through".
 */
function buildStyle(cell: TerminalCell, color: string, background: string | null): TextStyle {
  const { bold, italic, dim, underline, strikethrough } = cell;
  const lines = [underline && "underline", strikethrough && "line-through"].filter(Boolean).join(" ");
  return {
    color,
    ...(background !== null && { backgroundColor: background }),
    ...(bold && { fontWeight: "700" }),
    ...(italic && { fontStyle: "italic" }),
    ...(dim && { opacity: 0.65 }),
    ...(lines && { textDecorationLine: lines as TextStyle["textDecorationLine"], textDecorationColor: color }),
  };
}

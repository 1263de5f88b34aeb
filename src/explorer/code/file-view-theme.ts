/*
 * Picks from the active theme what a code view needs, as one flat record. Each call makes a new
 * record, which getCodeTheme compares by content.
 */
import type { SyntaxColors } from "@/ui/theme/syntax-colors";
import type { ColorScheme } from "@/ui/theme/themes";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";

/** How a file's text looks. */
export interface FileViewTheme {
  colorScheme: ColorScheme;
  background: string;
  foreground: string;
  foregroundMuted: string;
  cursor: string;
  border: string;
  selection: string;
  monoFont: string;
  /**
   * In pixels, as the editor's theme uses it.
   */
  codeFontSize: number;
  /**
   * Its keys become class names in the editor's rules, so they must match those of the
   * highlighter.
   */
  syntax: SyntaxColors;
}

export function useFileViewTheme(): FileViewTheme {
  const { colorScheme, colors, fontFamily, fontSize } = useThemeWhileActive();
  return {
    colorScheme,
    background: colors.surface0,
    foreground: colors.foreground,
    foregroundMuted: colors.foregroundMuted,
    cursor: colors.terminal.cursor,
    border: colors.border,
    selection: colors.terminal.selectionBackground,
    monoFont: fontFamily.mono,
    codeFontSize: fontSize.code,
    syntax: colors.syntax,
  };
}

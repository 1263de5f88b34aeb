/*
 * Draws the colours of a painted diff from a theme: success and danger serve changed lines, in
 * full for their numbers, thinned for their backgrounds.
 */
import { hexColorWithAlpha } from "@/ui/theme/color-alpha";
import type { Theme } from "@/ui/theme/themes";

/** The colours of painted lines. */
export interface DiffPalette {
  surface: string;
  border: string;
  foreground: string;
  foregroundMuted: string;
  addition: string;
  deletion: string;
  additionBackground: string;
  deletionBackground: string;
  /** Where a side has no line. */
  emptyBackground: string;
  /**
   * Laid over a line's background and under its text, so the background has to show through.
   */
  selection: string;
  /** By the class of highlighting. */
  syntax: ReadonlyMap<string, string>;
}

/**
 * The syntax colours become a map, where a style named "constructor" finds nothing inherited, as
 * it would in a plain object.
 */
export function createDiffPalette({ colors }: Theme): DiffPalette {
  return {
    surface: colors.surface0,
    border: colors.border,
    foreground: colors.foreground,
    foregroundMuted: colors.foregroundMuted,
    addition: colors.statusSuccess,
    deletion: colors.statusDanger,
    additionBackground: hexColorWithAlpha(colors.statusSuccess, 0.15),
    deletionBackground: hexColorWithAlpha(colors.statusDanger, 0.1),
    emptyBackground: colors.surface0,
    selection: hexColorWithAlpha(colors.terminal.blue, 0.35),
    syntax: new Map(Object.entries(colors.syntax)),
  };
}

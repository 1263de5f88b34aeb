import type { Theme } from "@/ui/theme/themes";

type TerminalColors = Theme["colors"]["terminal"];

/** The colours of a terminal, by the names that emulators know them by. */
export type TerminalTheme = Partial<TerminalColors>;

export function toXtermTheme(colors: TerminalColors): TerminalTheme {
  return { ...colors };
}

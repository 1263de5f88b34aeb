/** How large a terminal is, in cells. */
export interface TerminalSize {
  rows: number;
  cols: number;
}

export function terminalSizesEqual(one: TerminalSize | null, other: TerminalSize | null): boolean {
  return one?.rows === other?.rows && one?.cols === other?.cols;
}

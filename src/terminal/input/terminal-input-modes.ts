/** What the program in a terminal expects of keys and pastes. */
export interface TerminalInputModeState {
  /** Pasted text comes between two marks, so that it is not taken for typed commands. */
  bracketedPaste: boolean;
  /** The arrows send other codes. */
  applicationCursorKeys: boolean;
}

export const DEFAULT_TERMINAL_INPUT_MODE_STATE: TerminalInputModeState = {
  bracketedPaste: false,
  applicationCursorKeys: false,
};

export function terminalInputModeStatesEqual(one: TerminalInputModeState, other: TerminalInputModeState): boolean {
  return one.bracketedPaste === other.bracketedPaste && one.applicationCursorKeys === other.applicationCursorKeys;
}

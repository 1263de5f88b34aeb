import type { Ref } from "react";
import type { TerminalState } from "@/protocol/terminal-records";
import type { TerminalInputModeState } from "../input/terminal-input-modes";
import type { TerminalKeyInput, TerminalKeyModifiers } from "../input/terminal-keys";
import type { TerminalFileTarget } from "../links/terminal-file-links";
import type { TerminalResizeRequest } from "../size/resize-debouncer";
import type { TerminalSize } from "../size/terminal-size";
import type { TerminalTheme } from "./terminal-theme";

export interface TerminalRendererReadyChange {
  streamKey: string;
  isReady: boolean;
  /** Nothing can draw the terminal, and the reason stands in its place: there is nothing to wait for. */
  isUnavailable?: true;
}

export interface TerminalFindResult {
  /** -1 when none is selected. */
  resultIndex: number;
  resultCount: number;
  /** Counting has stopped early: there may be more. */
  limited: boolean;
  /** Where the find bar hides no match. */
  placement: "top" | "bottom";
}

/** What draws a terminal is given this, whatever it draws with. It ignores what it has no use for. */
export interface TerminalRendererProps {
  ref?: Ref<TerminalRendererHandle>;
  /** Which terminal it is: server, directory and terminal. */
  streamKey: string;
  supportsTerminalInputModeReplay: boolean;
  testId?: string;
  xtermTheme: TerminalTheme;
  scrollbackLines: number;
  fontFamily?: string | undefined;
  fontSize: number;
  keyboardInset?: number;
  isKeyboardVisible?: boolean;
  /** The terminal takes all touches, so it has to tell of those that open a panel beside it. */
  swipeGesturesEnabled?: boolean;
  initialSnapshot?: TerminalState | null | undefined;
  pendingModifiers?: TerminalKeyModifiers;
  /** Every new number above 0 asks for the focus. */
  focusRequestToken?: number;
  /** Every new number above 0 asks for the size. */
  resizeRequestToken?: number;
  onRendererReadyChange?: (change: TerminalRendererReadyChange) => void;
  /** More output has come than it can draw: it wants everything anew. */
  onFellBehind?: () => void;
  /** What the person typed, pasted or did with the mouse; never an answer of the emulator. */
  onInput?: (data: string) => void;
  onTerminalKey?: (key: TerminalKeyInput) => void;
  onResize?: (request: TerminalResizeRequest) => void;
  onInputModeChange?: (state: TerminalInputModeState) => void;
  onFocus?: () => void;
  onSelectionChange?: (hasSelection: boolean) => void;
  onFindRequest?: () => void;
  onFindResult?: (result: TerminalFindResult) => void;
  onResolveLocalFileLink?: (source: { text: string }) => Promise<TerminalFileTarget | null>;
  onOpenLocalFileLink?: (target: TerminalFileTarget, disposition: string) => void;
  onPendingModifiersConsumed?: () => void;
  onSwipeLeft?: () => void;
  onSwipeRight?: () => void;
}

export interface TerminalFindMember {
  setWidgetSize: (size: { width: number; height: number }) => void;
  /** Without a direction the query was typed, or the bar was opened again. */
  search: (query: string, direction?: "next" | "previous") => void;
  clear: () => void;
}

export interface TerminalRendererHandle {
  /** Bytes may end within a character. */
  writeOutput: (bytes: Uint8Array) => void;
  /** Draws everything anew. */
  restoreOutput: (bytes: Uint8Array) => void;
  /** Draws it in the size that it names. Null: an empty terminal. */
  renderSnapshot: (state: TerminalState | null) => void;
  /** The host's terminal takes this size. Until then a new size of the pane changes nothing in it. */
  adoptSize: (size: TerminalSize) => void;
  /** Goes to where typed text appears, if older lines are in sight. */
  followOutput: () => void;
  paste: (text: string) => void;
  /** Gives the copied text, "" when there was none; the selection is gone then. */
  copySelection: (clipboard: { writeText: (text: string) => Promise<void> }) => Promise<string>;
  clear: () => void;
  /** A report of the size follows that claims it. */
  claimSize: () => void;
  showKeyboard: () => void;
  /** Takes no more keys until the person comes back to it. */
  blur: () => void;
  /** Absent where nothing can be found. */
  find?: TerminalFindMember;
}

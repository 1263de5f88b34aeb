import { DEFAULT_TERMINAL_INPUT_MODE_STATE, type TerminalInputModeState } from "./terminal-input-modes";

const modesByNumber = new Map<string, keyof TerminalInputModeState>([
  ["1", "applicationCursorKeys"],
  ["2004", "bracketedPaste"],
]);
// oxlint-disable-next-line no-control-regex
const switches = /\x1b\[\?([\d;]+)([hl])|\x1bc|\x1b\[!p/g;
/** What may still become one of them. */
// oxlint-disable-next-line no-control-regex
const beginning = /\x1b(?:\[(?:\?[\d;]*|!)?)?$/;

/** Follows the modes in the output itself, so that they hold before it is painted. */
export class TerminalInputModeTracker {
  #state = DEFAULT_TERMINAL_INPUT_MODE_STATE;
  #rest = "";

  /** Pieces may end within a sequence. */
  feed(text: string): { changed: boolean } {
    const whole = this.#rest + text;
    const before = this.#state;
    for (const [, numbers, end] of whole.matchAll(switches)) {
      if (numbers === undefined) this.#state = DEFAULT_TERMINAL_INPUT_MODE_STATE;
      for (const number of numbers?.split(";") ?? []) {
        const mode = modesByNumber.get(number);
        if (mode && this.#state[mode] !== (end === "h")) this.#state = { ...this.#state, [mode]: end === "h" };
      }
    }
    this.#rest = beginning.exec(whole.slice(-40))?.[0] ?? "";
    return { changed: before !== this.#state };
  }

  getState(): TerminalInputModeState {
    return this.#state;
  }

  reset(): void {
    this.#state = DEFAULT_TERMINAL_INPUT_MODE_STATE;
    this.#rest = "";
  }
}

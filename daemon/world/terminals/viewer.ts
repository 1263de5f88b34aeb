import type { TerminalRestore } from "../../../src/protocol/terminal-messages.ts";
import type { TerminalState } from "../../../src/protocol/terminal-records.ts";

/** What viewers are shown: the screen, output that draws it anew, or new output. */
export type TerminalView =
  | { type: "snapshot"; state: TerminalState }
  | { type: "restore"; text: string }
  | { type: "output"; text: string };

/** `onRead` hears when it has been read. */
export type ShowView = (view: TerminalView, onRead: () => void) => void;

export interface WantedView {
  /** The client that shows the terminal. */
  client: object;
  /** How they want to have the screen. */
  restore: TerminalRestore | undefined;
  show: ShowView;
}

/** In characters. All of it delays what comes after it, such as the end of a program that was just interrupted. */
const mostWaiting = 500_000;
/** Between two looks at a flood. */
const lookMs = 25;
/** In characters. With so much new in that time, or less, a program has calmed down. */
const mostInCalm = 25_000;
/** So often in a row. Programs that put out much like to stop for a moment. */
const calmLooks = 6;

/**
 * A client that shows a terminal. If it reads more slowly than the program writes, it misses the output in between, so
 * that nothing piles up in the daemon. During a flood of output it gets the rows of the screen now and then, and when
 * that has calmed down, once, everything.
 */
export class Viewer {
  readonly wanted: WantedView;
  readonly #draw: (what: "rows" | "everything") => void;
  #waiting = 0;
  #isBehind = false;
  /** In characters, since the last look. */
  #missed = 0;
  #looksInCalm = 0;
  #timer: NodeJS.Timeout | undefined;

  /** `draw` has to show them what it is told to. */
  constructor(wanted: WantedView, draw: (what: "rows" | "everything") => void) {
    this.wanted = wanted;
    this.#draw = draw;
  }

  show(view: TerminalView): void {
    // A new picture may be as long as it likes: another one would be no shorter.
    const length = view.type === "output" ? view.text.length : 0;
    this.#waiting += length;
    this.wanted.show(view, () => {
      this.#waiting -= length;
      if (this.#isBehind && this.#waiting === 0) this.#lookSoon();
    });
  }

  output(text: string): void {
    this.#isBehind ||= this.#waiting > mostWaiting;
    if (this.#isBehind) this.#missed += text.length;
    else this.show({ type: "output", text });
  }

  end(): void {
    clearTimeout(this.#timer);
    this.#isBehind = false;
  }

  #lookSoon(): void {
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      this.#look();
    }, lookMs);
  }

  #look(): void {
    const missed = this.#missed;
    this.#missed = 0;
    this.#looksInCalm = missed > mostInCalm ? 0 : this.#looksInCalm + 1;
    if (this.#looksInCalm >= calmLooks) {
      this.#isBehind = false;
      this.#looksInCalm = 0;
      this.#draw("everything");
    } else if (missed > 0) {
      this.#draw("rows");
    } else {
      this.#lookSoon();
    }
  }
}

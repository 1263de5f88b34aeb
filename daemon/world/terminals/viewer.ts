import type { TerminalRestore } from "../../../src/protocol/terminal-messages.ts";
import type { TerminalState } from "../../../src/protocol/terminal-records.ts";

/** What is shown to those who look: the screen, output that draws it anew, or new output. */
export type TerminalView =
  | { type: "snapshot"; state: TerminalState }
  | { type: "restore"; text: string }
  | { type: "output"; text: string };

/** `onRead` hears when it has been read. */
export type ShowView = (view: TerminalView, onRead: () => void) => void;

/** In characters. All of it delays what comes after it, such as the end of a program that was just interrupted. */
const mostWaiting = 500_000;

/**
 * One who looks at a terminal. Whoever reads more slowly than a program writes misses the output in between, and then
 * sees the screen as it is: so nothing piles up in the daemon.
 */
export class Viewer {
  /** The client that it belongs to. */
  readonly client: object;
  /** How it wants to have the screen. */
  readonly restore: TerminalRestore | undefined;
  readonly #show: ShowView;
  readonly #onCaughtUp: () => void;
  #waiting = 0;
  #isBehind = false;

  constructor(
    { client, restore, show }: { client: object; restore: TerminalRestore | undefined; show: ShowView },
    onCaughtUp: () => void,
  ) {
    this.client = client;
    this.restore = restore;
    this.#show = show;
    this.#onCaughtUp = onCaughtUp;
  }

  show(view: TerminalView): void {
    // A new picture may be as long as it likes: another one would be no shorter.
    const length = view.type === "output" ? view.text.length : 0;
    this.#waiting += length;
    this.#show(view, () => {
      this.#waiting -= length;
      if (!this.#isBehind || this.#waiting > 0) return;
      this.#isBehind = false;
      this.#onCaughtUp();
    });
  }

  output(text: string): void {
    this.#isBehind ||= this.#waiting > mostWaiting;
    if (!this.#isBehind) this.show({ type: "output", text });
  }
}

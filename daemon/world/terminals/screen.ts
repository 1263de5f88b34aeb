import { createRequire } from "node:module";
import type { IBuffer, Terminal } from "@xterm/headless";
import { drawTerminalLine, drawTerminalState, trimTerminalLine } from "../../../src/protocol/draw-terminal-state.ts";
import { limitTerminal } from "../../../src/protocol/limit-terminal.ts";
import { readTerminalLine } from "../../../src/protocol/read-terminal-line.ts";
import type { TerminalCursorStyle, TerminalState } from "../../../src/protocol/terminal-records.ts";
import { drawGoingOn } from "./draw-going-on.ts";
import { reportSequence } from "./program-report.ts";

// Node can't find the names in these packages by itself.
const require = createRequire(import.meta.url);
const headless = require("@xterm/headless") as typeof import("@xterm/headless");
const { UnicodeGraphemesAddon } = loadWidthRules();

/** How many cells a character takes. Everyone who draws a terminal has the same rules, or cursor and text part ways. */
function loadWidthRules() {
  // The package reads its table from where the memory begins, but Node puts small buffers together into one.
  const { poolSize } = Buffer;
  Buffer.poolSize = 0;
  try {
    return require("@xterm/addon-unicode-graphemes") as typeof import("@xterm/addon-unicode-graphemes");
  } finally {
    Buffer.poolSize = poolSize;
  }
}

export interface ScreenSize {
  rows: number;
  cols: number;
}

/** Modes that change what a key, a paste or the mouse has to send. */
const inputModes = [1, 9, 1000, 1002, 1003, 1004, 1005, 1006, 1015, 1016, 2004];
const showCursorMode = 25;
/** In characters. Of a longer one, as an image may be, the rest is not kept. */
const longestSequence = 100_000;
const cursorStyles: TerminalCursorStyle[] = ["block", "block", "underline", "underline", "bar", "bar"];

/** What a terminal shows, kept for those who come later. */
export class Screen {
  readonly #terminal: Terminal;
  /** The private modes that programs have switched, by number. */
  readonly #modes = new Map<number, boolean>();
  #cursor: Pick<TerminalState["cursor"], "style" | "blink"> = {};
  #title: string | undefined;
  /** With all that has come since it began. */
  #lastSequence = "";

  /** `onAnswer` gets what a terminal tells programs that ask: what it is, where the cursor stands, which modes are on. */
  constructor(size: ScreenSize, onBell: () => void, onAnswer: (answer: string) => void = () => {}) {
    const terminal = new headless.Terminal({
      ...size,
      scrollback: 10_000,
      allowProposedApi: true,
      logLevel: "off", // It would tell the daemon's log of every byte that is no text.
    });
    this.#terminal = terminal;
    terminal.loadAddon(new UnicodeGraphemesAddon());
    limitTerminal(terminal);
    terminal.onBell(onBell);
    terminal.onData((answer) => {
      if (answer) onAnswer(answer);
    });
    terminal.onTitleChange((title) => (this.#title = title));
    const { parser } = terminal;
    // The terminal itself comes after these handlers, since they answer that they have done nothing.
    const switchTo = (isOn: boolean) => (numbers: (number | number[])[]) => {
      for (const mode of numbers.flat()) this.#modes.set(mode, isOn);
      return false;
    };
    const reset = () => {
      this.#modes.clear();
      this.#cursor = {};
      return false;
    };
    parser.registerCsiHandler({ prefix: "?", final: "h" }, switchTo(true));
    parser.registerCsiHandler({ prefix: "?", final: "l" }, switchTo(false));
    parser.registerCsiHandler({ intermediates: "!", final: "p" }, reset);
    parser.registerEscHandler({ final: "c" }, reset);
    parser.registerCsiHandler({ intermediates: " ", final: "q" }, ([number = 0]) => {
      const style = cursorStyles[Number(number) - 1];
      this.#cursor = style ? { style, blink: Number(number) % 2 === 1 } : {};
      return false;
    });
  }

  /** Hands over what programs say of themselves. */
  onReport(hear: (report: string) => void): void {
    this.#terminal.parser.registerOscHandler(reportSequence, (report) => {
      hear(report);
      return true;
    });
  }

  /** Calls back when all of it is on the screen, which may be at once. */
  write(data: string, onShown: () => void): void {
    // After a key the emulator takes in the next output at once. Otherwise it would let the program wait for a moment.
    this.#terminal.input("", true);
    this.#terminal.write(data, () => {
      const start = data.lastIndexOf("\x1b");
      if (start >= 0) this.#lastSequence = data.slice(start);
      else if (this.#lastSequence.length < longestSequence) this.#lastSequence += data;
      onShown();
    });
  }

  /** Calls back a little later, when all that was written by now is on the screen, and nothing else. */
  whenShown(call: () => void): void {
    this.#terminal.write("", call);
  }

  get size(): ScreenSize {
    const { rows, cols } = this.#terminal;
    return { rows, cols };
  }

  resize({ cols, rows }: ScreenSize): void {
    this.#terminal.resize(cols, rows);
  }

  /** With so many of the lines above. */
  read(scrollbackLines: number): TerminalState {
    return this.#read(this.#terminal.buffer.active, scrollbackLines);
  }

  /** The same as output for a cleared terminal, with what will be there again when a full-screen program ends. */
  draw(scrollbackLines: number): string {
    const { active, normal, alternate } = this.#terminal.buffer;
    const text = drawTerminalState(this.#read(normal, scrollbackLines));
    return active === alternate ? `${text}\x1b[?1049h\x1b[H${drawTerminalState(this.#read(alternate, 0))}` : text;
  }

  /** What is in sight, as output for a terminal that shows anything else. What lies above there stays. */
  drawRows(): string {
    const { active, alternate } = this.#terminal.buffer;
    const buffer = `\x1b[?47${active === alternate ? "h" : "l"}`;
    // First the end of a sequence that the last output may have left open, and of whatever else it has switched on.
    return `\x18\x1b[!p\x1b[?2026h${buffer}\x1b[?25h\x1b[H\x1b[2J${drawTerminalState(this.#read(active, 0))}\x1b[?2026l`;
  }

  get wantsMouse(): boolean {
    return this.#terminal.modes.mouseTrackingMode !== "none";
  }

  /**
   * Output that follows on any picture of the screen: it switches another terminal to what the program expects of keys,
   * pastes, the mouse, and of its next output.
   */
  drawModes(): string {
    const modes = inputModes.filter((mode) => this.#modes.get(mode)).map((mode) => `\x1b[?${mode}h`);
    const keypad = this.#terminal.modes.applicationKeypadMode ? "\x1b=" : "";
    return modes.join("") + keypad + drawGoingOn(this.#terminal, this.#lastSequence);
  }

  /** Every line that there is, oldest first. */
  readLines(withStyle: boolean): string[] {
    const { buffer: buffers, cols } = this.#terminal;
    const buffer = buffers.active;
    return Array.from({ length: buffer.length }, (_, index) =>
      withStyle
        ? drawTerminalLine(trimTerminalLine(readTerminalLine(buffer, index, cols)))
        : (buffer.getLine(index)?.translateToString(true, 0, cols) ?? ""),
    );
  }

  #read(buffer: IBuffer, scrollbackLines: number): TerminalState {
    const { rows, cols } = this.#terminal;
    const top = buffer.baseY;
    const readLine = (index: number) => readTerminalLine(buffer, index, cols);
    const first = Math.max(0, top - scrollbackLines);
    // A full buffer gives its first line once more after its last.
    const goesOn = (index: number) => index + 1 < buffer.length && buffer.getLine(index + 1)!.isWrapped;
    const above = Array.from({ length: top - first }, (_, index) => first + index);
    const visible = Array.from({ length: rows }, (_, index) => top + index);
    return {
      rows,
      cols,
      grid: visible.map(readLine),
      gridWrapped: visible.map(goesOn),
      scrollback: above.map((index) => (goesOn(index) ? readLine(index) : trimTerminalLine(readLine(index)))),
      scrollbackWrapped: above.map(goesOn),
      cursor: {
        row: buffer.cursorY,
        col: buffer.cursorX,
        hidden: this.#modes.get(showCursorMode) === false,
        ...this.#cursor,
      },
      title: this.#title,
    };
  }
}

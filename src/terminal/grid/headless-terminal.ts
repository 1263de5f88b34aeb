/*
 * Wraps the headless xterm.js terminal in a small object that offers its buffer, its bounds,
 * writing and resizing. Text goes in through the write method, and on its way through the parser
 * the handlers here note whether the cursor is hidden. Readers take that flag together with the
 * buffer after a write has settled.
 */
import { UnicodeGraphemesAddon } from "@xterm/addon-unicode-graphemes";
import { Terminal } from "@xterm/headless";
import { limitTerminal } from "@/protocol/limit-terminal";
import type { TerminalSize } from "../size/terminal-size";
import type { TerminalBufferBounds } from "../touch/terminal-selection";

/** An emulator that draws nothing. Its answers to programs are dropped: the host gives them. */
export function createNativeHeadlessTerminal({
  rows,
  cols,
  scrollbackLines,
}: TerminalSize & { scrollbackLines: number }) {
  const terminal = new Terminal({
    rows,
    cols,
    scrollback: scrollbackLines,
    allowProposedApi: true,
    logLevel: "off",
  });
  // The addon uses proposed parts of the xterm.js API, which is why the options above allow them.
  terminal.loadAddon(new UnicodeGraphemesAddon());
  limitTerminal(terminal);
  let isCursorHidden = false;
  // A sequence may carry several modes, and a parameter may itself be a list, hence the
  // flattening: "?25;2004l" hides the cursor too. Returning false lets the emulator's own handler
  // run as well; with true the mode would never take effect there.
  const showCursor = (isShown: boolean) => (modes: (number | number[])[]) => {
    if (modes.flat().includes(25)) isCursorHidden = !isShown;
    return false;
  };
  terminal.parser.registerCsiHandler({ prefix: "?", final: "h" }, showCursor(true));
  terminal.parser.registerCsiHandler({ prefix: "?", final: "l" }, showCursor(false));
  // A full reset brings the cursor back, so the flag has to go back with it.
  terminal.parser.registerEscHandler({ final: "c" }, () => {
    isCursorHidden = false;
    return false;
  });
  return {
    get buffer() {
      return terminal.buffer;
    },
    get isCursorHidden() {
      return isCursorHidden;
    },
    // Settles once the text has been parsed, so the buffer read after it already shows the text.
    write: (text: string) => new Promise<void>((resolve) => terminal.write(text, resolve)),
    resize: (size: TerminalSize) => terminal.resize(size.cols, size.rows),
    // Rows are counted from the oldest one still kept, and both ends are included: nine lines give
    // 0 to 8.
    getBufferBounds: (): TerminalBufferBounds => ({
      rows: terminal.rows,
      cols: terminal.cols,
      oldestRow: 0,
      newestRow: terminal.buffer.active.length - 1,
    }),
    dispose: () => terminal.dispose(),
  };
}

export type NativeHeadlessTerminal = ReturnType<typeof createNativeHeadlessTerminal>;

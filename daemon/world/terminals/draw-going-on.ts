import type { IBufferCell, Terminal } from "@xterm/headless";
import { drawTerminalLine, drawTerminalStyle } from "../../../src/protocol/draw-terminal-state.ts";
import { readTerminalLine, readTerminalStyle } from "../../../src/protocol/read-terminal-line.ts";

/** What an emulator keeps to itself, though it decides what the next output does. */
interface EmulatorCore {
  buffer: { scrollTop: number; scrollBottom: number; savedX: number; savedY: number; savedCurAttrData: IBufferCell };
  _inputHandler: { _curAttrData: IBufferCell; _parser: { currentState: number } };
  _charsetService: { glevel: number; _charsets: (Record<string, string> | undefined)[] };
}

const escape = "\x1b[";
const betweenSequences = 0;
const moveTo = (row: number, column: number) => `${escape}${row + 1};${column + 1}H`;
const plain = drawTerminalStyle({});
/** Programs draw lines and corners with the letters of this one. */
const isForLines = (charset: Record<string, string> | undefined) => charset?.["q"] === "─";

function drawStyle(attributes: IBufferCell): string {
  const style = drawTerminalStyle(readTerminalStyle(attributes));
  return style === plain ? "" : style;
}

/**
 * Output that lets another emulator, which shows the same, go on as this one will: a program may be in the middle of a
 * colour, of a line, of a part of the screen that scrolls by itself, or of `lastSequence`.
 */
export function drawGoingOn(terminal: Terminal, lastSequence: string): string {
  const { _core: core } = terminal as Terminal & { _core: EmulatorCore };
  const { buffer, _charsetService: letters, _inputHandler: handler } = core;
  const { glevel, _charsets: charsets } = letters;
  const { _curAttrData: attributes, _parser: parser } = handler;
  const parts = [
    drawCursor(terminal, buffer),
    !terminal.modes.wraparoundMode && `${escape}?7l`,
    terminal.modes.insertMode && `${escape}4h`,
    isForLines(charsets[0]) && "\x1b(0",
    isForLines(charsets[1]) && "\x1b)0",
    glevel === 1 && "\x0e",
    drawStyle(attributes),
    parser.currentState !== betweenSequences && lastSequence,
  ];
  return parts.filter(Boolean).join("");
}

/** The cursor, with the one that was saved, and with the rows that it moves in. */
function drawCursor({ buffer, modes, rows, cols }: Terminal, core: EmulatorCore["buffer"]): string {
  const { baseY, cursorX, cursorY } = buffer.active;
  const { scrollTop, scrollBottom, savedX } = core;
  const savedY = Math.max(0, core.savedY - baseY);
  const savedStyle = drawStyle(core.savedCurAttrData);
  const isAfterLine = cursorX >= cols;
  let text = "";
  if (savedX > 0 || savedY > 0 || savedStyle) text = `${moveTo(savedY, savedX)}${savedStyle}\x1b7${plain}`;
  if (scrollTop > 0 || scrollBottom < rows - 1) text += `${escape}${scrollTop + 1};${scrollBottom + 1}r`;
  if (modes.originMode) text += `${escape}?6h`;
  if (!text && !isAfterLine) return "";
  const row = modes.originMode ? cursorY - scrollTop : cursorY;
  if (!isAfterLine) return text + moveTo(row, cursorX);
  // It gets there only by a character, of which a wide one takes two cells.
  const line = readTerminalLine(buffer.active, baseY + cursorY, cols);
  const last = line.findLastIndex(({ char }) => char !== "");
  return text + moveTo(row, last) + drawTerminalLine(line.slice(last));
}

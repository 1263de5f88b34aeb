/** What an emulator's parser hands to its own handlers: the numbers themselves, where plugins get a copy. */
interface SequenceNumbers {
  params: Record<number, number>;
  length: number;
}

interface Emulator {
  readonly rows: number;
  readonly cols: number;
}

/** One line of cells, of which one that holds more than a single character has it in `_combined`. */
interface EmulatorLine {
  _combined: Record<number, string>;
  addCodepointToCell: (this: EmulatorLine, column: number, codepoint: number, width: number) => void;
}

interface EmulatorCore {
  buffer: { lines: { get(index: number): EmulatorLine } };
  registerCsiHandler(
    sequence: { final: string },
    handle: (numbers: SequenceNumbers) => boolean,
  ): { dispose: () => void };
}

/** Sequences that the emulator carries out in as many steps as they say. */
const counted: Record<string, (size: Emulator) => number> = {
  I: ({ cols }) => cols, // tabs, forwards and back
  Z: ({ cols }) => cols,
  L: ({ rows }) => rows, // lines put in, taken out, and scrolled both ways
  M: ({ rows }) => rows,
  S: ({ rows }) => rows,
  T: ({ rows }) => rows,
  b: ({ rows, cols }) => rows * cols, // the last character again
};

/** Letters with all their accents, and the longest of emoji, take less. */
const longestCell = 32;
const limitedLines = new WeakSet<EmulatorLine>();

/** A letter with 10,000 accents is small to send, and holds whoever draws it for a quarter of a minute. */
function limitCells(lines: EmulatorLine): void {
  if (limitedLines.has(lines)) return;
  limitedLines.add(lines);
  const add = lines.addCodepointToCell;
  lines.addCodepointToCell = function addWithinLimit(column, codepoint, width) {
    const { _combined: texts } = this;
    const before = texts[column];
    add.call(this, column, codepoint, width); // It may also make the cell wider.
    if (before && texts[column]!.length > longestCell) texts[column] = before;
  };
}

/**
 * Keeps an emulator from what would hold it for minutes, which any file that is printed may ask for: counts are cut to
 * what the screen can hold, and a cell takes in a few dozen accents at most.
 */
export function limitTerminal(terminal: Emulator): void {
  // Its public parser can leave a sequence out, but not change it.
  const { _core: core } = terminal as Emulator & { _core: EmulatorCore };
  for (const [final, most] of Object.entries(counted)) {
    core.registerCsiHandler({ final }, ({ params }) => {
      params[0] = Math.min(params[0] ?? 0, most(terminal));
      return false;
    });
  }
  // All lines of all emulators take their methods from one place.
  limitCells(Object.getPrototypeOf(core.buffer.lines.get(0)) as EmulatorLine);
}

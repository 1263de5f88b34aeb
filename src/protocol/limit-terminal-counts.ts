/** What an emulator's parser hands to its own handlers: the numbers themselves, where plugins get a copy. */
interface SequenceNumbers {
  params: Record<number, number>;
  length: number;
}

interface Emulator {
  readonly rows: number;
  readonly cols: number;
}

interface EmulatorCore {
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

/**
 * Cuts the counts of sequences to what the screen can hold. Any file that is printed may ask for a billion lines, and
 * the emulator would do nothing else for minutes.
 */
export function limitTerminalCounts(terminal: Emulator): void {
  // Its public parser can leave a sequence out, but not change it.
  const { _core: core } = terminal as Emulator & { _core: EmulatorCore };
  for (const [final, most] of Object.entries(counted)) {
    core.registerCsiHandler({ final }, ({ params }) => {
      params[0] = Math.min(params[0] ?? 0, most(terminal));
      return false;
    });
  }
}

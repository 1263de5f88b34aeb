import { drawTerminalState } from "@/protocol/draw-terminal-state";
import type { TerminalState } from "@/protocol/terminal-records";

interface Config {
  /** Settles when the emulator has taken the text in. */
  write: (text: string) => Promise<void>;
  reset: () => void;
  /** Reads what there is to paint now. */
  getViewportState: () => unknown;
  onPaint: () => void;
  scheduleFrame: (run: () => void) => number;
  cancelFrame: (frame: number) => void;
}

/** Brings output to an emulator in its order, and paints at most once a frame, however much comes. */
export function createNativeTerminalOutputDrain(config: Config) {
  let waiting: { text: string; isFresh: boolean }[] = [];
  let isWriting = false;
  let isOver = false;
  let frame: number | null = null;

  function paintSoon(): void {
    frame ??= config.scheduleFrame(() => {
      frame = null;
      config.getViewportState();
      config.onPaint();
    });
  }
  async function write(): Promise<void> {
    if (isWriting) return;
    isWriting = true;
    try {
      while (waiting.length > 0) {
        const pieces = waiting;
        waiting = [];
        if (pieces[0]!.isFresh) config.reset();
        // One after the other: the emulator keeps their order.
        // oxlint-disable-next-line no-await-in-loop
        await config.write(pieces.map(({ text }) => text).join(""));
        if (!isOver) paintSoon();
      }
    } finally {
      isWriting = false;
    }
  }
  function restoreText(text: string): void {
    waiting = [{ text, isFresh: true }];
    void write();
  }

  return {
    enqueueText(text: string): void {
      waiting.push({ text, isFresh: false });
      void write();
    },
    restoreText,
    restoreSnapshot: (state: TerminalState) => restoreText(drawTerminalState(state)),
    /** Drops what the emulator has not seen yet. */
    clear(): void {
      waiting = [];
    },
    dispose(): void {
      isOver = true;
      waiting = [];
      if (frame !== null) config.cancelFrame(frame);
      frame = null;
    },
  };
}

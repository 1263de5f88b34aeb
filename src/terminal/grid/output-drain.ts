import { drawTerminalState } from "@/protocol/draw-terminal-state";
import type { TerminalState } from "@/protocol/terminal-records";
import { TerminalOutputQueue } from "../renderer/terminal-output-queue";

interface Config {
  /** Settles when the emulator has taken the text in. */
  write: (text: string) => Promise<void>;
  /** Reads what there is to paint now. */
  getViewportState: () => unknown;
  onPaint: () => void;
  onFellBehind: () => void;
  scheduleFrame: (run: () => void) => number;
  cancelFrame: (frame: number) => void;
}

const reset = "\x1bc";

/** Brings output to an emulator in its order, and paints at most once a frame, however much comes. */
export function createNativeTerminalOutputDrain(config: Config) {
  let isOver = false;
  let frame: number | null = null;

  function paintSoon(): void {
    if (isOver) return;
    frame ??= config.scheduleFrame(() => {
      frame = null;
      if (queue.isDrawingAnew) return;
      config.getViewportState();
      config.onPaint();
    });
  }
  const queue = new TerminalOutputQueue({
    write: (text, onTaken) =>
      void config.write(text).then(() => {
        paintSoon();
        onTaken();
      }),
    onFellBehind: config.onFellBehind,
  });
  const restoreText = (text: string) => queue.drawAnew(reset + text);

  return {
    enqueueText: (text: string) => queue.add(text),
    restoreText,
    restoreSnapshot: (state: TerminalState) => restoreText(drawTerminalState(state)),
    /** Drops what the emulator has not seen yet. */
    clear: () => queue.clear(),
    dispose(): void {
      isOver = true;
      queue.clear();
      if (frame !== null) config.cancelFrame(frame);
      frame = null;
    },
  };
}

interface SettleSchedulerOptions {
  /** How many quiet frames have to pass. */
  settleFrames: number;
  requestFrame: (callback: () => void) => number;
  cancelFrame: (frame: number) => void;
  isSettling: () => boolean;
  /** Frames in which something still loads do not count. */
  isLoading: () => boolean;
  /** Called first in each frame: the place to hold the rows where they are. */
  onFrame?: () => void;
  onSettle: () => void;
}

export interface HistoryStartSettleScheduler {
  /** Does nothing while it is already waiting. */
  schedule(): void;
  cancel(): void;
}

/** Waits until rows that have just come in have found their heights. */
export function createHistoryStartSettleScheduler({
  settleFrames,
  requestFrame,
  cancelFrame,
  isSettling,
  isLoading,
  onFrame,
  onSettle,
}: SettleSchedulerOptions): HistoryStartSettleScheduler {
  let frame: number | null = null;
  let remaining = 0;
  function step() {
    frame = null;
    onFrame?.();
    if (!isSettling()) return;
    const isBusy = isLoading();
    if (!isBusy && remaining === 0) return onSettle();
    if (!isBusy) remaining -= 1;
    frame = requestFrame(step);
  }
  return {
    schedule() {
      if (frame !== null) return;
      remaining = settleFrames;
      frame = requestFrame(step);
    },
    cancel() {
      if (frame !== null) cancelFrame(frame);
      frame = null;
    },
  };
}

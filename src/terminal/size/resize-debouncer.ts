/** How many cells a renderer has room for, and whether the terminal shall take this size. */
export interface TerminalResizeRequest {
  rows: number;
  cols: number;
  shouldClaim: boolean;
  /** Also when the size is the same as before. */
  forceClaim?: boolean;
}

/** Makes one request of a burst: with the last size, and with every claim that was made on the way. */
export function createTerminalResizeDebouncer({
  delayMs,
  emit,
}: {
  delayMs: number;
  emit: (request: TerminalResizeRequest) => void;
}) {
  let pending: TerminalResizeRequest | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    schedule({ rows, cols, shouldClaim, forceClaim }: TerminalResizeRequest): void {
      const isForced = pending?.forceClaim || forceClaim;
      pending = {
        rows,
        cols,
        shouldClaim: pending?.shouldClaim || shouldClaim,
        ...(isForced && { forceClaim: true }),
      };
      clearTimeout(timer);
      timer = setTimeout(() => {
        const request = pending;
        pending = null;
        if (request) emit(request);
      }, delayMs);
    },
    cancel(): void {
      clearTimeout(timer);
      pending = null;
    },
  };
}

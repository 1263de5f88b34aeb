interface FocusOptions {
  focus: () => void;
  isFocused: () => boolean;
  /** Waits for a frame before the first attempt. */
  deferInitialAttempt?: boolean;
  timeoutMs?: number;
  onSuccess?: () => void;
  onTimeout?: () => void;
}

/**
 * Tries until the focus is there: what lay above may take a few frames to go away. The returned function gives up, and
 * then neither callback is called.
 */
export function focusWithRetries({
  focus,
  isFocused,
  deferInitialAttempt = false,
  timeoutMs = 1500,
  onSuccess,
  onTimeout,
}: FocusOptions): () => void {
  const deadline = Date.now() + timeoutMs;
  let isCancelled = false;

  function attempt(): void {
    if (isCancelled) return;
    try {
      focus();
    } catch {
      // Whether it worked is asked next, and another attempt follows.
    }
    if (isFocused()) onSuccess?.();
    else if (Date.now() < deadline) requestAnimationFrame(() => requestAnimationFrame(attempt));
    else onTimeout?.();
  }

  if (deferInitialAttempt) requestAnimationFrame(attempt);
  else attempt();
  return () => {
    isCancelled = true;
  };
}

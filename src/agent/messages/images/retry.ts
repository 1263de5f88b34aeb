/**
 * Repeats a failing operation with a pause after each failure, until it succeeds, the delays run
 * out or the caller wants to stop. Three delays allow four calls, with 1700 ms of pauses between
 * them.
 */
export const ASSISTANT_IMAGE_RETRY_DELAYS_MS = [100, 400, 1200];

interface Retries<Result> {
  operation: () => Promise<Result>;
  delaysMs?: readonly number[];
  /** Asked before and after each pause. */
  shouldStop?: () => boolean;
  wait?: (delayMs: number) => Promise<void>;
}

const pause = async (delayMs: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, delayMs);
  });

/** Gives the first result, or the last error. */
export async function runAssistantImageOperationWithRetry<Result>(retries: Retries<Result>): Promise<Result> {
  const { operation, delaysMs = ASSISTANT_IMAGE_RETRY_DELAYS_MS, shouldStop = () => false, wait = pause } = retries;
  for (let attempt = 0; ; attempt += 1) {
    try {
      // The `await` is needed here: without it a rejection would leave the function without
      // passing the catch.
      return await operation();
    } catch (error) {
      // Beyond the last delay this is undefined, which ends the loop with the error at hand.
      const delay = delaysMs[attempt];
      if (delay === undefined || shouldStop()) throw error;
      await wait(delay);
      if (shouldStop()) throw error;
    }
  }
}

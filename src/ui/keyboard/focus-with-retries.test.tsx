/*
 * Runs the retries on a fake clock, which moves both the deadline and the animation frames. The
 * helper counts attempts and reports focus from a chosen attempt on, so each test can set when, or
 * whether, focusing succeeds.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { focusWithRetries } from "./focus-with-retries";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** An element that takes the focus at the given attempt, and throws before. */
function setUp(takesFocusAt: number, options = {}) {
  let attempts = 0;
  const onSuccess = vi.fn<() => void>();
  const onTimeout = vi.fn<() => void>();
  const cancel = focusWithRetries({
    focus() {
      attempts += 1;
      if (attempts < takesFocusAt) throw new Error("not yet");
    },
    isFocused: () => attempts >= takesFocusAt,
    onSuccess,
    onTimeout,
    ...options,
  });
  return { attempts: () => attempts, onSuccess, onTimeout, cancel };
}

test("tries again until the element takes the focus", () => {
  const { attempts, onSuccess, onTimeout } = setUp(3);
  // The first attempt runs within the call itself, before the clock has moved.
  expect(attempts()).toBe(1);
  vi.advanceTimersByTime(5000);
  expect([attempts(), onSuccess.mock.calls.length, onTimeout.mock.calls.length]).toEqual([3, 1, 0]);
});

test("gives up in time, and at once when told to", () => {
  const { onSuccess, onTimeout } = setUp(Infinity);
  // Deferring leaves time to cancel before the first frame, which is why this one ends with no
  // attempts at all.
  const cancelled = setUp(1, { deferInitialAttempt: true });
  cancelled.cancel();
  // Still short of the default limit of 1500 ms, so the timeout must not have been reported yet.
  vi.advanceTimersByTime(1400);
  expect(onTimeout).not.toHaveBeenCalled();
  vi.advanceTimersByTime(5000);
  expect([onSuccess.mock.calls.length, onTimeout.mock.calls.length]).toEqual([0, 1]);
  expect([cancelled.attempts(), cancelled.onSuccess.mock.calls.length]).toEqual([0, 0]);
});

/*
 * Runs DismissalTimer on a fake clock, which also moves Date.now, from which pause works out the
 * time left. Each test shows toasts, moves the clock and checks whether the callback came.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DismissalTimer } from "./dismissal-timer";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setup() {
  const onDismiss = vi.fn<(id: number) => void>();
  return { onDismiss, timer: new DismissalTimer(onDismiss) };
}

test("time stands still while the pointer rests on a toast", () => {
  const { timer, onDismiss } = setup();
  timer.show({ id: 1, durationMs: 2200 });
  vi.advanceTimersByTime(1000);
  timer.pause();
  vi.advanceTimersByTime(5000);
  timer.resume();
  // Of 2200 ms, 1000 were used before the pause, so 1200 are left: nothing may happen at 1199.
  vi.advanceTimersByTime(1199);
  expect(onDismiss).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(onDismiss).toHaveBeenCalledOnce();
});

test("a new toast has its own full time, the same one drawn again has not", () => {
  const { timer, onDismiss } = setup();
  timer.show({ id: 1, durationMs: 2200 });
  vi.advanceTimersByTime(2000);
  timer.show({ id: 2, durationMs: 2200 });
  vi.advanceTimersByTime(2000);
  // Same id and duration, so the deadline set at 2000 stays at 4200, which is 200 ms from now.
  timer.show({ id: 2, durationMs: 2200 });
  expect(onDismiss).not.toHaveBeenCalled();
  vi.advanceTimersByTime(200);
  expect(onDismiss).toHaveBeenCalledOnce();
});

test("a toast without a duration stays, also after the pointer has been there", () => {
  const { timer, onDismiss } = setup();
  timer.show({ id: 1, durationMs: null });
  // With no deadline running, pause returns early, and resume starts nothing for a null duration.
  timer.pause();
  timer.resume();
  vi.advanceTimersByTime(1e6);
  expect(onDismiss).not.toHaveBeenCalled();
});

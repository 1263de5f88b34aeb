/*
 * Checks on fake time that aiming alone causes no redraw, and that a value which arrives meanwhile
 * is held back until the hand has rested.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { noteAim, useSteadyWhileAiming } from "./aim";

test("what comes while somebody aims waits until their hand rests, and draws nothing before", () => {
  vi.useFakeTimers();
  let draws = 0;
  const { result, rerender } = renderHook(
    ({ rows }) => {
      draws += 1;
      return useSteadyWhileAiming(rows);
    },
    { initialProps: { rows: "one" } },
  );
  act(noteAim);
  act(() => void vi.advanceTimersByTime(2000));
  expect(draws).toBe(1);

  act(noteAim);
  rerender({ rows: "two" });
  act(() => void vi.advanceTimersByTime(1000));
  // Starts the wait of 1500 ms again, 1000 ms into it: after 1000 more "one" still stands, and
  // after another 1000 the rest is over and "two" shows.
  act(noteAim);
  act(() => void vi.advanceTimersByTime(1000));
  expect(result.current).toBe("one");
  act(() => void vi.advanceTimersByTime(1000));
  expect(result.current).toBe("two");
  vi.useRealTimers();
});

/*
 * Drives the hook through uneven chunks on a fake clock. New props give it a longer target,
 * passing time runs the steps, and the number of pending timers shows whether any work is left.
 */
import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TextPhase } from "./text-reveal";
import { useRevealedText } from "./use-revealed-text";

beforeEach(() => {
  // The clock is faked along with the timers, because the steps measure their elapsed time with
  // `performance.now()`.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
});
afterEach(() => {
  vi.useRealTimers();
});

const pass = (milliseconds: number) => act(() => void vi.advanceTimersByTime(milliseconds));

function reveal(text: string, phase: TextPhase = "streaming") {
  const renders: string[] = [];
  const view = renderHook(
    (props: { text: string; phase: TextPhase }) => {
      const shown = useRevealedText(props.text, props.phase);
      renders.push(shown);
      return shown;
    },
    { initialProps: { text, phase } },
  );
  return { ...view, renders };
}

test("what is there at first shows at once; what comes later is uncovered by and by, and then nothing runs on", () => {
  const { result, rerender, renders, unmount } = reveal("Hello");
  expect(result.current).toBe("Hello");
  expect(vi.getTimerCount()).toBe(0);

  const text = `Hello${"x".repeat(90)}`;
  rerender({ text, phase: "streaming" });
  expect(result.current).toBe("Hello");
  // Steps fall at 50 and 100 ms. The first counts one frame and uncovers 10 of 90, the second a
  // third of the remaining 80, rounded up to 27: 42 units with "Hello".
  pass(100);
  const { length } = result.current;
  expect(length).toBeGreaterThan(5);
  expect(length).toBeLessThan(60);
  pass(1000);
  expect(result.current).toBe(text);
  expect(vi.getTimerCount()).toBe(0);
  expect(renders.length).toBeLessThan(20);

  rerender({ text: `${text}more`, phase: "streaming" });
  expect(vi.getTimerCount()).toBe(1);
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

test("chunks that come faster than the steps hold none of them up", () => {
  const { result, rerender } = reveal("");
  // A chunk leaves a pending timer alone. If it started the wait of 50 ms again, chunks 10 ms
  // apart would put off each step.
  for (let text = "x"; text.length < 60; text += "x") {
    rerender({ text, phase: "streaming" });
    pass(10);
  }
  expect(result.current.length).toBeGreaterThan(35);
});

test("the end of the stream shows everything at once", () => {
  const { result, rerender } = reveal("");
  // The joiner at the end is held back while streaming, so only the change of phase can bring it
  // out.
  const text = `${"x".repeat(90)}👩\u200d`;
  rerender({ text, phase: "streaming" });
  pass(50);
  rerender({ text, phase: "complete" });
  expect(result.current).toBe(text);
  expect(vi.getTimerCount()).toBe(0);
});

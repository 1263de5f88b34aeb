import { act, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TextPhase } from "./text-reveal";
import { useRevealedText } from "./use-revealed-text";

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["requestAnimationFrame", "cancelAnimationFrame", "performance"] });
});
afterEach(() => {
  vi.useRealTimers();
});

const frames = (count: number) => {
  for (let n = 0; n < count; n += 1)
    act(() => {
      vi.advanceTimersToNextFrame();
    });
};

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
  frames(2);
  const { length } = result.current;
  expect(length).toBeGreaterThan(5);
  expect(length).toBeLessThan(50);
  frames(40);
  expect(result.current).toBe(text);
  expect(vi.getTimerCount()).toBe(0);
  expect(renders.length).toBeLessThan(35);

  rerender({ text: `${text}more`, phase: "streaming" });
  expect(vi.getTimerCount()).toBe(1);
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

test("the end of the stream shows everything at once", () => {
  const { result, rerender } = reveal("");
  const text = `${"x".repeat(90)}👩\u200d`;
  rerender({ text, phase: "streaming" });
  frames(1);
  rerender({ text, phase: "complete" });
  expect(result.current).toBe(text);
  expect(vi.getTimerCount()).toBe(0);
});

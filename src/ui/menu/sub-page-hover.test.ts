/*
 * Drives SubPageHover on a fake clock, so its delays of 90 ms to open and 260 ms to close can be
 * checked to the millisecond, and gives isHeadingInto a table of pointer moves. Each hover test
 * gets its own instance and spies from setup, then plays a pointer's calls and looks at which spy
 * was reached.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { isHeadingInto } from "./heading-into";
import { SubPageHover } from "./sub-page-hover";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setup() {
  const openSub = vi.fn<(page: { id: string; depth: number }) => void>();
  const closeSub = vi.fn<(depth: number) => void>();
  return { openSub, closeSub, hover: new SubPageHover({ openSub, closeSub }) };
}

test("a pointer that only passes opens nothing", () => {
  const { hover, openSub } = setup();
  hover.open({ id: "show", depth: 0 });
  vi.advanceTimersByTime(89);
  hover.close(0);
  vi.advanceTimersByTime(1000);
  expect(openSub).not.toHaveBeenCalled();
});

test("a pointer on its way into the open page does not close it", () => {
  const { hover, closeSub } = setup();
  hover.close(0);
  vi.advanceTimersByTime(259);
  hover.cancelClose();
  vi.advanceTimersByTime(1000);
  expect(closeSub).not.toHaveBeenCalled();
});

test("resting on a neighbour opens its page in place of the closing one", () => {
  const { hover, openSub, closeSub } = setup();
  hover.close(0);
  // Planning the opening clears the timer of the closing, so only openSub runs, after 90 ms.
  hover.open({ id: "grouping", depth: 0 });
  vi.advanceTimersByTime(1000);
  expect(openSub).toHaveBeenCalledExactlyOnceWith({ id: "grouping", depth: 0 });
  expect(closeSub).not.toHaveBeenCalled();
});

test("on a slow way into the open page a pointer passes its neighbours, and rests on one to open that", () => {
  const { hover, openSub } = setup();
  hover.open({ id: "grouping", depth: 0 });
  // The steps of 80 ms stay below the first delay of 90; after that each defer starts a full 260
  // anew. So 800 ms pass and nothing opens.
  for (let step = 0; step < 10; step += 1) {
    vi.advanceTimersByTime(80);
    hover.defer();
  }
  expect(openSub).not.toHaveBeenCalled();
  vi.advanceTimersByTime(260);
  expect(openSub).toHaveBeenCalledOnce();
});

test.each([
  [{ x: 90, y: 50 }, { x: 95, y: 60 }, true],
  [{ x: 90, y: 50 }, { x: 91, y: 60 }, false],
  [{ x: 95, y: 50 }, { x: 90, y: 60 }, false],
  [{ x: 90, y: 50 }, { x: 90, y: 60 }, false],
  [{ x: 250, y: 50 }, { x: 245, y: 55 }, true],
])("from %j to %j leads into a box at its side: %j", (from, to, isHeading) => {
  // The box spans x 100 to 200 and y 40 to 120. Carried on in a straight line, the first row's
  // pointer reaches x 100 at y 70, inside; the second's gets there at y 150, below it.
  expect(isHeadingInto(from, to, { x: 100, y: 40, width: 100, height: 80 })).toBe(isHeading);
});

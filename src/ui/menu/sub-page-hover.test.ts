import { afterEach, beforeEach, expect, test, vi } from "vitest";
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
  hover.open({ id: "grouping", depth: 0 });
  vi.advanceTimersByTime(1000);
  expect(openSub).toHaveBeenCalledExactlyOnceWith({ id: "grouping", depth: 0 });
  expect(closeSub).not.toHaveBeenCalled();
});

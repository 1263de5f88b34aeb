/*
 * Checks on a fake clock that ages stay current, share one timer for each tier, and leave no timer
 * behind after unmounting.
 */
import { act, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { describeCompactTimeAgo } from "@/base/compact-time-ago";
import { activeRelativeTimeTickerCount } from "./relative-time-ticks";
import { useCompactTimeAgo } from "./use-compact-time-ago";

const start = new Date("2026-03-05T12:00:30").getTime();
beforeEach(() => void vi.useFakeTimers({ now: start }));
afterEach(() => void vi.useRealTimers());

function Age({ date }: { date: Date | null }) {
  // An empty label would escape `getAllByText(/./)`, which needs at least one character.
  return <p>{useCompactTimeAgo(date) || "none"}</p>;
}
const ages = () => screen.getAllByText(/./).map((label) => label.textContent);
const wait = (minutes: number) => act(async () => vi.advanceTimersByTimeAsync(minutes * 60_000));

test("ages stay true with one timer a tier, and end at the day itself", async () => {
  const hourOld = new Date(start - 59 * 60_000);
  const { unmount } = render([new Date(start), hourOld, null].map((date, index) => <Age key={index} date={date} />));
  expect(ages()).toEqual(["now", "59m", "none"]);
  // "now" and "59m" are both looked at by the minute, and no date needs no timer.
  expect(activeRelativeTimeTickerCount()).toBe(1);
  await wait(2);
  expect(ages()).toEqual(["1m", "1h", "none"]);
  // At 12:02:00 the second age is 60 and a half minutes, so it has moved to the hour tier while
  // the first stays in the minute tier.
  expect(activeRelativeTimeTickerCount()).toBe(2);
  // The machine sleeps: no timer runs, and the first look shows the truth.
  vi.setSystemTime(start + 26 * 60 * 60_000);
  act(() => void document.dispatchEvent(new Event("visibilitychange")));
  expect(ages()).toEqual(["1d", "1d", "none"]);
  unmount();
  expect([activeRelativeTimeTickerCount(), vi.getTimerCount()]).toEqual([0, 0]);
  // After eight days the label is a date, which does not age and so needs no tier.
  expect(describeCompactTimeAgo(new Date(start), start + 8 * 86_400_000)).toEqual({
    label: "Mar 5",
    resolution: "static",
  });
});

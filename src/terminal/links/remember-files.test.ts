/*
 * Checks how long answers are remembered, with a faked clock and a lookup that fails the first
 * time and then finds the file.
 */
import { expect, test, vi } from "vitest";
import { rememberFiles } from "./remember-files";

test("a file that is written later becomes a link, and one that is there is asked for once", async () => {
  vi.useFakeTimers();
  const target = { path: "/w/a.ts" };
  const resolve = vi
    .fn<Parameters<typeof rememberFiles>[0]>(async () => target)
    .mockRejectedValueOnce(new Error("away"));
  const find = rememberFiles(resolve);
  // The failure counts as not found, and the second call falls within the five seconds in which it
  // is not asked again.
  expect([await find("a.ts"), await find("a.ts")]).toEqual([null, null]);
  expect(resolve).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(60_000);
  expect([await find("a.ts"), await find("a.ts")]).toEqual([target, target]);
  // However much time passes, a file that was found is not asked for again.
  vi.advanceTimersByTime(60_000);
  await find("a.ts");
  expect(resolve).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

/*
 * Checks, on fake timers, that a load which brings nothing is followed by a pause, however often
 * the reader scrolls.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { OlderHistory } from "./older-history";

beforeEach(() => {
  vi.useFakeTimers();
  // `OlderHistory` takes these globals when it is constructed, so they must be stubbed before. The
  // stubs never call back.
  for (const name of ["requestAnimationFrame", "cancelAnimationFrame"]) vi.stubGlobal(name, vi.fn<() => void>());
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("a host that has refused an older page is not asked again at each notch of the wheel", async () => {
  // `progressKey` stays the same throughout, which is how a request that brought nothing is
  // recognised.
  const page = { distanceFromHistoryStart: 0, hasOlderHistory: true, isReady: true, progressKey: "1" };
  let isLoadingOlderHistory = false;
  const load = vi.fn<() => Promise<boolean>>(async () => {
    isLoadingOlderHistory = true;
    history.evaluate();
    await Promise.resolve();
    isLoadingOlderHistory = false;
    history.evaluate();
    return true;
  });
  const history: OlderHistory = new OlderHistory({
    measure: () => ({ ...page, isLoadingOlderHistory }),
    load,
    onBusyChange() {},
  });
  const turnWheel = async () => {
    // Eight notches of 50 ms make 400 ms, well within the pause of 5000.
    for (let notch = 0; notch < 8; notch += 1) {
      history.rearm();
      await vi.advanceTimersByTimeAsync(50);
    }
  };
  await turnWheel();
  expect(load).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(5000);
  await turnWheel();
  expect(load).toHaveBeenCalledTimes(2);
});

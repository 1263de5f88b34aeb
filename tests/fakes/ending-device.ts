import { afterEach, beforeEach, vi } from "vitest";
import type { createMemoryStore } from "./memory-store.ts";

export type Device = ReturnType<typeof createMemoryStore>;

// For all tests of a file that imports this: what the app listens to as it starts, and its timers.
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal("addEventListener", () => {});
  vi.stubGlobal("document", { addEventListener() {} });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** The device as one run of the app has it, which ends before it writes more than it may. */
export function openDevice(device: Device) {
  const run = { writesLeft: Infinity, isOver: false };
  const reach =
    <Args extends unknown[], Result>(use: (...args: Args) => Promise<Result>, writes: 0 | 1) =>
    (...args: Args): Promise<Result> => {
      run.isOver ||= run.writesLeft < writes;
      if (run.isOver) return new Promise(() => {});
      run.writesLeft -= writes;
      return use(...args);
    };
  const { entries: _, ...uses } = device;
  const writes = new Set(["setItem", "removeItem"]);
  const keyValueStore = Object.fromEntries(
    Object.entries(uses).map(([name, use]) => [name, reach(use as () => Promise<unknown>, writes.has(name) ? 1 : 0)]),
  );
  return { run, keyValueStore };
}

import { afterEach, beforeEach, vi } from "vitest";
import { createMemoryStore } from "./memory-store.ts";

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

type Run = ReturnType<typeof openDevice>["run"];

/** What the tabs of one browser share. A phone has one tab, and no locks. */
export class EndingBrowser {
  readonly isPhone: boolean;
  readonly device: Device = createMemoryStore();
  readonly #locks = new Map<string, Run[]>();
  readonly #listeners: { run: Run; key: string; listener: () => void }[] = [];

  constructor(isPhone = false) {
    this.isPhone = isPhone;
  }

  open() {
    const { run, keyValueStore } = openDevice(this.device);
    const store = keyValueStore as unknown as Device;
    const subscribeStoredByOtherTabs = (key: string, listener: () => void) => {
      this.#listeners.push({ run, key, listener });
    };
    const setItem = async (key: string, value: string) => {
      await store.setItem(key, value);
      for (const each of this.#listeners) if (each.run !== run && each.key === key && !each.run.isOver) each.listener();
    };
    const inOneTab = async <Result>(name: string, task: () => Promise<Result>): Promise<Result> => {
      if (this.isPhone) return task();
      const waiting = this.#locks.get(name) ?? [];
      const own = Object.create(run) as Run;
      this.#locks.set(name, waiting);
      waiting.push(own);
      // An ended run holds nothing any more, and waits for ever.
      while (run.isOver || waiting.find(({ isOver }) => !isOver) !== own)
        await new Promise<void>((resolve) => run.isOver || void setTimeout(resolve, 5));
      return task().finally(() => waiting.splice(waiting.indexOf(own), 1));
    };
    return { run, keyValueStore: { ...store, setItem }, inOneTab, subscribeStoredByOtherTabs };
  }
}

/*
 * Runs keepStore on a storage in memory, where two stores on the same storage play two tabs. The
 * cases seed a record, change a store before or after it has been read, and then compare storage
 * and state. `flush` waits for the first read and for the writes queued by then, so it has to come
 * before a look at what was written.
 */
import { expect, test, vi } from "vitest";
import { z } from "zod";
import { createStore, type StoreApi } from "zustand/vanilla";
import { createMemoryStore } from "../../tests/fakes/memory-store.ts";
import { keepStore, type KeptStore } from "./keep-store.ts";

const schema = z.object({ width: z.number().optional().catch(undefined), open: z.array(z.string()).catch([]) });

function open(storage: ReturnType<typeof createMemoryStore>) {
  const store = createStore(() => ({ width: 1, open: [] as string[], passing: 0 }));
  const kept = keepStore(store, {
    storage,
    key: "panels",
    version: 2,
    select: ({ width, open: panels }) => ({ width, open: panels }),
    parse: (stored) => {
      const { width, ...rest } = schema.parse(stored);
      // An undefined `width` must be left out, not passed on: keepStore restores each field that
      // is present, and would put undefined in place of the default 1.
      return { ...rest, ...(width !== undefined && { width }) };
    },
  });
  return { store, kept };
}
interface TreeTab {
  store: StoreApi<{ openIn: Record<string, number> }>;
  kept: KeptStore;
}
function openTree(storage: ReturnType<typeof createMemoryStore>): TreeTab {
  const store = createStore(() => ({ openIn: {} as Record<string, number> }));
  const kept = keepStore(store, {
    storage,
    key: "trees",
    version: 2,
    select: (state) => state,
    parse: (stored) => stored as { openIn: Record<string, number> },
  });
  return { store, kept };
}
/**
 * The keys stand in the order in which keepStore writes them, because records are compared as
 * text.
 */
const recordOf = (state: object) => JSON.stringify({ state, version: 2 });

test("a choice of the first moment joins what was kept", async () => {
  const storage = createMemoryStore({ panels: recordOf({ width: 7, open: ["a"] }) });
  const setItem = vi.spyOn(storage, "setItem");
  const { store, kept } = open(storage);
  // This comes before the read has ended. 9 differs from the initial 1 and so wins over the stored
  // 7, while the untouched `open` takes the stored list.
  store.setState({ width: 9 });
  await Promise.resolve();
  expect(setItem).not.toHaveBeenCalled();
  await kept.flush();
  expect(store.getState()).toEqual({ width: 9, open: ["a"], passing: 0 });
  expect(storage.entries.get("panels")).toBe(recordOf({ width: 9, open: ["a"] }));

  setItem.mockClear();
  store.setState({ passing: 1 });
  // `passing` is not selected and schedules nothing. The first width schedules a write, the others
  // find it scheduled, and it takes the latest value once it has read the record.
  for (const width of [1, 2, 3]) store.setState({ width });
  await kept.flush();
  expect(setItem.mock.calls).toEqual([["panels", recordOf({ width: 3, open: ["a"] })]]);
});

test("two tabs keep their changes side by side, entry by entry", async () => {
  const storage = createMemoryStore({ trees: recordOf({ openIn: { a: 1, b: 1, c: 1 } }) });
  const [one, other] = [openTree(storage), openTree(storage)];
  one.store.setState({ openIn: { b: 2 } }); // Before anything has been read.
  await one.kept.flush();
  expect(storage.entries.get("trees")).toBe(recordOf({ openIn: { a: 1, b: 2, c: 1 } }));

  await other.kept.flush();
  // Leaving out `c`, which this store knew, counts as removing it. In the first change `a` and `c`
  // were missing too, but had not been read yet, so they stayed.
  one.store.setState({ openIn: { a: 1, b: 2 } });
  await one.kept.flush();
  // This store still holds `c`, but only `d` has changed since it read. Unchanged entries are not
  // written back, so the removal in the other tab stands.
  other.store.setState(({ openIn }) => ({ openIn: { ...openIn, d: 4 } }));
  await other.kept.flush();
  expect(JSON.parse(storage.entries.get("trees")!)).toMatchObject({ state: { openIn: { a: 1, b: 2, d: 4 } } });
  expect(JSON.parse(storage.entries.get("trees")!).state.openIn).not.toHaveProperty("c");
});

test("what is damaged costs itself only, and what cannot be read is left alone", async () => {
  const damaged = createMemoryStore({ panels: recordOf({ width: "wide", open: ["a"] }) });
  const { store, kept } = open(damaged);
  await kept.ready;
  expect(store.getState()).toMatchObject({ width: 1, open: ["a"] });

  const log = vi.spyOn(console, "warn").mockReturnValue();
  const locked = createMemoryStore({ panels: recordOf({ width: 7, open: [] }) });
  vi.spyOn(locked, "getItem").mockRejectedValue(new Error("locked"));
  const second = open(locked);
  await second.kept.ready;
  // After a failed read the store is never subscribed to, so this change schedules no write and
  // the record keeps its 7. `ready` resolves all the same.
  second.store.setState({ width: 2 });
  await second.kept.flush();
  expect([second.kept.isReady(), locked.entries.get("panels")]).toEqual([true, recordOf({ width: 7, open: [] })]);
  expect(log).toHaveBeenCalledOnce();
});

test("of what two tabs write in the same moment nothing is lost, in neither of them", async () => {
  const storage = createMemoryStore({ trees: recordOf({ openIn: { a: 1, b: 1 } }) });
  const tabs = [1, 2].map(() => openTree(storage));
  await Promise.all(tabs.map(({ kept }) => kept.ready));
  tabs[0]!.store.setState({ openIn: { a: 2, b: 1, c: 1 } });
  tabs[1]!.store.setState({ openIn: { a: 1, d: 1 } });
  // Both may read the same record before either writes, and the later write then covers the
  // earlier one.
  await Promise.all(tabs.map(({ kept }) => kept.flush()));
  // Each hears of the other's writing, as often as there is one.
  for (let times = 0; times < 3; times += 1) {
    // `takeOver` puts back the tab's own changes that were written over and schedules a write for
    // them, which `flush` awaits. It does so only within 250 ms of the tab's noted write.
    for (const { kept } of tabs) {
      await kept.takeOver();
      await kept.flush();
    }
  }
  // `b` is gone because the second tab left it out, though the first still held it unchanged.
  const all = { a: 2, c: 1, d: 1 };
  expect([JSON.parse(storage.entries.get("trees")!).state, ...tabs.map(({ store }) => store.getState())]).toEqual(
    Array.from({ length: 3 }, () => ({ openIn: all })),
  );
});

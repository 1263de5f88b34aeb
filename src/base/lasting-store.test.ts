/*
 * Plays 200 browser lives in a row against one model of the truth. Each life starts a new store
 * from a disk snapshot that may lag behind, while the second copy outlives them all, so the
 * recovery has to fill the gap between the two.
 */
import { expect, test } from "vitest";
import { createDice } from "../../tests/fakes/dice.ts";
import { createMemoryStore } from "../../tests/fakes/memory-store.ts";
import { createLastingStore, PROGRESS_KEY, type SecondCopy, type Write } from "./lasting-store.ts";

function createCopy(writes: Map<string, Write>): SecondCopy {
  return {
    keep: async (key, write) => void writes.set(key, write),
    // The leading 0 answers for an empty map, where Math.max alone would give -Infinity.
    readLatest: async () => Math.max(0, ...[...writes.values()].map(({ at }) => at)),
    readAll: async () => [...writes],
    async forget(keys) {
      for (const key of keys) writes.delete(key);
    },
  };
}

test("however late the store comes to the disk, a killed browser has every write and every removal", async () => {
  const { roll, pick } = createDice(7);
  const writes = new Map<string, Write>();
  /** What people have written so far. */
  const truth = new Map<string, string>();
  let disk: Record<string, string> = {};
  for (let start = 0; start < 200; start += 1) {
    const store = createMemoryStore(disk);
    const lasting = createLastingStore(store, createCopy(writes));
    // Some write before they have read anything.
    if (roll(2)) await lasting.getAllKeys();
    for (let step = roll(8); step > 0; step -= 1) {
      const key = pick(["a", "b", "c", "d"]);
      const text = `${start}.${step}`;
      if (roll(3)) truth.set(key, text);
      else truth.delete(key);
      await (truth.has(key) ? lasting.setItem(key, text) : lasting.removeItem(key));
      // Taken only now and then: what is written after the last snapshot is missing at the next
      // start, and only `writes` still has it.
      if (!roll(4)) disk = Object.fromEntries(store.entries);
    }
    const keys = (await lasting.getAllKeys()).filter((key) => key !== PROGRESS_KEY);
    expect(new Map(await lasting.multiGet(keys))).toEqual(truth);
  }
});

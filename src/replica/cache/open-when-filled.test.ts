/*
 * Checks that over a slow line the database stays unopened until the first write, and that the
 * mark left in storage makes the next visit open it at once.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { openWhenFilled } from "./open-when-filled";
import type { ReplicaRow, ReplicaRowStore } from "./row-store";

const row: ReplicaRow = { serverId: "s", kind: "agent", id: "a", payload: "{}" };
const noChanges = { upserts: [row], deletes: [], deletedHosts: [], baselines: [] };

test("over a slow line a first visit reads nothing without the database; the next one has what was written", async () => {
  const open = vi.fn<() => Promise<void>>(async () => {});
  const database = { open, read: async () => [row], apply: async () => {} } as unknown as ReplicaRowStore;
  const storage = createMemoryStore();
  const first = openWhenFilled(database, storage, true);
  await first.open();
  // The fake database would answer with the row, so an empty list shows that it was not asked.
  expect(await first.read("s", ["agent"])).toEqual([]);
  expect(open).not.toHaveBeenCalled();
  await first.apply(noChanges);
  expect(await first.read("s", ["agent"])).toEqual([row]);

  const next = openWhenFilled(database, storage, true);
  await next.open();
  // Once for the first visit's write, once for this open.
  expect(open).toHaveBeenCalledTimes(2);
  expect(await next.read("s", ["agent"])).toEqual([row]);
});

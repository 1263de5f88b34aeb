import { expect, test } from "vitest";
import { Directory } from "./directory.ts";

test("a client that was away for more removals than are remembered gets everything anew", () => {
  const directory = new Directory<number>();
  directory.set("kept", 1);
  const { generation } = directory;
  for (let index = 0; index <= 1000; index++) {
    directory.set("gone", index);
    directory.set(`gone ${index}`, index);
    directory.delete(`gone ${index}`);
  }
  expect(directory.sync({ generation, afterSeq: 1 })).toMatchObject({
    entries: [1, 1000],
    sync: { mode: "snapshot", reason: "cursor_expired", removals: [] },
  });
  expect(directory.sync({ generation, afterSeq: 10 }).sync.mode).toBe("changes");
});

test("what a client may no longer see counts as removed", () => {
  const directory = new Directory<{ archived: boolean }>();
  directory.set("one", { archived: false });
  directory.set("two", { archived: false });
  const { generation } = directory;
  directory.set("one", { archived: true });
  const { entries, sync } = directory.sync({ generation, afterSeq: 2 }, ({ archived }) => !archived);
  expect([entries, sync.removals]).toEqual([[], [{ id: "one", seq: 3 }]]);
});

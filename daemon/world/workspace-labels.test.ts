import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { WorkspaceLabels } from "./workspace-labels.ts";

let home: string;
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
});
afterEach(() => rm(home, { recursive: true }));

test("labels outlive the daemon, and follow a change of name", async () => {
  const labels = await WorkspaceLabels.open(home);
  await Promise.all([
    labels.assign("w1", { name: " Needs  review ", color: "sky" }, true),
    labels.assign("w2", { name: "needs review", color: "red" }, true),
    labels.assign("w2", { name: "old", color: "red" }, true),
  ]);
  // As one change: whoever has the label chosen would drop it if it were gone for a moment.
  const told = vi.fn<(change: object) => void>();
  labels.catalog.subscribe(told);
  await labels.update("NEEDS REVIEW", { name: "Review" });
  expect(told.mock.calls).toMatchObject([[{ id: "Review", previousId: "Needs review" }]]);
  await labels.delete("old");
  await expect(labels.update("review", { name: " " })).rejects.toThrow("A label needs a name.");
  await expect(labels.delete("old")).rejects.toThrow('There is no label "old".');

  const later = await WorkspaceLabels.open(home);
  expect(later.catalog.entries).toEqual([{ name: "Review", color: "sky" }]);
  expect([later.of("w1"), later.of("w2")]).toEqual([["Review"], ["Review"]]);
});

test("a client that knows the list up to some point gets only what came after", async () => {
  const { catalog } = await WorkspaceLabels.open(home);
  for (const name of ["one", "two", "three"]) catalog.set(name, { name, color: "sky" });
  const { generation } = catalog;
  const { headSeq } = catalog.sync().sync;
  catalog.delete("one");
  catalog.set("two", { name: "two", color: "red" });
  expect(catalog.sync({ generation, afterSeq: headSeq })).toEqual({
    entries: [{ name: "two", color: "red" }],
    sync: { generation, headSeq: 5, mode: "changes", removals: [{ id: "one", seq: 4 }] },
  });
  for (const cursor of [undefined, { generation: "before", afterSeq: 1 }, { generation, afterSeq: 99 }]) {
    expect(catalog.sync(cursor)).toMatchObject({
      entries: [{ name: "two" }, { name: "three" }],
      sync: { mode: "snapshot" },
    });
  }
});

test("a damaged file is kept, not written over", async () => {
  await writeFile(join(home, "workspace-labels.json"), '{"labels":');
  const log = vi.spyOn(console, "error").mockReturnValueOnce();
  const labels = await WorkspaceLabels.open(home);
  const [, place = ""] = /lies in (\S+)/.exec(String(log.mock.lastCall?.[0])) ?? [];
  log.mockRestore();
  await labels.assign("w", { name: "new", color: "red" }, true);
  expect(await readFile(place, "utf8")).toBe('{"labels":');
});

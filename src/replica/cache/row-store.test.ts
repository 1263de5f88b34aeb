/*
 * Runs the row store against real SQLite databases and reads the outcome back through `read` and
 * `readSizes`. Each test names a database of its own, so rows don't leak from one into another,
 * while opening the same name again finds what was written before. `openStore` hands out stores
 * that are ready for use; the last test builds its store by hand, as it needs a database that
 * fails first.
 */
import { openDatabaseAsync } from "expo-sqlite";
import { expect, test } from "vitest";
import { shareConnection } from "@/device/database";
import { createSqliteReplicaRowStore, type ReplicaRow, type ReplicaRowKind } from "./row-store";

/**
 * Takes any text as kind, so that a test can hand over one that the type forbids.
 */
const row = (serverId: string, kind: string, id: string, payload = "{}"): ReplicaRow => ({
  serverId,
  kind: kind as ReplicaRowKind,
  id,
  payload,
});

const nothing = { deletedHosts: [], baselines: [], deletes: [], upserts: [] };

async function openStore(name: string, schemaVersion = 1) {
  const store = createSqliteReplicaRowStore(shareConnection(await openDatabaseAsync(name)), schemaVersion);
  await store.open();
  return store;
}

test("rows outlive the store, and go with a change of the schema", async () => {
  await (
    await openStore("schema")
  ).apply({ ...nothing, upserts: [row("b", "agent", "1", "é!"), row("a", "agent", "1")] });
  // Sizes come in the order of writing, so "b" precedes "a". "é" takes two bytes in UTF-8 and "!"
  // one, which makes 3.
  expect(await (await openStore("schema")).readSizes()).toEqual([
    { serverId: "b", kind: "agent", id: "1", bytes: 3 },
    { serverId: "a", kind: "agent", id: "1", bytes: 2 },
  ]);
  // The stored version is "1", not "2", so opening drops the table and creates it empty.
  expect(await (await openStore("schema", 2)).readSizes()).toEqual([]);
});

test("reads the asked kinds and ids of one host, and nothing for an empty list", async () => {
  const store = await openStore("read");
  const [agent1, agent2, project] = [row("a", "agent", "1"), row("a", "agent", "2"), row("a", "project", "1")];
  // Written and asked for out of order: the sorted result must come from the query.
  await store.apply({ ...nothing, upserts: [project, agent2, agent1, row("b", "agent", "1")] });
  expect(await store.read("a", ["project", "agent"])).toEqual([agent1, agent2, project]);
  // An id without a row, here "3", is left out and is no error.
  expect(await store.read("a", ["agent"], ["2", "3"])).toEqual([agent2]);
  expect(await store.read("a", ["agent"], [])).toEqual([]);
});

test("a batch deletes before it writes, and a bad row undoes it", async () => {
  const store = await openStore("apply");
  // Quotes, a question mark and escapes would show if a value were put into the SQL text, or
  // unescaped once too often on its way through JSON.
  const quoted = row("a", "agent", "it's", `{"text":"\\u0000 \\" ' ?"}`);
  await store.apply({ ...nothing, upserts: [row("a", "agent", "1"), row("a", "agent", "it's")] });
  // `quoted` is both deleted and written. It survives only because deletions run first.
  await store.apply({ ...nothing, deletes: [row("a", "agent", "1"), quoted], upserts: [quoted] });
  expect(await store.read("a", ["agent"])).toEqual([quoted]);
  await expect(store.apply({ ...nothing, deletes: [quoted], upserts: [row("a", "unheard-of", "1")] })).rejects.toThrow(
    "CHECK constraint",
  );
  // The delete ran before the insert that failed, so the row is here only if both were rolled
  // back.
  expect(await store.read("a", ["agent"])).toEqual([quoted]);
});

test("a baseline leaves a host's timelines, a deleted host nothing", async () => {
  const store = await openStore("baseline");
  const [old, fresh] = [row("a", "agent", "old"), row("a", "agent", "new")];
  const timelines = [row("a", "timeline", "1"), row("b", "timeline", "1")];
  await store.apply({ ...nothing, upserts: [old, ...timelines] });
  await store.apply({ ...nothing, deletedHosts: ["b"], baselines: ["a"], upserts: [fresh] });
  const left = await store.readSizes();
  // The timeline row was written before "new" and so comes first. Host "b" has lost its timeline
  // too.
  expect(left.map(({ serverId, id }) => [serverId, id])).toEqual([
    ["a", "1"],
    ["a", "new"],
  ]);
});

test("a renamed host's rows win over those of the host it becomes", async () => {
  const store = await openStore("rename");
  await store.apply({
    ...nothing,
    upserts: [row("old", "agent", "1", "old"), row("new", "agent", "1", "new"), row("new", "agent", "2", "new")],
  });
  // Must do nothing: copying the rows onto themselves and then deleting the host would lose them
  // all.
  await store.renameHost("old", "old");
  await store.renameHost("old", "new");
  expect(await store.read("new", ["agent"])).toEqual([
    row("new", "agent", "1", "old"),
    row("new", "agent", "2", "new"),
  ]);
  expect(await store.read("old", ["agent"])).toEqual([]);
});

test("refuses work until it is open, and opens after a failure", async () => {
  const database = shareConnection(await openDatabaseAsync("retry"));
  let broken = true;
  // Fails every statement while `broken` is set, then passes them on to the real database.
  const store = createSqliteReplicaRowStore((...statements) => {
    return broken ? Promise.reject(new Error("no space")) : database(...statements);
  }, 1);
  await expect(store.open()).rejects.toThrow("no space");
  await expect(store.read("a", ["agent"])).rejects.toThrow("Replica row store has not been opened");
  broken = false;
  // The second call joins the attempt under way. A new attempt is possible because the failed one
  // was forgotten.
  await Promise.all([store.open(), store.open()]);
  expect(await store.read("a", ["agent"])).toEqual([]);
});

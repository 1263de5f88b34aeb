/*
 * Runs the provider snapshot cache on a storage in memory and looks at both what it returns and
 * which keys are left. A directory's pointer names a hash, and the body under that hash holds the
 * content, so the tests build both kinds of key by hand. They cover sharing, clearing out, the
 * size limit and a failing storage.
 */
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import { compactProviderSnapshot } from "@/protocol/provider-snapshot";
import { createProviderSnapshotCache, ProviderSnapshotCacheMissError } from "./provider-snapshot-cache";

const compact = (id = "m") => {
  const model = { provider: "pi", id, label: id, thinkingOptions: [{ id: "low", label: "Low" }] };
  return compactProviderSnapshot([{ provider: "pi", status: "ready", enabled: true, models: [model] }]);
};
/**
 * The day goes in behind a fixed 0, so it must be a single digit.
 */
const at = (day: number) => `2026-01-0${day}T00:00:00.000Z`;
const pointer = (cwd: string | null, serverId = "s") =>
  `@ruvak/provider-snapshot/v2:${JSON.stringify([serverId, "cwd", cwd])}`;
const body = (hash: string) => `@ruvak/provider-snapshot/v2:${JSON.stringify(["s", "hash", hash])}`;
/**
 * The hash also serves as the model's id unless other content is given, so different hashes come
 * with different content.
 */
const snapshot = (hash: string, day = 1, content = compact(hash)) => ({
  serverId: "s",
  hash,
  generatedAt: at(day),
  compactSnapshot: content,
});

test("directories with the same offer share one body, also after a restart; each keeps its times", async () => {
  const storage = createMemoryStore();
  const cache = createProviderSnapshotCache(storage);
  const write = vi.spyOn(storage, "setItem");
  for (let index = 0; index < 20; index += 1)
    await cache.write({ ...snapshot("h"), cwd: `/${index}`, fetchedAt: { pi: at(1), constructor: at(2) } });
  await cache.write({ ...snapshot("h"), cwd: null, fetchedAt: {} });
  // 20 directories and the home make 21 pointers, and the body they share is written once: 22.
  expect(write).toHaveBeenCalledTimes(22);

  const restarted = createProviderSnapshotCache(storage);
  const [one, other, home] = await Promise.all(["/1", "/2", null].map((cwd) => restarted.read("s", cwd)));
  expect(one).toMatchObject({ hash: "h", entries: [{ provider: "pi", fetchedAt: at(1), models: [{ id: "h" }] }] });
  // Stamping the times makes new entries but carries the models over by reference, so the
  // directories still share one array.
  expect(other!.entries[0]!.models).toBe(one!.entries[0]!.models);
  // The home was written with no times, and the property must then be absent, not undefined.
  expect(home!.entries[0]).not.toHaveProperty("fetchedAt");
  expect(await restarted.read("constructor", "/1")).toBeNull();
});

test("what is damaged, outdated or points at nothing goes at the first use", async () => {
  const good = { version: 2, hash: "h", generatedAt: at(1) };
  // Among these are keys of other layouts, a pointer whose body is absent, pointers with a field
  // too many, a body whose key and record disagree on the hash, and text that is not JSON.
  const junk = {
    "@ruvak/provider-snapshot/v1:x": "{}",
    "@ruvak/provider-snapshot-index/v2": "[]",
    [pointer("/lonely")]: JSON.stringify({ ...good, hash: "gone" }),
    [pointer("/extra")]: JSON.stringify({ ...good, more: 1 }),
    [pointer("/with content")]: JSON.stringify({ ...good, compactSnapshot: compact() }),
    [body("other")]: JSON.stringify({ ...good, compactSnapshot: compact() }),
    [body("text")]: "{",
    "@ruvak/provider-snapshot/v2:no key": JSON.stringify(good),
  };
  const kept = {
    [body("h")]: JSON.stringify({ ...good, compactSnapshot: compact() }),
    [pointer("/w")]: JSON.stringify(good),
    "something else": "1",
  };
  const storage = createMemoryStore({ ...junk, ...kept });
  expect(await createProviderSnapshotCache(storage).read("s", "/w")).not.toBeNull();
  // The single read above has cleared out the rest. A key that is not the cache's own stays, since
  // the storage is shared.
  expect(Object.fromEntries(storage.entries)).toEqual(kept);
});

test("a body that cannot be unfolded goes, and then the pointers to it", async () => {
  const storage = createMemoryStore();
  const cache = createProviderSnapshotCache(storage);
  // With its thinkingSets emptied the content cannot be unfolded. Writing does not unfold it, so
  // it is stored all the same and only the first read finds out.
  await cache.write({ ...snapshot("h", 1, { ...compact(), thinkingSets: [] }), cwd: null });
  expect([await cache.read("s", null), await cache.read("s", null)]).toEqual([null, null]);
  expect(storage.entries.size).toBe(0);
});

test("the oldest make room, and no body goes before the pointers to it", async () => {
  const storage = createMemoryStore();
  // Counts keys and values in bytes, not characters: the "ü" in the first snapshot takes two bytes
  // in UTF-8.
  const bytes = () => [...storage.entries].reduce((sum, pair) => sum + Buffer.byteLength(pair.join("")), 0);
  await createProviderSnapshotCache(storage).write({ ...snapshot("ü"), cwd: "/1" });
  // Room for two pairs of body and pointer with a little to spare, but not for a third.
  const maxBytes = 2 * bytes() + 20;
  const cache = createProviderSnapshotCache(storage, { maxBytes });
  await cache.write({ ...snapshot("b", 2), cwd: "/2" });
  // The first body is young again.
  await cache.write({ ...snapshot("ü", 3), cwd: "/1" });
  // This third pair needs room, and "b" with its pointer "/2" is now the oldest, as "ü" was
  // written again after it.
  await cache.write({ ...snapshot("c", 4), cwd: "/3" });
  expect([...storage.entries.keys()].toSorted()).toEqual(
    [body("ü"), body("c"), pointer("/1"), pointer("/3")].toSorted(),
  );
  expect(bytes()).toBeLessThanOrEqual(maxBytes);

  // The id alone is as long as the whole limit, so this body can never be stored. The entries are
  // then unfolded from the content that came with the snapshot.
  const large = compact("x".repeat(maxBytes));
  const whole = await cache.materialize("s", {
    requestId: "r",
    entries: [],
    snapshotHash: "large",
    compactSnapshot: large,
    generatedAt: at(5),
  });
  expect(whole.entries[0]!.models).toHaveLength(1);
  expect(storage.entries.has(body("large"))).toBe(false);
});

test("a storage that fails costs nothing but the copies, and is used again afterwards", async () => {
  const log = vi.spyOn(console, "warn").mockReturnValue();
  const storage = createMemoryStore();
  const cache = createProviderSnapshotCache(storage);
  const failing = vi.spyOn(storage, "setItem").mockRejectedValue(new Error("full"));
  const sent = { requestId: "r", entries: [], snapshotHash: "h", generatedAt: at(1) };
  expect((await cache.materialize("s", { ...sent, compactSnapshot: compact() })).entries).toHaveLength(1);
  await cache.write({ ...snapshot("h"), cwd: null });
  // Nothing was kept and no content is sent along. The queue logs and swallows the first miss
  // error, so materialize throws another after it, which reaches the caller.
  await expect(cache.materialize("s", sent)).rejects.toThrow(ProviderSnapshotCacheMissError);
  failing.mockRestore();

  const leaving = new AbortController();
  const late = cache.write({ ...snapshot("late"), cwd: "/late", signal: leaving.signal });
  // The write is still waiting for its turn here, and the signal is looked at only when that
  // comes.
  leaving.abort();
  await late;
  await cache.write({ ...snapshot("h"), cwd: null });
  // The order counts too: the body is stored before the pointer that names it.
  expect([...storage.entries.keys()]).toEqual([body("h"), pointer(null)]);
  log.mockRestore();
});

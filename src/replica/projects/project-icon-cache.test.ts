/*
 * Runs the icon cache against a storage in memory and fake timers: delayed saving and restoring,
 * the limits on count and size, and the options it builds for the query client. Two layers
 * remember icons in the last test, the query client and the cache itself, so it clears the first
 * to see what the second still gives.
 */
import { QueryClient } from "@tanstack/query-core";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { ProjectIconCache } from "./project-icon-cache";

const key = "@ruvak:project-icon-cache";
const icon = { data: "aWNvbg==", mimeType: "image/png" };
const target = (projectId: string, serverId = "a") => ({ serverId, projectId, revision: "1" });
const lookup = { serverId: "a", projectId: "p", iconWorkingDir: "/p" };

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test("icons are stored once for a burst, and come back for the hosts that are left", async () => {
  const storage = createMemoryStore();
  const setItem = vi.spyOn(storage, "setItem");
  const cache = new ProjectIconCache(storage);
  cache.setHosts(["a", "b"]);
  cache.write(target("p"), icon);
  cache.write(target("none"), null);
  cache.write(target("p", "b"), icon);
  cache.reconcileServerId("b", "c");
  // The first write starts the timer and later changes do not restart it, so after 250 ms a single
  // save holds all three icons and the new server id.
  await vi.advanceTimersByTimeAsync(250);
  expect(setItem).toHaveBeenCalledTimes(1);

  const stored = JSON.parse(storage.entries.get(key)!);
  // The broken entry goes first, to show that it does not keep those behind it from being
  // restored.
  stored.entries.unshift({ ...target("broken"), icon: { data: "" } });
  const next = new ProjectIconCache(createMemoryStore({ [key]: JSON.stringify(stored) }));
  // The hosts must be set before restore, which takes only entries of active hosts. That is why
  // the icon of "c" is not found below.
  next.setHosts(["a"]);
  await next.restore();
  const found = [target("p"), target("none"), target("broken"), target("p", "c")].map((each) => next.read(each));
  expect(found).toEqual([icon, null, undefined, undefined]);
});

test("the icons written longest ago go first, and a very large one is not kept", () => {
  const cache = new ProjectIconCache(createMemoryStore());
  for (let n = 0; n < 512; n += 1) cache.write(target(`${n}`), icon);
  // Writing "0" again moves it to the young end, so the 513th entry pushes out "1" instead.
  cache.write(target("0"), icon);
  cache.write(target("512"), icon);
  expect([cache.read(target("0")), cache.read(target("1"))]).toEqual([icon, undefined]);

  const sized = (length: number) => ({ ...icon, data: "x".repeat(length) });
  // 100,000 characters are over the limit of 65,536 for one icon. The older icon of that key goes
  // as well, or it would pass for the current one.
  cache.write(target("0"), sized(100_000));
  expect(cache.read(target("0"))).toBeUndefined();
  for (let n = 0; n < 30; n += 1) cache.write(target(`large-${n}`), sized(60_000));
  const kept = Array.from({ length: 30 }, (_, n) => cache.read(target(`large-${n}`))).filter(Boolean);
  // 17 icons of 60,000 make 1,020,000, which fits in 1,048,576; an 18th would make 1,080,000. The
  // small icons from before are older and have gone first.
  expect(kept).toHaveLength(17);
});

test("a query asks the host in the way it understands, once for each revision of the icon", async () => {
  const cache = new ProjectIconCache(createMemoryStore());
  const asked: string[] = [];
  const client = {
    getProjectIcon: async (projectId: string) => {
      asked.push(projectId);
      return { requestId: "r", projectId, icon, error: null };
    },
    requestProjectIcon: async (cwd: string) => ({ requestId: "r", cwd, icon: null, error: `no folder ${cwd}` }),
  };
  const queries = new QueryClient();
  const fetch = (revisions: object, byProject: boolean | null) => {
    const query = cache.query({ ...lookup, ...revisions }, byProject, () => client, true);
    // With an endless staleTime, initialData from the icon cache counts as fresh and the host is
    // not asked.
    return queries.fetchQuery({ ...query, staleTime: Infinity, retry: false });
  };
  // Only an icon's own revision tells for sure that it is still the same.
  for (const revisions of [{ iconRevision: "7" }, { customIconRevision: "8" }]) {
    expect(await fetch(revisions, true)).toEqual(icon);
    queries.clear();
    expect(await fetch(revisions, true)).toEqual(icon);
  }
  // Revision "7" is asked for once and then comes from the icon cache. "8" is only a custom
  // revision, which is not cached, so it is asked for twice: 1 + 2 = 3.
  expect(asked).toHaveLength(3);
  await expect(fetch({}, false)).rejects.toThrow("no folder /p");
  expect(cache.query({ ...lookup, iconWorkingDir: " " }, false, () => client, true).enabled).toBe(false);
  await expect(cache.query(lookup, true, () => null, true).queryFn()).rejects.toThrow("away");
  expect(cache.query(lookup, null, () => client, true)).toMatchObject({
    queryKey: ["projectIcon", "a", "pending", "p"],
    enabled: false,
  });
});

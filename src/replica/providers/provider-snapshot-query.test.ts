/*
 * Runs the snapshot queries against a made-up host, a real query client and a real snapshot cache.
 * The host uses its label as the hash of its offer, so changing the label stands for a new offer.
 * The tests then compare what was returned with what the host was asked, to show that content
 * already on the device is not requested again.
 */
import { QueryClient } from "@tanstack/query-core";
import { expect, test, vi } from "vitest";
import { createMemoryStore } from "../../../tests/fakes/memory-store.ts";
import type { ProvidersSnapshotPayload } from "@/protocol/provider-messages";
import { compactProviderSnapshot } from "@/protocol/provider-snapshot";
import { findHostProviderIcon } from "./host-provider-icons";
import { createProviderSnapshotCache } from "./provider-snapshot-cache";
import {
  fetchProvidersSnapshot,
  refreshAndApplyProvidersSnapshot,
  selectorOpenRefetchDecision,
} from "./provider-snapshot-query";
import { providersSnapshotQueryKey } from "../server-data/query-keys";

type Query = { cwd?: string; ifNoneMatch?: string };

/** Offers one provider in all directories, and knows what clients hold. */
function createHost() {
  // An object, so that a test can change the label later and the host's next answer follows it.
  const host = { label: "Pi" };
  const getProvidersSnapshot = vi.fn<(query?: Query) => Promise<ProvidersSnapshotPayload>>(async (query = {}) => {
    const { cwd, ifNoneMatch } = query;
    const entries = [{ provider: "pi", status: "ready" as const, enabled: true, label: host.label, iconSvg: "<svg/>" }];
    const answer = { requestId: "r", cwd, entries: [], snapshotHash: host.label, generatedAt: "2026-01-01T00:00:00Z" };
    // As from a real host, this answer carries a hash and times but no content, so the entries
    // have to come from the cache.
    if (ifNoneMatch === host.label) return { ...answer, fetchedAt: { pi: "now" }, notModified: true };
    return { ...answer, fetchedAt: { pi: "now" }, compactSnapshot: compactProviderSnapshot(entries) };
  });
  const refreshProvidersSnapshot = vi.fn<(query?: object) => Promise<{ acknowledged: boolean; requestId: string }>>(
    async () => ({ acknowledged: true, requestId: "r" }),
  );
  const queryClient = new QueryClient();
  const cache = createProviderSnapshotCache(createMemoryStore());
  const options = { client: { getProvidersSnapshot, refreshProvidersSnapshot }, queryClient, cache, serverId: "s" };
  // A push with a hash alone, neither content nor notModified, so the content must be found in the
  // cache or asked for.
  const push = (snapshotHash: string, cwd: string) => {
    const snapshot = { requestId: "push", cwd, entries: [], snapshotHash, generatedAt: "2026-01-01T00:00:00Z" };
    return fetchProvidersSnapshot({ ...options, cwd, snapshot });
  };
  // splice empties the list of calls, so what comes back is only what was asked since the last
  // look.
  return { host, options, push, asked: () => getProvidersSnapshot.mock.calls.splice(0).map(([query]) => query) };
}

test("what the device holds is not sent again, and draws nothing anew", async () => {
  const { host, options, asked } = createHost();
  // Structural sharing is off because the query client would otherwise put equal old parts in the
  // place of new ones, and the toBe below would pass without any help from the code under test.
  const show = (cwd: string | null) =>
    options.queryClient.fetchQuery({
      queryKey: providersSnapshotQueryKey("s", cwd),
      structuralSharing: false,
      queryFn: () => fetchProvidersSnapshot({ ...options, cwd }),
    });
  const first = await show(null);
  expect(first.entries).toMatchObject([{ provider: "pi", label: "Pi", fetchedAt: "now" }]);
  expect(findHostProviderIcon("s", "pi")).toBe("<svg/>");
  expect((await show(null)).entries).toBe(first.entries);
  host.label = "Pi 2";
  expect((await show(null)).entries[0]!.label).toBe("Pi 2");
  // The third request still names "Pi", the hash held at that time. The host has moved on to "Pi
  // 2" and so answers in full.
  expect(asked()).toEqual([{}, { ifNoneMatch: "Pi" }, { ifNoneMatch: "Pi" }]);
});

test("a push that only names its content asks for it once, and for none that is here", async () => {
  const { host, push, asked } = createHost();
  const pushes = await Promise.all([push("Pi", "/a"), push("Pi", "/b")]);
  expect(pushes.map(({ cwd, entries }) => [cwd, entries.length])).toEqual([
    ["/a", 1],
    ["/b", 1],
  ]);
  expect(asked()).toHaveLength(1);
  // No directory "/c" has been seen before, but the content is found by its hash, so nothing is
  // asked.
  await push("Pi", "/c");
  expect(asked()).toEqual([]);

  // By the time that the host is asked, it offers something newer.
  host.label = "Pi 3";
  const newer = await Promise.all([push("Pi 2", "/a"), push("Pi 2", "/b")]);
  expect(newer.map(({ cwd, entries }) => [cwd, entries[0]!.label])).toEqual([
    ["/a", "Pi 3"],
    ["/b", "Pi 3"],
  ]);
  // Both pushes named "Pi 2", but the answers carry "Pi 3". An answer for one directory is thus
  // not the content that the other was waiting for, and both ask for themselves.
  expect(asked()).toEqual([{ cwd: "/a" }, { cwd: "/b" }]);
});

test("a host that knows a copy which is gone is an error that says so", async () => {
  // The cache logs the miss before it is thrown to the caller, so the warning is silenced here.
  const log = vi.spyOn(console, "warn").mockReturnValue();
  const { options } = createHost();
  // The cache is new and has never held this hash, so notModified leaves nothing to show.
  const snapshot = { requestId: "r", entries: [], snapshotHash: "gone", notModified: true, generatedAt: "now" };
  await expect(fetchProvidersSnapshot({ ...options, cwd: null, snapshot })).rejects.toThrow(
    "Daemon returned not-modified without a cached provider snapshot",
  );
  log.mockRestore();
});

test("looking again at the home makes all directories old, at a directory only that one", async () => {
  const { options } = createHost();
  const { queryClient } = options;
  const other = providersSnapshotQueryKey("s", "/other");
  const isOld = async (cwd: string | null) => {
    // Setting data also clears the invalidated mark, so the second run does not see what the first
    // one left.
    queryClient.setQueryData(other, {});
    await refreshAndApplyProvidersSnapshot({ ...options, cwd, providers: [] });
    return queryClient.getQueryState(other)!.isInvalidated;
  };
  expect([await isOld("/a"), await isOld(null)]).toEqual([false, true]);
  // The home is asked for by leaving the directory out; a null would not match here.
  expect(options.client.refreshProvidersSnapshot.mock.calls).toEqual([
    [{ cwd: "/a", providers: [] }],
    [{ providers: [] }],
  ]);
});

test.each([
  [null, "refetch-stale"],
  ["ready", "refetch-stale"],
  ["loading", "refetch-always"],
  ["gone", "refetch-always"],
])("a list that opens on %s asks with %s", (selectedProvider, decision) => {
  // The status doubles as the provider's name, so choosing "loading" chooses the provider that is
  // still loading. "gone" matches no entry and, like a loading one, calls for a fetch whatever the
  // age of the list.
  const entries = (["ready", "loading"] as const).map((status) => ({ provider: status, status, enabled: true }));
  expect(selectorOpenRefetchDecision({ entries, selectedProvider })).toBe(decision);
});

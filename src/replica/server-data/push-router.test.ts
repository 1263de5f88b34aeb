/*
 * Runs the push router against a real query cache and a client whose line plays the host. Tests
 * add, change and stop observers or let the line push messages, then look at the requests that
 * were sent and at the data in the cache. The router acts on observer changes in a microtask, so
 * such a change has to be followed by settled before anything is checked; pushed messages take
 * effect at once.
 */
import { QueryClient, QueryObserver, type QueryMeta } from "@tanstack/query-core";
import { expect, test, vi } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import type { FetchProvidersSnapshot } from "./apply-providers-snapshot";
import { mountServerDataPushRouter } from "./push-router";
import { agentCommandsQueryRoot, daemonConfigQueryKey, providersSnapshotQueryKey } from "./query-keys";
import { checkoutDiffPushRoute, workspaceTerminalsPushRoute } from "./server-data-route";
import type { CheckoutDiff } from "./share-diff";

/**
 * setImmediate runs after the pending microtasks, so reconciling and the answers to its requests
 * are done by then.
 */
const settled = () => new Promise(setImmediate);
const file = (path: string, additions = 1) => ({
  path,
  additions,
  deletions: 0,
  isNew: false,
  isDeleted: false,
  hunks: [],
});

/** The host names each subscription by the type of its request. */
async function createRouter(snapshots: Record<string, object> = {}, queryClient = new QueryClient()) {
  const { client, line } = createConnectedClient({ providerSnapshots: "wire" });
  line.onRequest = ({ type, requestId }) => {
    const payload = { requestId, subscriptionId: type, ...snapshots[type] };
    // Terminals get their first state as an ordinary change message. The other requests get a
    // response named after them: "subscribe_checkout_diff_request" is answered by
    // "subscribe_checkout_diff_response".
    if (type === "subscribe_terminals_request") line.say({ type: "terminals_changed", payload });
    else line.say({ type: type.replace(/request$/, "response"), payload });
  };
  // Hands a pushed snapshot straight back, so the cache shows which push arrived; without one it
  // returns an empty answer.
  const fetchProvidersSnapshot = vi.fn<FetchProvidersSnapshot>(
    async ({ snapshot }) => snapshot ?? { requestId: "asked", entries: [], generatedAt: "now" },
  );
  const unmount = mountServerDataPushRouter({ client, queryClient, serverId: "host", fetchProvidersSnapshot });
  const observe = (queryKey: string[], meta: QueryMeta) => {
    // Disabled and without a queryFn, the observer never fetches, so whatever data it sees was
    // written by the router.
    const observer = new QueryObserver(queryClient, { queryKey, meta, enabled: false });
    const stop = observer.subscribe(() => {});
    return { stop, change: (next: QueryMeta) => observer.setOptions({ queryKey, meta: next, enabled: false }) };
  };
  await settled();
  return { queryClient, line, observe, unmount, fetchProvidersSnapshot };
}

/**
 * The enabled flag is not part of the route key, so both variants for one host mean the same
 * subscription.
 */
const diffRoute = (enabled = true, serverId = "host") =>
  checkoutDiffPushRoute({ enabled, serverId, subscriptionId: "d", cwd: "/w", compare: { mode: "uncommitted" } });

test("one subscription serves a diff for as long as anybody looks at it", async () => {
  const diff = { cwd: "/w", error: null, files: [file("b"), file("a"), file("z/c")] };
  const { queryClient, line, observe, unmount } = await createRouter({ subscribe_checkout_diff_request: diff });
  const requests = () =>
    line
      .sent()
      .map(({ type }) => type)
      .filter((type) => /diff|release/.test(type));

  const hidden = observe(["diff"], diffRoute());
  const shown = observe(["diff"], diffRoute());
  observe(["other"], diffRoute(true, "other host"));
  hidden.change(diffRoute(false));
  await settled();
  // All observers were added and one was changed before the router reconciled. One request is
  // left: the visible observer still wants the diff, and the route of the other host is filtered
  // out.
  expect(requests()).toEqual(["subscribe_checkout_diff_request"]);
  const read = () => queryClient.getQueryData<CheckoutDiff>(["diff"])!;
  const first = read();
  // The directory "z" comes before the files of the root, although its name sorts last.
  expect(first.files.map(({ path }) => path)).toEqual(["z/c", "a", "b"]);
  expect(queryClient.getQueryData(["other"])).toBeUndefined();

  const push = (files: object[]) => {
    const payload = { ...diff, files, subscriptionId: "subscribe_checkout_diff_request" };
    line.say({ type: "checkout_diff_update", payload });
  };
  push(diff.files);
  // Equal content has to give back the very same object, or everything that shows the diff would
  // be drawn again.
  expect(read()).toBe(first);
  push([file("b", 2), file("a"), file("z/c")]);
  // In display order the files are "z/c", "a" and "b". Only "b" has a new count, so only the last
  // one is a new object.
  expect(read().files.map((next, index) => next === first.files[index])).toEqual([true, true, false]);

  // Another panel takes over.
  shown.stop();
  // Stopping and observing happen before the next reconcile, which sees the same key wanted as
  // before and neither releases nor asks again.
  const next = observe(["diff"], diffRoute());
  await settled();
  expect(requests().length).toBe(1);
  next.stop();
  await settled();
  expect(requests()).toEqual(["subscribe_checkout_diff_request", "subscription.release.request"]);
  // Ending the subscription does not remove the data.
  expect(read().files.length).toBe(3);
  hidden.change(diffRoute());
  await settled();
  unmount();
  await settled();
  // After the first two requests come the renewed subscription and two releases at unmount, one
  // for the diff and one for the events that the router observes throughout.
  expect(requests().slice(2).toSorted()).toEqual([
    "subscribe_checkout_diff_request",
    "subscription.release.request",
    "subscription.release.request",
  ]);
});

test("whoever waits for a diff that the host refuses learns why", async () => {
  const { queryClient, line, observe } = await createRouter();
  line.answer("rpc_error", { error: "no disk", requestType: "subscribe_checkout_diff_request" });
  const log = vi.spyOn(console, "warn").mockReturnValue();
  observe(["diff"], diffRoute());
  await settled();
  // Nothing was cached yet, so the refusal itself becomes the data.
  expect(queryClient.getQueryData(["diff"])).toMatchObject({ files: [], error: { message: "no disk" } });
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test("a workspace gets its own terminals", async () => {
  const terminals = [
    { id: "1", name: "sh", workspaceId: "w" },
    { id: "2", name: "sh" },
  ];
  // Both routes are answered with the same two terminals, so what differs in the cache comes from
  // the filter in observeRoute.
  const { queryClient, observe } = await createRouter({ subscribe_terminals_request: { cwd: "/w", terminals } });
  const route = { enabled: true, serverId: "host", cwd: "/w" };
  observe(["w"], workspaceTerminalsPushRoute({ ...route, workspaceId: "w" }));
  observe(["none"], workspaceTerminalsPushRoute({ ...route, workspaceId: "" }));
  await settled();
  expect(queryClient.getQueryData(["w"])).toMatchObject({ cwd: "/w", terminals: [terminals[0]] });
  expect(queryClient.getQueryData(["none"])).toMatchObject({ cwd: "/w", terminals: [terminals[1]] });
});

test("a pushed providers snapshot is taken as it is; another one makes the agents' commands old", async () => {
  const { queryClient, line, fetchProvidersSnapshot } = await createRouter();
  const commands = [...agentCommandsQueryRoot("host"), "session", "a"];
  const push = async (snapshotHash: string) => {
    // Writing data clears the invalidated mark, so each push starts from an unmarked query.
    queryClient.setQueryData(commands, []);
    const subscriptionId = "session.events.set_subscription.request";
    // The trailing slash is deliberate input: the snapshot has to end up under the key for "/w".
    const payload = { subscriptionId, cwd: "/w/", snapshotHash, entries: [], generatedAt: "now" };
    line.say({ type: "providers_snapshot_update", payload });
    await settled();
    return queryClient.getQueryState(commands)!.isInvalidated;
  };
  // The first hash and the changed one mark the commands as outdated; the repeated "1" does not.
  expect([await push("1"), await push("1"), await push("2")]).toEqual([true, false, true]);
  const key = providersSnapshotQueryKey("host", "/w");
  expect(queryClient.getQueryData(key)).toMatchObject({ snapshotHash: "2" });
  expect(fetchProvidersSnapshot.mock.calls.map(([{ cwd, snapshot }]) => [cwd, snapshot?.snapshotHash])).toEqual([
    ["/w", "1"],
    ["/w", "1"],
    ["/w", "2"],
  ]);
  // A refetch goes through the same function but brings no pushed snapshot along.
  await queryClient.refetchQueries({ queryKey: key });
  expect(fetchProvidersSnapshot.mock.lastCall![0].snapshot).toBeUndefined();
});

test("providers that the host was looking at before it was asked to tell of them are asked for again", async () => {
  const queryClient = new QueryClient();
  const queryKey = providersSnapshotQueryKey("host", "/w");
  // Each fetch takes the next status, so "ready" can only come from a second fetch.
  const statuses = ["loading", "ready"];
  const queryFn = () => settled().then(() => ({ entries: [{ provider: "a", status: statuses.shift() }] }));
  // Data that never grows stale is not fetched again by itself. The second fetch has to come from
  // the router, which is mounted while the first may still be running.
  new QueryObserver(queryClient, { queryKey, queryFn, staleTime: Infinity }).subscribe(() => {});
  await createRouter({}, queryClient);
  await expect
    .poll(() => queryClient.getQueryData(queryKey))
    .toEqual({ entries: [{ provider: "a", status: "ready" }] });
});

test("a changed configuration is in its place at once", async () => {
  const { queryClient, line } = await createRouter();
  const subscriptionId = "session.events.set_subscription.request";
  const push = (config: unknown) =>
    line.say({ type: "status", payload: { status: "daemon_config_changed", subscriptionId, config } });
  push({ mcp: { injectIntoAgents: true }, appendSystemPrompt: "Be brief." });
  // A configuration that does not fit the schema is ignored, and the one before it stays.
  push(null);
  expect(queryClient.getQueryData(daemonConfigQueryKey("host"))).toMatchObject({ appendSystemPrompt: "Be brief." });
});

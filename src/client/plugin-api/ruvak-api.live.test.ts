/*
 * Tries the plugin API as a whole against a local daemon, and the wait for providers against a
 * fake line whose snapshots the test picks. `createApi` makes an API over a connection to that
 * daemon, optionally tied to a signal. The tests go through an agent's life in its workspace, the
 * end of an API with all it has opened, and hosts that lack features. The last one needs no daemon
 * and checks how agent options are translated.
 */
import { expect, test, vi } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { parseProviderModel, toDaemonAgentCreateOptions } from "./agent-options.ts";
import { createRuvakApi } from "./ruvak-api.ts";
import { createRuvakClient } from "./ruvak-client.ts";

const local = prepareLocalDaemon();
/**
 * Split at the slash into the provider `scripted` and its model `steady`.
 */
const config = { provider: "scripted/steady" };

async function createApi(signal?: AbortSignal) {
  const client = await local.connect();
  return { client, api: createRuvakApi(client, { signal }) };
}

test("an agent is made in its workspace, does as it is told, and is followed on the way", async () => {
  const { api } = await createApi();
  // The listener that throws below is meant to fill the log, so the output is kept quiet here and
  // checked at the end.
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  const failure = new Error("A fault in the plugin");
  // Added before the other listener, which must still get its changes although this one fails.
  api.workspaces.subscribe(() => {
    throw failure;
  });
  const changes: string[] = [];
  const workspace = await api.workspaces.open(local.home);
  workspace.subscribe(({ kind }) => changes.push(kind));
  await api.workspaces.list({ subscribe: {} });
  // Opens the feed for listeners to agents; without it `agent.subscribe` below would hear nothing.
  await api.agents.list({ subscribe: {} });
  const agent = await api.workspaces.ref(workspace.id).agents.create({ config, title: "Helper" });
  // The config names no folder, so `cwd` can only have come from the workspace.
  expect([agent.workspaceId, agent.cwd, agent.lastError]).toEqual([workspace.id, local.home, null]);

  const events: string[] = [];
  const statuses = new Set<unknown>();
  // Reads the handle's getter and not the update, which shows that the record is renewed before
  // the listener runs.
  agent.subscribe(() => statuses.add(agent.status));
  const timeline = agent.timeline.subscribe(({ event }) => events.push(event.type));
  // Without this wait the turn could start before the timeline is followed, and `turn_started`
  // might be missed.
  await timeline.ready;
  expect(await agent.run("Hello")).toMatchObject({ status: "idle", final: { id: agent.id }, error: null });
  expect(events).toContain("turn_started");
  expect(statuses).toContain("running");
  const { archivedAt } = await agent.archive();
  expect(agent.archivedAt).toBe(archivedAt);

  const terminal = await workspace.terminals.create({ name: "Mine" });
  expect(terminal.current()).toMatchObject({ name: "Mine", cwd: local.home });
  // Two characters for `ls`, one for the Enter key and eleven for `constructor` make 14. The last
  // is plain text, although a careless lookup in a table of key names would find it on an object's
  // prototype.
  expect(terminal.sendKeys(["ls", "Enter", "constructor"])).toBe(14);
  expect((await workspace.terminals.list()).entries).toEqual([terminal.current()]);
  await terminal.kill();
  // The handle forgets its record at once, while the host may take a moment, hence the repeated
  // `refresh`.
  expect(terminal.current()).toBeNull();
  await vi.waitFor(async () => expect(await terminal.refresh()).toBeNull());

  await workspace.setTitle("Named by a plugin");
  // The change arrives as an update of its own and may come later than the answer to `setTitle`.
  await vi.waitFor(() => expect(changes).toContain("upsert"));
  expect(workspace.current()).toMatchObject({ title: "Named by a plugin" });
  expect(logged).toHaveBeenCalledWith(expect.any(String), failure);
  logged.mockRestore();
});

test("the first agent of a new workspace works where that is", async () => {
  const { api } = await createApi();
  const source = { kind: "directory" as const, path: local.home };
  // The agent is given no folder; it has to get that of the workspace's source.
  const { id } = await api.workspaces.create({ source, agent: { config, prompt: "Hello" } });
  const { entries } = await api.agents.list();
  expect(entries.map(({ agent }) => agent)).toMatchObject([{ workspaceId: id, cwd: local.home }]);
});

test("all that an API has opened ends with it", async () => {
  const lifetime = new AbortController();
  const { client, api } = await createApi(lifetime.signal);
  const heard = vi.fn<() => void>();
  api.agents.subscribe(heard);
  await api.agents.list({ subscribe: {} });
  const waiting = api.providers.waitForReady();
  // `waitForReady` has run up to its first `await` by now, so it already listens for the end of
  // the API.
  lifetime.abort();
  await expect(waiting).rejects.toThrow("Ruvak API is disposed");
  const disposed = api.dispose();
  // The abort has begun the cleanup, and each call of `dispose` gives that same promise instead of
  // releasing twice.
  expect(api.dispose()).toBe(disposed);
  await disposed;
  // Made through the client itself, which outlives the API. This is a change that `heard` would
  // get if the subscription were still open.
  await client.createAgent({ provider: "scripted", cwd: local.home });
  expect(heard).not.toHaveBeenCalled();
  expect(() => api.agents.subscribe(heard)).toThrow("Ruvak API is disposed");
  await expect(api.workspaces.list({ subscribe: {} })).rejects.toThrow("Ruvak API is disposed");
  // A plain list needs no live API, only the connection.
  expect((await api.agents.list()).entries).not.toEqual([]);
});

test("an older host is asked for nothing that it lacks", async () => {
  // Set before connecting, because `listUsage` goes by the server info that the client last
  // received.
  local.daemon.host.faults.withoutFeatures = ["workspaceTerminals", "providerUsageList"];
  const { api } = await createApi();
  await expect(api.terminals.create({})).rejects.toThrow("Update the host to use workspace terminals");
  await expect(api.providers.listUsage()).rejects.toThrow("Update the host to list provider usage.");
  await expect(api.agents.list({ subscribe: { subscriptionId: "mine" } })).rejects.toThrow("assigned by the host");
});

type Statuses = ("loading" | "ready")[];

/** An API over the app's own kind of connection. `answers` are the provider snapshots that the host gives, in turn. */
function createProviders(answers: Statuses[]) {
  const { client, line } = createConnectedClient({ providerSnapshots: "wire" });
  // `entries` stays empty and the providers sit in the compact form, so the API has to unfold
  // them. `["ready", "loading"]` becomes p0 and p1 with the hash `ready,loading`.
  const describe = (statuses: Statuses) => ({
    cwd: "/w",
    entries: [],
    snapshotHash: statuses.join(),
    compactSnapshot: {
      entries: statuses.map((status, index) => ({ provider: `p${index}`, status, enabled: true })),
      thinkingSets: [],
    },
    generatedAt: "now",
  });
  // With neither entries nor a compact form this is a mere name, which makes `follow` fetch the
  // snapshot and so use up the next of the `answers`.
  const push = () =>
    line.say({
      type: "providers_snapshot_update",
      payload: { ...describe([]), compactSnapshot: undefined, snapshotHash: "new", subscriptionId: "events" },
    });
  // Opening and releasing are answered as well, since `waitForReady` waits for both. The ID is the
  // one that `push` uses.
  line.onRequest = ({ type, requestId }) => {
    if (type === "session.events.set_subscription.request")
      line.say({ type: "session.events.set_subscription.response", payload: { requestId, subscriptionId: "events" } });
    if (type === "subscription.release.request")
      line.say({ type: "subscription.release.response", payload: { requestId, subscriptionId: "events" } });
    if (type !== "get_providers_snapshot_request") return;
    // Once `answers` is used up the host reports no providers, which counts as finished; a test
    // must therefore list an answer for each fetch that it expects.
    line.say({ type: "get_providers_snapshot_response", payload: { requestId, ...describe(answers.shift() ?? []) } });
  };
  return { providers: createRuvakApi(client).providers, push, line };
}

test("waiting for the providers ends when none is loading, whichever way that becomes known", async () => {
  const ready = createProviders([["ready", "ready"]]);
  expect(await ready.providers.waitForReady()).toMatchObject({ entries: [{ provider: "p0" }, { provider: "p1" }] });
  // The release has been sent by the time the result is there, because the cleanup is awaited
  // first.
  expect(ready.line.sent("subscription.release.request")).toHaveLength(1);

  const later = createProviders([["loading"], ["ready"]]);
  const waiting = later.providers.waitForReady();
  // A push before this request could let the update's own fetch take the `loading` answer, and the
  // order of the two would no longer be certain.
  await vi.waitFor(() => expect(later.line.sent("get_providers_snapshot_request")).toHaveLength(1));
  later.push(); // It names the snapshot alone, so that has to be fetched.
  expect(await waiting).toMatchObject({ cwd: "/w", entries: [{ status: "ready" }] });

  // p0 is ready, so only p1 may be named in the error. No update follows, and the 20 ms run out.
  const never = createProviders([["ready", "loading"]]);
  await expect(never.providers.waitForReady({ timeoutMs: 20 })).rejects.toThrow("Timed out waiting for providers: p1");
});

test("a script has the same with a connection of its own", async () => {
  const ruvak = createRuvakClient({ url: `ws://127.0.0.1:${local.daemon.port}/ws` });
  await ruvak.connect();
  expect(ruvak.getConnectionState()).toMatchObject({ status: "connected" });
  expect((await ruvak.projects.list()).projects).not.toEqual([]);
  await ruvak.close();
  expect(ruvak.getConnectionState().status).not.toBe("connected");
});

test("a new agent's options are those of the daemon", () => {
  // Only the first slash divides, so `a/b/c` gives the provider `a` and the model `b/c`. The
  // folder `/x` has to give way to the binding's `/w`.
  const options = { config: { provider: "a/b/c", options: { fast: true }, modeId: "plan" }, prompt: "Go", cwd: "/x" };
  const binding = { workspaceId: "w", cwd: "/w" };
  expect(toDaemonAgentCreateOptions({ ...options, parent: { id: "p" }, labels: { by: "me" } }, binding)).toEqual({
    config: { provider: "a", model: "b/c", modeId: "plan", cwd: "/w", providerOptions: { fast: true } },
    workspaceId: "w",
    callerAgentId: "p",
    initialPrompt: "Go",
    labels: { by: "me" },
  });
  // No slash at all, nothing before it, and nothing after it: in `codex/` it stands at index 5,
  // the last of six characters.
  for (const text of ["codex", "/model", "codex/"]) expect(() => parseProviderModel(text)).toThrow("provider/model");
});

/*
 * Runs a real controller with real clients against faked lines and a faked clock, and checks which
 * connection goes live, what the snapshot shows and which clients remain open. `prepare` builds a
 * host with one or two ways to its daemon; a test changes the `Way` objects while time passes, and
 * each `WayLine` reads them when it answers. Time moves only through `pass`, so a check that
 * depends on a line has to come after enough of it. Opening takes one `latencyMs` and the answer
 * to `hello` another: with the default of 10 ms a connection is ready after 20.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createTestLogger, FakeLine } from "../../../tests/fakes/daemon-line";
import { DaemonClient } from "@/client/daemon-client";
import type { DaemonClientConfig } from "@/client/daemon-client-config";
import { connectAndProbe } from "../clients/connection-probe";
import type { HostRuntimeDeps } from "../clients/host-runtime-deps";
import { createHostConnection, type HostConnection } from "../hosts/host-connection";
import type { HostProfile } from "../hosts/host-profile";
import { upsertHostConnectionInProfiles } from "../hosts/merge-host-connection";
import { isHostRuntimeConnected, isHostRuntimeDirectoryLoading } from "./host-runtime-snapshot";
import { HostRuntimeController } from "./host-runtime-controller";

/** One way to the daemon "host", and how it is just now. */
interface Way {
  /** Of the way there and back. */
  latencyMs: number;
  /**
   * Fails new lines and leaves pings unanswered; a line that is open stays so until it is dropped,
   * as `lose` does.
   */
  isDown?: boolean;
  /**
   * Left out, it lets in only a client that sends no password either, since the two are compared
   * as they are.
   */
  password?: string;
  /** It speaks a protocol of another age. */
  isIncompatible?: boolean;
  /** Who answers there. */
  serverId?: string;
  lines: WayLine[];
}

class WayLine extends FakeLine {
  readonly dialledAt = performance.now();
  readonly #way: Way;
  readonly #password: string | undefined;

  constructor(options: ConstructorParameters<typeof FakeLine>[0], way: Way, password: string | undefined) {
    super(options);
    this.#way = way;
    this.#password = password;
    way.lines.push(this);
    this.#later(() => (way.isDown ? this.fail("Connection refused") : this.open()));
  }

  /**
   * The delay is read when a step is scheduled, so a changed `latencyMs` counts from the next step
   * on. A line that was closed in the meantime stays silent.
   */
  #later(step: () => void): void {
    setTimeout(() => !this.closedWith && step(), this.#way.latencyMs);
  }

  override send(frame: string): void {
    super.send(frame);
    const { type } = this.frames.at(-1)!;
    if (type === "ping") this.#later(() => this.#way.isDown || this.receive('{"type":"pong"}'));
    if (type !== "hello") return;
    this.#later(() => {
      if (this.#way.isIncompatible) {
        this.receive(JSON.stringify({ type: "hello.rejected", reason: "incompatible_protocol", accepts: [] }));
        return this.drop();
      }
      if (this.#way.password === this.#password) {
        return this.say({ type: "status", payload: { status: "server_info", serverId: this.#way.serverId ?? "host" } });
      }
      this.receive(JSON.stringify({ type: "hello.rejected", reason: "incorrect_password", accepts: ["password"] }));
      this.drop("Incorrect password");
    });
  }
}

const near = createHostConnection({ type: "directTcp", endpoint: "near:1" });
const far = createHostConnection({ type: "directTcp", endpoint: "far:1" });

function prepare(given: { near: Partial<Way>; far?: Partial<Way> }, password?: string, serverId = "host") {
  const createWay = (way?: Partial<Way>): Way => ({ latencyMs: 10, lines: [], ...way });
  const ways = { near: createWay(given.near), far: createWay(given.far) };
  const clients: DaemonClient[] = [];
  const connect = (
    options: { host: HostProfile; connection: HostConnection },
    config?: Partial<DaemonClientConfig>,
  ) => {
    const { connection, host } = options;
    const client = new DaemonClient({
      url: "ws://host",
      clientId: "device",
      logger: createTestLogger(),
      // `far` is recognised by identity, and everything else counts as near: an edited copy of
      // `near` still leads to the same way.
      transportFactory: (line) => new WayLine(line, connection === far ? ways.far : ways.near, host.password),
      ...config,
    });
    clients.push(client);
    return client;
  };
  // A spy, because only a switch without a probed client calls it; `connectToDaemon` makes its
  // clients without it.
  const createClient = vi.fn<HostRuntimeDeps["createClient"]>((options) => connect(options));
  const deps: HostRuntimeDeps = {
    createClient,
    // A probe must fail at the first refusal instead of dialling on; the controller turns
    // reconnecting on when the client goes live.
    connectToDaemon: (options) => connectAndProbe(connect(options, { reconnect: { enabled: false } }), 6000),
    getClientId: async () => "device",
  };
  let profiles: readonly HostProfile[] = [];
  for (const connection of [near, ...(given.far ? [far] : [])]) {
    profiles = upsertHostConnectionInProfiles({ profiles, serverId, connection, password });
  }
  const host = profiles[0]!;
  // `controller` is assigned further down, which is soon enough: nothing calls this before
  // `start`.
  const reconcile = vi.fn<(placeholderId: string, serverId: string) => void>((_, id) =>
    controller.adoptReconciledServerId(id),
  );
  const controller = new HostRuntimeController(host, deps, reconcile);
  const changed = vi.fn<() => void>();
  controller.subscribe(changed);
  // Covers every client that was made, so a probe that forgets to close its own shows up here.
  const openClients = () => clients.filter((client) => client.getConnectionState().status !== "disposed");
  return { ways, host, controller, createClient, changed, reconcile, openClients };
}

function lose(way: Way): void {
  // Down comes first, so that whatever is dialled in answer to the drop fails too.
  way.isDown = true;
  for (const line of way.lines) line.drop("Cable cut");
}

/**
 * The async form also lets promises settle between timers, which the chain from a line to the
 * snapshot needs.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
});
afterEach(() => {
  vi.useRealTimers();
});

test("a host that cannot be reached is offline, and tried less and less often, or when someone asks for it", async () => {
  const { controller, changed, ways, openClients } = prepare({ near: { latencyMs: 0, isDown: true } });
  void controller.start();
  await pass(1);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "offline", activeConnectionId: null });
  const statuses = new Set<string>();
  changed.mockImplementation(() => statuses.add(controller.getSnapshot().connectionStatus));
  await pass(118);
  const seconds = ways.near.lines.map((line) => Math.round(line.dialledAt / 1000));
  // Four gaps of 2 s, three of 6, three of 10 and two of 30: the wait grows while the host stays
  // away. The clock stands at 119 s here.
  expect(seconds).toEqual([0, 2, 4, 6, 8, 14, 20, 26, 36, 46, 56, 86, 116]);
  expect([...statuses]).toEqual(["offline"]);
  ways.near.isDown = false;
  // Without this the host would wait for its next turn, although it can answer by now.
  void controller.retryNow();
  await pass(0.1);
  expect(controller.getSnapshot().connectionStatus).toBe("online");
  await controller.stop();
  expect(openClients()).toEqual([]);
});

test("the first answer goes live with its own client, and is not dialled again", async () => {
  const { controller, ways, createClient, openClients } = prepare({ near: {}, far: { latencyMs: 30 } });
  void controller.start();
  // The near way has answered at 20 ms, the far one would at 60: the first is taken without
  // waiting for the rest.
  await pass(0.021);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "online", activeConnectionId: near.id });
  await pass(599);
  expect([ways.near.lines.length, ways.far.lines.length]).toEqual([1, 5]);
  expect(createClient).not.toHaveBeenCalled();
  expect(openClients()).toEqual([controller.getClient()]);
});

test("while nothing changes nobody is told anything", async () => {
  const { controller, changed } = prepare({ near: {} });
  void controller.start();
  await pass(15);
  changed.mockClear();
  await pass(60);
  // The connection in use is still measured in this minute, but its result must not go back to
  // `pending` for that, as such a change would be told to the subscribers.
  expect(changed).not.toHaveBeenCalled();
});

test("a connection that stays clearly faster takes over, and the one before it still brings its answers", async () => {
  const { controller, ways, openClients } = prepare({ near: {}, far: { latencyMs: 50 } });
  void controller.start();
  await pass(5);
  const slow = controller.getClient()!;
  // 89 against 50 is a gain of 39 ms, one short of the 40 that count.
  ways.near.latencyMs = 89;
  await pass(60);
  expect(controller.getClient()).toBe(slow);

  // Now the gain is 40. It has to hold for three cycles in a row, so after 26 s there is no change
  // yet and after 36 there is.
  ways.near.latencyMs = 90;
  // Left open across the switch, so that the old client has something to wait for.
  const answer = slow.ping({ timeoutMs: 50_000 });
  await pass(26);
  expect(controller.getSnapshot().activeConnectionId).toBe(near.id);
  await pass(10);
  expect(controller.getSnapshot()).toMatchObject({ activeConnectionId: far.id, connectionStatus: "online" });

  expect(openClients()).toEqual([slow, controller.getClient()]);
  const { requestId } = ways.near.lines[0]!.sent("ping")[0]!;
  ways.near.lines[0]!.say({
    type: "pong",
    payload: { requestId, clientSentAt: 0, serverReceivedAt: 0, serverSentAt: 0 },
  });
  await answer;
  await pass(1);
  expect(openClients()).toEqual([controller.getClient()]);
});

test("a lost connection is replaced by one that works, and kept while none does", async () => {
  const { controller, changed, ways, openClients } = prepare({ near: {}, far: { latencyMs: 20 } });
  void controller.start();
  await pass(70);
  lose(ways.near);
  await pass(3);
  expect(controller.getSnapshot()).toMatchObject({ activeConnectionId: far.id, connectionStatus: "online" });

  // With no other way left the client stays live and dials again by itself, so it is the same one
  // that comes back online below.
  const client = controller.getClient()!;
  lose(ways.far);
  await pass(10);
  const statuses = new Set<string>();
  changed.mockImplementation(() => statuses.add(controller.getSnapshot().connectionStatus));
  await pass(50);
  expect([...statuses]).toEqual(["error"]); // It does not change with every attempt.
  expect(controller.getSnapshot()).toMatchObject({
    client,
    connectionStatus: "error",
    lastError: "Connection refused",
  });
  expect(controller.getSnapshot().probeByConnectionId.get(far.id)?.status).toBe("unavailable");
  ways.far.isDown = false;
  void controller.retryNow();
  await pass(0.1);
  expect(controller.getSnapshot()).toMatchObject({ client, connectionStatus: "online", lastError: null });
  await pass(12);
  expect(controller.getSnapshot().probeByConnectionId.get(far.id)?.latencyMs).toBe(20);
  expect(openClients()).toEqual([client]);
});

test("a refused password parks its connection alone, until there is another password", async () => {
  const { controller, host, ways } = prepare({ near: {}, far: { password: "new" } });
  void controller.start();
  await pass(130);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "online", authFailureReason: null });
  // One dial in 130 s: a refused connection is skipped by the probe cycles, and does not matter to
  // a host that is online over another.
  expect(ways.far.lines).toHaveLength(1);

  ways.near.password = "new";
  // The way itself is up, so the live client dials again on its own and only then meets the new
  // password.
  ways.near.lines[0]!.drop();
  await pass(130);
  const refused = { connectionStatus: "error", lastError: "Incorrect password", client: null };
  expect(controller.getSnapshot()).toMatchObject({ ...refused, authFailureReason: "incorrect_password" });
  expect([ways.near.lines.length, ways.far.lines.length]).toEqual([2, 1]);

  void controller.updateHost({ ...host, password: "new" });
  await pass(1);
  expect(controller.getSnapshot()).toMatchObject({ activeConnectionId: near.id, connectionStatus: "online" });
  expect(controller.getSnapshot().probeByConnectionId.get(far.id)?.status).toBe("available");
});

test("a host that refuses from the start says why, and is tried again with the same password when that is entered anew", async () => {
  const { controller, host, ways } = prepare({ near: { password: "right" } }, "wrong");
  void controller.start();
  await pass(60);
  const refused = { connectionStatus: "error", lastError: "Incorrect password", activeConnectionId: null };
  expect(controller.getSnapshot()).toMatchObject({ ...refused, authFailureReason: "incorrect_password" });
  expect(ways.near.lines).toHaveLength(1);

  ways.near.password = "wrong";
  // The copy matters: after a refusal a new host object counts as a password entered again, even
  // when the text is the same.
  void controller.updateHost({ ...host });
  await pass(1);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "online", authFailureReason: null });
});

// The two cases take different roads: a probe that is rejected, or a live client that is rejected
// when it dials again.
test.each([true, false])(
  "a host of another age says so until it is updated; it was connected before: %s",
  async (wasConnected) => {
    const { controller, ways } = prepare({ near: { isIncompatible: !wasConnected } });
    void controller.start();
    await pass(1);
    ways.near.isIncompatible = true;
    ways.near.lines[0]!.drop();
    await pass(60);
    expect(controller.getSnapshot()).toMatchObject({ isIncompatible: true });
    expect(isHostRuntimeConnected(controller.getSnapshot())).toBe(false);

    ways.near.isIncompatible = false;
    // No `retryNow` here: the regular probes have to find out by themselves.
    await pass(60);
    expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "online", isIncompatible: false });
  },
);

test("an edited connection is dialled anew, and who waits for it is let go by the next edit", async () => {
  const { controller, host, ways, openClients } = prepare({ near: {} });
  void controller.start();
  await pass(1);
  // A label is no part of the connection, so its client is left in place.
  await controller.updateHost({ ...host, label: "Attic" });
  expect(ways.near.lines).toHaveLength(1);

  ways.near.isDown = true;
  const edit = (useTls: boolean) =>
    controller.updateHost({ ...host, connections: [{ ...near, useTls } as HostConnection] });
  // Not awaited here, because it waits for a client that cannot connect while the way is down.
  const first = edit(true);
  await pass(1);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "connecting", client: null, clientGeneration: 2 });
  ways.near.isDown = false;
  void edit(false);
  await pass(1);
  // Would hang if the second edit did not release the client that the first one waits for.
  await first;
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "online", clientGeneration: 3 });
  expect(openClients()).toEqual([controller.getClient()]);
});

test("a connection that is removed while it is first tried does not go live", async () => {
  const { controller, host, openClients } = prepare({ near: {}, far: { isDown: true } });
  void controller.start();
  // At 15 ms the line is open but `hello` is not answered until 20, so the removal falls into the
  // middle of the probe.
  await pass(0.015);
  void controller.updateHost({ ...host, connections: [far] });
  await pass(1);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "offline", activeConnectionId: null });
  expect(openClients()).toEqual([]);
});

test("what answers after the end changes nothing and is closed", async () => {
  const { controller, changed, openClients } = prepare({ near: {}, far: {} });
  void controller.start();
  // Both probes are still waiting for their answers, which would come 5 ms later.
  await pass(0.015);
  await controller.stop();
  changed.mockClear();
  await pass(10);
  expect(openClients()).toEqual([]);
  expect(changed).not.toHaveBeenCalled();
});

test.each([
  {
    serverId: "other",
    reconciled: [],
    connectionStatus: "offline",
    otherDaemon: { connectionId: near.id, serverId: "host", hostname: null },
  },
  { serverId: "local:1", reconciled: [["local:1", "host"]], connectionStatus: "online" },
])('host $serverId, at whose address the daemon "host" answers', async ({ serverId, reconciled, ...expected }) => {
  const { controller, reconcile, openClients } = prepare({ near: {} }, undefined, serverId);
  void controller.start();
  await pass(1);
  expect(reconcile.mock.calls).toEqual(reconciled);
  expect(controller.getSnapshot()).toMatchObject(expected);
  // One client stays open if the id was reconciled, and none if the daemon was turned away.
  expect(openClients()).toHaveLength(reconciled.length);
});

test("a daemon that comes back as another one is not taken for the host, until the host's own is back", async () => {
  const { controller, ways, openClients } = prepare({ near: {} });
  void controller.start();
  await pass(1);
  ways.near.serverId = "stranger";
  // The live client reconnects by itself and learns only from the new server info that another
  // daemon has taken the place.
  ways.near.lines[0]!.drop();
  await pass(3);
  const stranger = { connectionId: near.id, serverId: "stranger", hostname: null };
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "offline", client: null, otherDaemon: stranger });
  await pass(60);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "offline", otherDaemon: stranger });
  expect(openClients()).toEqual([]);

  ways.near.serverId = "host";
  void controller.retryNow();
  await pass(1);
  expect(controller.getSnapshot()).toMatchObject({ connectionStatus: "online", otherDaemon: null });
});

test("a host that is back where a stranger was, and wants another password, asks for it", async () => {
  const { controller, host, ways } = prepare({ near: {} });
  void controller.start();
  await pass(1);
  ways.near.serverId = "stranger";
  ways.near.lines[0]!.drop();
  await pass(3);
  // Both change at once, so the next probe meets a refusal where the stranger was, and never a
  // host that lets it in.
  Object.assign(ways.near, { serverId: "host", password: "new" });
  await pass(60);
  expect(controller.getSnapshot()).toMatchObject({
    connectionStatus: "error",
    authFailureReason: "incorrect_password",
  });
  void controller.updateHost({ ...host, password: "new" });
  await pass(1);
  expect(controller.getSnapshot().connectionStatus).toBe("online");
});

test("a stranger is forgotten with the connection that leads there", async () => {
  const { controller, host } = prepare({ near: {}, far: { serverId: "stranger" } });
  void controller.start();
  await pass(1);
  expect(controller.getSnapshot().otherDaemon).toMatchObject({ connectionId: far.id });
  // The probe cycle that follows an update first drops an `otherDaemon` whose connection the host
  // no longer has.
  await controller.updateHost({ ...host, connections: [near] });
  expect(controller.getSnapshot().otherDaemon).toBeNull();
});

test("what is shown in place of the agents follows the connection until they have come once", async () => {
  const { controller, ways } = prepare({ near: {} });
  const shown = () => {
    const snapshot = controller.getSnapshot();
    return [snapshot.agentDirectoryStatus, snapshot.agentDirectoryError, isHostRuntimeDirectoryLoading(snapshot)];
  };
  void controller.start();
  await pass(1);
  expect(shown()).toEqual(["initial_loading", null, true]);
  lose(ways.near);
  // No time passes before this check: the drop reaches the snapshot synchronously.
  expect(shown()).toEqual(["error_before_first_success", "Cable cut", false]);
  controller.markAgentDirectorySyncReady();
  // After the first success a lost line no longer shows here; only the marks of the sync itself
  // change it.
  expect(shown()).toEqual(["ready", null, false]);
  ways.near.isDown = false;
  await pass(10);
  expect(shown()).toEqual(["ready", null, false]);
  controller.markAgentDirectorySyncLoading();
  expect(shown()).toEqual(["revalidating", null, true]);
  controller.markAgentDirectorySyncError("Too slow");
  expect(shown()).toEqual(["error_after_ready", "Too slow", false]);
});

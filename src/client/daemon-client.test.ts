import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { createTestLogger } from "../../tests/fakes/daemon-line.ts";
import { startDaemon, type Daemon } from "../../daemon/daemon.ts";
import type { DaemonClientConfig } from "./daemon-client-config.ts";
import { DaemonClient } from "./daemon-client.ts";

// Against the real local daemon, over a real socket that does what a bad line does.

let home: string;
let daemon: Daemon;
const clients: DaemonClient[] = [];

beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  daemon = await startDaemon({ port: 0, dist: home, home });
});
afterEach(async () => {
  vi.useRealTimers();
  for (const client of clients.splice(0)) await client.close();
  Object.assign(daemon.host, { password: undefined, faults: {} });
});
afterAll(async () => {
  await daemon.close();
  await rm(home, { recursive: true });
});

function createClient(config: Partial<DaemonClientConfig> = {}) {
  const url = `ws://127.0.0.1:${daemon.port}/ws`;
  const client = new DaemonClient({
    url,
    clientId: "test",
    reconnect: { baseDelayMs: 1 },
    logger: createTestLogger(),
    ...config,
  });
  clients.push(client);
  return client;
}

test("connects with a password, and learns who the host is", async () => {
  daemon.host.password = "s3cret";
  const client = createClient({ password: "s3cret" });
  await client.connect();
  expect(client.getLastServerInfoMessage()).toMatchObject({ serverId: daemon.host.identity.serverId });
  expect(await client.measureLatency()).toBeGreaterThan(0);
});

test("a wrong password ends the attempt, and no other follows", async () => {
  daemon.host.password = "s3cret";
  const client = createClient({ password: "other" });
  await expect(client.connect()).rejects.toMatchObject({ reason: "incorrect_password" });
  expect(client.getConnectionState()).toEqual({ status: "disconnected", reason: "Incorrect password" });
});

test("a request that is cut off fails, is not sent again, and the client comes back", async () => {
  const client = createClient();
  await client.connect();
  const requests: string[] = [];
  daemon.host.faults.beforeRequest = ({ type }) => {
    requests.push(type);
    if (requests.length === 1) daemon.sessions.drop();
  };
  await expect(client.ping()).rejects.toMatchObject({ code: "DAEMON_CONNECTION_LOST" });
  await client.connect();
  await client.ping();
  expect(requests).toEqual(["ping", "ping"]);
});

test("a subscription whose first snapshot is lost with the line gets it on the next", async () => {
  const client = createClient();
  await client.connect();
  daemon.host.faults.beforeAnswer = () => {
    delete daemon.host.faults.beforeAnswer;
    daemon.sessions.drop();
  };
  const subscription = client.observeEvents(["project.update"]);
  const snapshot = new Promise((resolve) => subscription.subscribe({ snapshot: resolve, update() {} }));
  await expect(subscription.ready).rejects.toMatchObject({ code: "DAEMON_CONNECTION_LOST" });
  expect(await snapshot).toMatchObject({ subscriptionId: subscription.subscriptionId });
  await subscription.release();
});

test("a daemon that has fallen silent is left, and found again when it speaks", async () => {
  const client = createClient();
  await client.connect();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  daemon.host.faults.stalled = true;
  client.ensureConnected({ verify: true });
  await Promise.all([
    expect(client.ping({ timeoutMs: 60_000 })).rejects.toThrow("Timeout waiting for message (3000ms)"),
    vi.advanceTimersByTimeAsync(3000),
  ]);
  expect(client.isConnecting).toBe(true);
  daemon.host.faults.stalled = false;
  await client.connect();
  await client.ping();
});

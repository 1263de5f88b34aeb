import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setImmediate } from "node:timers/promises";
import { fromByteArray } from "base64-js";
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { WebSocketServer } from "ws";
import { LooseLine } from "../../tests/fakes/loose-line.ts";
import { DaemonClient } from "../../src/client/daemon-client.ts";
import { parseConnectionOfferFromUrl } from "../../src/protocol/connection-offer.ts";
import { newKeyPair } from "../../src/protocol/wire/noise-nk.ts";
import { buildRelayWebSocketUrl } from "../../src/protocol/wire/relay-url.ts";
import { startDaemon, type Daemon } from "../daemon.ts";
import { RelayLink } from "./relay-link.ts";
import { startRelay, type Relay } from "./relay.ts";

let home: string;
let relay: Relay;
let daemon: Daemon;
const seen: Buffer[] = [];
const honest = (frame: Buffer) => [frame];
let tamper = honest;
const password = "a secret";
/** What a relay could make something of. */
const readable = /test client|a secret|server_info/;

beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  relay = await startRelay({
    port: 0,
    tamper(frame) {
      seen.push(frame);
      return tamper(frame);
    },
  });
  daemon = await startDaemon({ port: 0, dist: home, home, password, relay: relay.endpoint, isRelayOn: true });
});
const nothing = () => {};
const silent = { debug: nothing, info: nothing, warn: nothing, error: nothing };

afterEach(() => {
  tamper = honest;
  daemon.host.faults = {};
});
afterAll(async () => {
  await daemon.close();
  relay.close();
  await rm(home, { recursive: true });
});

/** A client that has nothing but the link. */
function pair(key?: string, endpoint?: string): DaemonClient {
  const { serverId, daemonPublicKeyB64, relay: way } = parseConnectionOfferFromUrl(daemon.pairingUrl!)!;
  return new DaemonClient({
    url: buildRelayWebSocketUrl({ endpoint: endpoint ?? way.endpoint, useTls: way.useTls === true, serverId }),
    clientId: "test client",
    password,
    e2ee: { enabled: true, daemonPublicKeyB64: key ?? daemonPublicKeyB64 },
    reconnect: { enabled: false },
    logger: silent,
  });
}

test("clients come in by the pairing link, and the relay understands nothing", async () => {
  const clients = [pair(), pair()];
  await Promise.all(clients.map((client) => client.connect()));
  expect(clients.map((client) => client.getLastServerInfoMessage()?.serverId)).toEqual(
    Array(2).fill(daemon.host.identity.serverId),
  );
  expect(seen.length).toBeGreaterThan(7);
  expect(Buffer.concat(seen).toString("latin1")).not.toMatch(readable);
  await Promise.all(clients.map((client) => client.close()));
});

const changed = (frame: Buffer) => Buffer.from(frame.map((byte, index) => (index === 9 ? byte ^ 1 : byte)));

test.each<[string, (frames: Buffer[]) => Buffer[]]>([
  ["repeats", ([first, second]) => [first!, first!, second!]],
  ["keeps back", ([, second]) => [second!]],
  ["swaps", ([first, second]) => [second!, first!]],
  ["changes", ([first, second]) => [changed(first!), second!]],
])("a relay that %s frames ends the connection, and has no request carried out but the first", async (_, meddle) => {
  const client = pair();
  await client.connect();
  const carriedOut = vi.fn<(type: string) => void>();
  daemon.host.faults.beforeRequest = ({ type }) => carriedOut(type);
  const lost = new Promise((resolve) => {
    client.subscribeConnectionStatus(({ status }) => status === "disconnected" && resolve(client.lastError));
  });
  const held: Buffer[] = [];
  tamper = (frame) => (held.push(frame) === 2 ? meddle(held) : []);
  const answers = [client.ping(), client.listWorkspaceLabels()].map((answer) => answer.catch(nothing));
  expect(await lost).toBe("End-to-end encryption failed");
  await Promise.all(answers);
  expect(carriedOut.mock.calls.filter(([type]) => type !== "ping")).toEqual([]);
  await client.close();
});

test("a relay that leads elsewhere is found out before the password is said", async () => {
  const client = pair(fromByteArray(newKeyPair().publicKey));
  await expect(client.connect()).rejects.toThrow("End-to-end encryption failed");
  expect(Buffer.concat(seen).toString("latin1")).not.toMatch(readable);
});

test("what a client does not read piles up neither at the relay nor at the daemon", async () => {
  const line = await LooseLine.open(Number(relay.endpoint.split(":")[1]));
  onTestFinished(() => line.close());
  const client = pair(undefined, `127.0.0.1:${line.port}`);
  await client.connect();
  const { id } = await client.createAgent({ provider: "scripted", cwd: home });
  await client.subscribeAgentTimeline(id, nothing).ready;
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  line.hold("daemon");
  const text = "x".repeat(1024 * 1024);
  for (let count = 0; warn.mock.calls.length === 0; count += 1) {
    expect(count).toBeLessThan(100);
    daemon.host.world.agents.get(id).record({ type: "user_message", text });
    await setImmediate();
  }
  const lost = new Promise((resolve) =>
    client.subscribeConnectionStatus(({ status }) => status === "disconnected" && resolve(status)),
  );
  line.hold();
  await lost;
  await client.close();
});

test("a daemon whose line to the relay has gone without a word waits there again", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "setTimeout"] });
  const silentRelay = new WebSocketServer({ port: 0, autoPong: false });
  const { port } = silentRelay.address() as AddressInfo;
  const link = new RelayLink(`127.0.0.1:${port}`, daemon.host.identity, daemon.sessions);
  onTestFinished(() => {
    vi.useRealTimers();
    link.close();
    silentRelay.close();
  });
  await once(silentRelay, "connection");
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1), 9000);
  const again = vi.fn<() => void>();
  silentRelay.on("connection", again);
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(() => expect(again).toHaveBeenCalled(), 9000);
});

/*
 * Runs a real relay and a real daemon against each other over loopback sockets, and checks what
 * holds when the relay, a client, a rival daemon or the line itself misbehaves. The tests share
 * one relay and one daemon. Each frame that this relay passes on is noted in `seen` and then goes
 * through `tamper`, which a test may replace and which is honest again after it. `pair` makes full
 * clients out of the pairing link, while `open` makes bare sockets that play either role without
 * encryption. Where limits or silence matter, a test starts a server of its own.
 */
import { once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setImmediate } from "node:timers/promises";
import { fromByteArray } from "base64-js";
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import { LooseLine } from "../../tests/fakes/loose-line.ts";
import { DaemonClient } from "../../src/client/daemon-client.ts";
import { parseConnectionOfferFromUrl } from "../../src/protocol/connection-offer.ts";
import { newKeyPair } from "../../src/protocol/wire/noise-nk.ts";
import { buildRelayWebSocketUrl } from "../../src/protocol/wire/relay-url.ts";
import { startDaemon, type Daemon } from "../daemon.ts";
import { HeldBytes } from "./held-bytes.ts";
import { RelayLink } from "./relay-link.ts";
import { startRelay, type Relay } from "./relay.ts";

let home: string;
let relay: Relay;
let daemon: Daemon;
/**
 * Never emptied, so a later look at it covers the frames of the earlier tests as well.
 */
const seen: Buffer[] = [];
const honest = (frame: Buffer) => [frame];
let tamper = honest;
const password = "a secret";
const megabyte = 1024 * 1024;
/** What a relay could make something of. */
const readable = /test client|a secret|server_info/;

beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  relay = await startRelay({
    port: 0,
    pages: (_request, response) => response.end("The app"),
    // Looks `tamper` up anew for every frame, so a test can turn the relay dishonest in the middle
    // of a connection. The frame is noted first, as its sender sent it.
    tamper(frame) {
      seen.push(frame);
      return tamper(frame);
    },
  });
  // The relay has to listen before this: with port 0 its endpoint is not known any earlier.
  daemon = await startDaemon({ port: 0, dist: home, home, password, relay: relay.endpoint, isRelayOn: true });
});
const nothing = () => {};
const silent = { debug: nothing, info: nothing, warn: nothing, error: nothing };

afterEach(() => {
  tamper = honest;
  daemon.host.faults = {};
});
afterAll(async () => {
  // The daemon goes first, while its relay is still there, and the folder that it was given as its
  // home goes last.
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
  // At least eight frames, so that the check below can't pass on an empty record.
  expect(seen.length).toBeGreaterThan(7);
  expect(Buffer.concat(seen).toString("latin1")).not.toMatch(readable);
  await Promise.all(clients.map((client) => client.close()));
});

test("a browser that follows the pairing link gets the app from the relay", async () => {
  expect(await (await fetch(daemon.pairingUrl!)).text()).toBe("The app");
});

/**
 * Flips the lowest bit of the tenth byte, which turns 0x40 into 0x41 and leaves the length as it
 * was.
 */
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
  // Listens before any frame is meddled with, so the end of the connection can't be missed.
  const lost = new Promise((resolve) => {
    client.subscribeConnectionStatus(({ status }) => status === "disconnected" && resolve(client.lastError));
  });
  const held: Buffer[] = [];
  // `push` returns the new length: the first frame is held back, the second lets out what `meddle`
  // makes of both, and whatever follows is swallowed.
  tamper = (frame) => (held.push(frame) === 2 ? meddle(held) : []);
  // Two requests make the two frames. They may fail once the connection ends, and the catch is
  // there from the start so that no rejection goes unhandled.
  const answers = [client.ping(), client.listWorkspaceLabels()].map((answer) => answer.catch(nothing));
  expect(await lost).toBe("End-to-end encryption failed");
  await Promise.all(answers);
  // The ping was sent first and may rightly arrive, as when its frame is only repeated afterwards.
  // Nothing else may have been carried out.
  expect(carriedOut.mock.calls.filter(([type]) => type !== "ping")).toEqual([]);
  await client.close();
});

test("a relay that leads elsewhere is found out before the password is said", async () => {
  // A fresh public key that is not the daemon's, as if the relay had led to somebody else.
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
  // The warning is both silenced and used as the signal that ends the loop below.
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  onTestFinished(() => warn.mockRestore());
  line.hold("daemon");
  const text = "x".repeat(1024 * 1024);
  // Each round records another megabyte and then lets the sockets work. If no warning has come
  // after 100 rounds, the test fails instead of filling the memory.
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
  // Only these two are faked, so the sockets go on in real time while the pulse of the link stands
  // still.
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
  // The one timer is the pulse, which the link starts when its socket opens. The server sees the
  // connection earlier than that, and moving the clock too soon would miss it.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1), 9000);
  const again = vi.fn<() => void>();
  // Added after the first connection, so it hears only of the next.
  silentRelay.on("connection", again);
  // Two pulses of 30 seconds: the first sends a ping, the second finds it unanswered and cuts the
  // line. The 1.5 seconds before the next try pass in `waitFor`, which moves the fake clock along
  // as it polls.
  vi.advanceTimersByTime(60_000);
  await vi.waitFor(() => expect(again).toHaveBeenCalled(), 9000);
});

/** A side that knows nothing but frames. It refuses whatever it hears. */
async function open(role: string, serverId: string, port = relay.endpoint.split(":")[1]) {
  const socket = new WebSocket(`ws://127.0.0.1:${port}/relay?role=${role}&serverId=${serverId}`);
  const heard = vi.fn<(frame: string) => void>();
  socket.on("message", (frame: Buffer) => {
    heard(frame.toString());
    // The answer tells a test that its client has met a bare daemon.
    if (role === "daemon") socket.send("refused");
  });
  // Rejects if the socket reports an error first, which is how a refused handshake gets to the
  // caller.
  await once(socket, "open");
  onTestFinished(() => socket.terminate());
  return { socket, heard };
}

test("who knows a daemon's id can't keep its clients away: the second try reaches it", async () => {
  const { serverId } = daemon.host.identity;
  await expect(open("guest", serverId)).rejects.toThrow("400");
  await open("client", serverId); // It says nothing.
  await open("daemon", serverId);
  const outcomes: string[] = [];
  for (let count = 0; count < 3; count += 1) {
    const client = pair();
    outcomes.push(await client.connect().then(() => "in", String));
    await client.close();
  }
  // All come from one network and so share their turns, which leaves the order of arrival to
  // decide. The real daemon waited first and gets client one; its new socket queues behind the
  // false daemon, which gets client two; client three finds the real one again.
  expect(outcomes).toEqual(["in", expect.stringContaining("encryption failed"), "in"]);
});

test("a daemon's line that has gone without a word gets no client once the daemon is back", async () => {
  const line = await LooseLine.open(Number(relay.endpoint.split(":")[1]));
  onTestFinished(() => line.close());
  await open("daemon", "d", String(line.port));
  line.hold("client", "daemon");
  // Its arrival makes the lobby ping the older line, which gets no client until it answers.
  const back = [await open("daemon", "d")];
  const clients = [await open("client", "d"), await open("client", "d")];
  for (const { socket } of clients) socket.send("hello");
  // The first client has taken this daemon out of the lobby. The second one still waits, since
  // only the silent line is left, until another daemon comes.
  await vi.waitFor(() => expect(back[0]!.heard).toHaveBeenCalled());
  back.push(await open("daemon", "d"));
  await vi.waitFor(() => expect(clients.map(({ heard }) => heard.mock.lastCall)).toEqual([["refused"], ["refused"]]));
});

test.each<[string, (client: WebSocket, daemon: WebSocket) => void]>([
  ["begun and never ended", (client) => client.send(Buffer.alloc(7 * megabyte), { fin: false })],
  [
    "sent and never read",
    (client, partner) => {
      partner.pause();
      client.send(Buffer.alloc(7 * megabyte));
    },
  ],
])("one network can't fill the relay with frames that are %s", async (_, fill) => {
  // One network may fill 16 megabytes here, twice the longest frame. Four times 7 makes 28, though
  // each frame alone is allowed.
  const small = await startRelay({ port: 0, longestFrame: 8 * megabyte });
  onTestFinished(() => small.close());
  const ended = vi.fn<() => void>();
  for (let count = 0; count < 4; count += 1) {
    const [partner, client] = [
      await open("daemon", `d${count}`, small.endpoint.split(":")[1]),
      await open("client", `d${count}`, small.endpoint.split(":")[1]),
    ];
    client.socket.send("hello");
    // Only an answer proves that the two have met. Until then the far smaller limit for those who
    // wait would apply.
    await vi.waitFor(() => expect(client.heard).toHaveBeenCalled());
    client.socket.on("close", ended);
    fill(client.socket, partner.socket);
  }
  await vi.waitFor(() => expect(ended).toHaveBeenCalled(), 5000);
  // Making room must not cost every connection: two of these frames, 14 megabytes, fit within the
  // limit.
  expect(ended.mock.calls.length).toBeLessThan(4);
});

test("what waits for a partner takes little memory, and who says little may wait", async () => {
  const { socket } = await open("client", "nobody");
  // Far more than the 16 kilobytes that one may leave here while it has no partner.
  socket.send(Buffer.alloc(1024 * 1024));
  await once(socket, "close");

  const held = new HeldBytes({ ofOne: 16_000, ofAll: 16_000_000 });
  const gone = new Set<number>();
  for (let count = 0; count < 3000; count += 1) {
    held.set({ terminate: () => gone.add(count) }, count === 0 ? 50 : 10_000);
  }
  expect(gone.has(0)).toBe(false);
  // Beside the 50 bytes of the first there is room for 1599 times 10,000, so about 1400 of the
  // other 2999 have to go.
  expect(gone.size).toBeGreaterThan(1300);
});

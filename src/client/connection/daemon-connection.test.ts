/*
 * Drives a whole client over fake lines and fake timers and checks how its connection behaves,
 * from the first attempt to the final close. The tests play the daemon by hand: they open a line,
 * introduce the daemon, fail or drop the line, and move the clock to the moment when a retry, a
 * timeout or a ping is due. For a client that starts unconnected, `line()` is the newest line and
 * `lines` holds those opened so far, so its length counts the attempts that got as far as a
 * transport.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient, createTestClient } from "../../../tests/fakes/daemon-line.ts";
import { buildRelayWebSocketUrl } from "../../protocol/wire/relay-url.ts";
import type { DaemonClientConfig } from "../daemon-client-config.ts";
import { DaemonAuthenticationError } from "../errors.ts";

// The clock must be fake before a client exists, because the connection arms its timers while it
// connects.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const relayUrl = buildRelayWebSocketUrl({ endpoint: "relay:443", useTls: true, serverId: "host" });
/**
 * The colon is no character of an HTTP token, so this password can travel in the hello but in no
 * header or subprotocol.
 */
const password = { kind: "password", password: "se:cret" };

// `auth` is taken from the hello, `headers` and `protocols` from the options of the transport.
// `toEqual` treats an undefined property like a missing one, so undefined here means not sent.
test.each<[string, Partial<DaemonClientConfig>, object]>([
  ["nothing", {}, { auth: undefined, headers: {}, protocols: undefined }],
  ["an empty password", { password: "" }, { auth: undefined, headers: {}, protocols: undefined }],
  [
    "a password of token characters",
    { password: "s3cret", authHeader: "Basic x" },
    {
      auth: { kind: "password", password: "s3cret" },
      headers: { Authorization: "Bearer s3cret" },
      protocols: ["ruvak.bearer.s3cret"],
    },
  ],
  [
    "a password that fits in no header",
    { password: "se:cret", authHeader: "Basic x" },
    { auth: password, headers: { Authorization: "Basic x" }, protocols: undefined },
  ],
  [
    "a token, whatever else there is",
    { password: "s3cret", authHeader: "Basic x", localCredential: () => "token" },
    { auth: { kind: "localCredential", token: "token" }, headers: {}, protocols: undefined },
  ],
])("proves who is asking with %s", (_, config, expected) => {
  // The spaces around the id show that the hello carries it trimmed.
  const { client, line } = createTestClient({ clientId: " device ", ...config });
  void client.connect();
  line().open();
  const { auth, ...hello } = line().frames[0] as { type: string; auth?: unknown };
  const { headers, protocols } = line().options;
  expect(hello).toMatchObject({ type: "hello", clientId: "device", clientType: "cli", protocolVersion: 1 });
  expect({ auth, headers, protocols }).toEqual(expected);
});

// Trimming leaves nothing of this id, so it counts as empty.
test("a client without an id cannot be made", () => {
  expect(() => createTestClient({ clientId: " " })).toThrow("Daemon client requires a non-empty clientId");
});

// The delay doubles from 1500 ms with each retry and is capped: the sixth would be 48,000 ms and
// becomes 30,000.
test("connect waits through retries that come less and less often, and begin anew after a connection", async () => {
  const { client, lines, line } = createTestClient();
  const connected = client.connect();
  // `toBe` asks for the very same promise: callers that wait share one attempt and one outcome.
  expect(client.connect()).toBe(connected);
  for (const delay of [1500, 3000, 6000, 12_000, 24_000, 30_000, 30_000]) {
    const before = lines.length;
    expect(client.getConnectionState()).toEqual({ status: "connecting", attempt: before - 1 });
    line().drop();
    // Stopping one millisecond short pins the delay from both sides.
    vi.advanceTimersByTime(delay - 1);
    expect(lines.length).toBe(before);
    vi.advanceTimersByTime(1);
    expect(lines.length).toBe(before + 1);
  }
  line().introduce();
  await connected;
  line().drop();
  vi.advanceTimersByTime(1500);
  // Had the count not gone back to 0, the delay would still be 30 seconds and no retry would be
  // under way yet.
  expect(client.getConnectionState()).toEqual({ status: "connecting", attempt: 1 });
});

// The first daemon gives its reason in a frame and closes without a word, the second gives it in
// the close alone. Both must lead to the same state and the same error.
test.each([
  ["a rejection of the hello", { type: "hello.rejected", reason: "incorrect_password", accepts: ["password"] }, ""],
  ["an older daemon's close", undefined, "Incorrect password"],
])("after %s it tries again only when told to", async (_, frame, reason) => {
  const { client, lines, line } = createTestClient({ password: "wrong" });
  const connected = client.connect();
  line().open();
  if (frame) line().receive(JSON.stringify(frame));
  line().drop(reason);
  await expect(connected).rejects.toThrow(new DaemonAuthenticationError("incorrect_password"));
  expect(client.getConnectionState()).toEqual({ status: "disconnected", reason: "Incorrect password" });
  expect(client.authFailureReason).toBe("incorrect_password");
  // Runs whatever timer is left; a scheduled retry would open a second line here.
  vi.runAllTimers();
  expect(lines.length).toBe(1);

  client.ensureConnected();
  line().introduce();
  expect(client.isConnected).toBe(true);
  // A later success does not turn retries on again: the refusal switched them off, so this loss
  // brings no third line.
  line().drop();
  vi.runAllTimers();
  expect(lines.length).toBe(2);
});

// An incompatible protocol is no authentication failure, so retries stay on. The close itself says
// nothing, which shows that the reason in the state comes from the rejection.
test("a daemon of another age is named as that, and asked again later: it may be updated", () => {
  const { client, line } = createTestClient();
  void client.connect();
  line().open();
  line().receive(JSON.stringify({ type: "hello.rejected", reason: "incompatible_protocol", accepts: [] }));
  line().drop("");
  expect(client.getConnectionState()).toEqual({ status: "disconnected", reason: "Incompatible protocol version" });
  vi.advanceTimersByTime(1500);
  line().introduce();
  expect(client.isConnected).toBe(true);
});

// Without encryption the attempt fails before there is a line, and retries go off with it. With
// encryption the password stays out of the transport options, where the relay could read it.
test("a relay gets no credentials, encrypted or not", async () => {
  const open = createTestClient({ url: relayUrl, password: "s3cret" });
  await expect(open.client.connect()).rejects.toThrow("Relay credentials require E2EE");
  vi.runAllTimers();
  expect(open.lines.length).toBe(0);

  const withoutKey = createTestClient({ url: relayUrl, e2ee: { enabled: true } });
  await expect(withoutKey.client.connect()).rejects.toThrow("daemonPublicKeyB64 is required for relay E2EE");

  const daemonPublicKeyB64 = btoa("k".repeat(32));
  const encrypted = createTestClient({
    url: relayUrl,
    password: "s3cret",
    e2ee: { enabled: true, daemonPublicKeyB64 },
  });
  void encrypted.client.connect();
  expect(encrypted.line().options).toEqual({ url: relayUrl, headers: {} });
});

test("there is one attempt at a time, and none after the client was closed", async () => {
  // Holds one resolver for each time a credential is asked for, by either client. Its length
  // counts the requests, and the test decides when each is answered.
  const credentials: (() => void)[] = [];
  const localCredential = () => new Promise<string>((resolve) => credentials.push(() => resolve("token")));
  const { client, lines } = createTestClient({ localCredential });
  void client.connect();
  client.ensureConnected();
  credentials[0]!();
  // Moves no time, but lets the attempt that awaits the credential go on.
  await vi.advanceTimersByTimeAsync(0);
  expect([credentials.length, lines.length]).toEqual([1, 1]);

  const closed = createTestClient({ localCredential });
  const connected = closed.client.connect();
  await closed.client.close();
  // The answer comes after the close: the attempt wakes up, finds the client closed and opens
  // nothing.
  credentials[1]!();
  await expect(connected).rejects.toThrow("Daemon client is closed");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(closed.lines.length).toBe(0);
});

// The first attempt fails before it opens a line, so the single line after 1500 ms belongs to the
// retry.
test("a credential that cannot be had fails connect at once, and the retries go on", async () => {
  const localCredential = vi
    .fn<() => Promise<string>>()
    .mockRejectedValueOnce(new Error("Keychain is locked"))
    .mockResolvedValue("token");
  const { client, lines } = createTestClient({ localCredential });
  await expect(client.connect()).rejects.toThrow("Keychain is locked");
  await vi.advanceTimersByTimeAsync(1500);
  expect(lines.length).toBe(1);
});

// The last column is the time until the loss shows. An error without words gets 250 ms in which a
// close may still explain it.
test.each<[string, (line: ReturnType<typeof createConnectedClient>["line"]) => void, string | undefined, number]>([
  ["an error that says nothing waits for the close", (line) => (line.fail(), line.drop("Going down")), "Going down", 0],
  ["an error that says nothing and no close", (line) => line.fail(), "Transport error", 250],
  ["an error that says something", (line) => line.fail("Network is unreachable"), "Network is unreachable", 0],
  ["a close without a word", (line) => line.drop(), undefined, 0],
])("%s", (_, lose, reason, afterMs) => {
  const { client, line } = createConnectedClient();
  const states: unknown[] = [];
  // Subscribing reports the current state at once, hence the leading "connected" in the expected
  // list.
  client.subscribeConnectionStatus((state) => states.push(state));
  lose(line);
  vi.advanceTimersByTime(afterMs);
  expect(states).toEqual([{ status: "connected" }, { status: "disconnected", ...(reason && { reason }) }]);
});

// Opening the line does not stop this timeout; the server info does.
test("a daemon that never introduces itself is given up after 15 seconds", () => {
  const { client, line } = createTestClient();
  void client.connect();
  line().open();
  vi.advanceTimersByTime(15_000);
  expect(line().closedWith).toEqual([1001, "Connection timed out"]);
  expect(client.lastError).toBe("Connection timed out");
});

// The failed hello must also stop the connect timer. Otherwise "Connection timed out" would
// replace "Mute" after 15 seconds.
test("a hello that cannot be sent is one loss, not a second when the time is up", () => {
  const { client, line } = createTestClient({ reconnect: { enabled: false } });
  client.connect().catch(() => {});
  line().send = () => {
    throw new Error("Mute");
  };
  line().open();
  vi.runAllTimers();
  expect(client.lastError).toBe("Mute");
});

// Each step of 25 seconds holds one ping: 10 seconds until it is sent and 15 until it is given up.
// The late pong sets the misses back to none, so the second step is a first miss again and the
// third ends the line.
test("two liveness pings in a row without an answer end the connection", async () => {
  const { client, line, lines } = createConnectedClient();
  const pings = () => line.frames.filter(({ type }) => type === "ping").length;
  await vi.advanceTimersByTimeAsync(10_000 + 15_000); // the first miss
  line.receive(JSON.stringify({ type: "pong" })); // late, but a sign of life
  await vi.advanceTimersByTimeAsync(10_000 + 15_000);
  expect([pings(), client.isConnected]).toEqual([2, true]);
  await vi.advanceTimersByTimeAsync(10_000 + 15_000);
  expect(line.closedWith).toEqual([1001, "Liveness check timed out"]);
  expect(client.lastError).toBe("Liveness check timed out (15000ms)");
  await vi.advanceTimersByTimeAsync(1500);
  expect(lines.length).toBe(2);
});

test("a silent line is given up although someone keeps measuring its latency", async () => {
  const { client, line } = createConnectedClient();
  // The measurement at 9 seconds goes out just before the first liveness ping would, at 10, and
  // the repeated ones keep that lead.
  await vi.advanceTimersByTimeAsync(9000);
  const measure = () => void client.measureLatency().catch(() => {});
  measure();
  setInterval(measure, 10_000);
  await vi.advanceTimersByTimeAsync(90_000);
  expect(line.closedWith).toEqual([1001, "Liveness check timed out"]);
});

// About 3.2 million characters are still on their way out. Without extra time for them, the
// verification would already fail after 3 seconds.
test("a line that may still carry a large message has time for it, and only for that", async () => {
  const { client, line } = createConnectedClient();
  client.sendAgentMessage("a", "x".repeat(32_000 * 100)).catch(() => {});
  client.ensureConnected({ verify: true });
  await vi.advanceTimersByTimeAsync(99_000);
  expect(client.isConnected).toBe(true);
  await vi.advanceTimersByTimeAsync(51_000);
  expect(line.closedWith).toEqual([1001, "Liveness check timed out"]);
});

test("whoever measures the latency while a ping is under way shares it", async () => {
  const { client, line } = createConnectedClient();
  // The second caller joins the ping of the first, so its own limit of 1 ms does not cut the wait
  // short: it gets 40 like the others.
  const measured = [client.livenessPing(), client.measureLatency({ timeoutMs: 1 }), client.measureLatency()];
  vi.advanceTimersByTime(40);
  line.receive(JSON.stringify({ type: "pong" }));
  expect(await Promise.all(measured)).toEqual([40, 40, 40]);
  expect(client.getLastLivenessRttMs()).toBe(40);
  expect(line.frames.filter(({ type }) => type === "ping").length).toBe(1);
});

// The second call finds a verification under way and sends no further ping. The new line is there
// as soon as the 3 seconds are over, without the usual 1500 ms before a retry.
test("a connection that fails to prove itself is replaced at once", async () => {
  const { client, line, lines } = createConnectedClient();
  client.ensureConnected({ verify: true });
  client.ensureConnected({ verify: true });
  expect(line.sent("ping").length).toBe(1);
  await vi.advanceTimersByTimeAsync(3000);
  expect(line.closedWith).toEqual([1001, "Connection verification failed"]);
  expect([lines.length, client.isConnecting]).toEqual([2, true]);
});

test("a client that was to connect once and is then kept comes back, also when its line was lost before that", () => {
  const { client, line, lines } = createConnectedClient({ reconnect: { enabled: false } });
  line.drop();
  vi.runAllTimers();
  expect(lines.length).toBe(1);
  // The line is already lost, so there is no later loss that could schedule the retry; the switch
  // itself has to.
  client.setReconnectEnabled(true);
  vi.advanceTimersByTime(1500);
  expect(lines.length).toBe(2);
});

// The first listener reconnects while the second has yet to hear of the loss. The second must
// still hear "disconnected" before "connecting".
test("what a listener does at a turn of the connection counts, and the others hear of both in order", () => {
  const { client, lines, line } = createTestClient();
  client.subscribeConnectionStatus(({ status }) => {
    if (status === "disconnected") client.ensureConnected();
  });
  const heard: string[] = [];
  client.subscribeConnectionStatus(({ status }) => heard.push(status));
  void client.connect();
  line().introduce();
  line().drop();
  line().introduce();
  // Long enough for a retry after 1500 ms to show up as a third line, and too short for the first
  // liveness ping.
  vi.advanceTimersByTime(5000);
  expect([lines.length, client.isConnected]).toEqual([2, true]);
  expect(heard).toEqual(["idle", "connecting", "connected", "disconnected", "connecting", "connected"]);
});

test("close ends everything, once and for good", async () => {
  const { client, line, lines } = createConnectedClient();
  const ping = client.ping();
  const measured = client.measureLatency();
  const states: string[] = [];
  client.subscribeConnectionStatus(({ status }) => states.push(status));
  await Promise.all([client.close(), client.close()]);
  await expect(ping).rejects.toThrow("Daemon client closed");
  await expect(measured).rejects.toThrow("Daemon client closed");
  await expect(client.connect()).rejects.toThrow("Daemon client is disposed");
  client.ensureConnected();
  // A timer left behind would keep working for a client that is closed.
  expect(vi.getTimerCount()).toBe(0);
  expect([line.closedWith, states, lines.length]).toEqual([[1000, "Client closed"], ["connected", "disposed"], 1]);
});

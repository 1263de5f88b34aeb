import { on, once } from "node:events";
import { mkdtemp, rm } from "node:fs/promises";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { buffer } from "node:stream/consumers";
import { afterAll, afterEach, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import { createDeferred } from "../../src/base/deferred.ts";
import { validateWSOutboundMessage, wrapSessionMessage, type WSHelloMessage } from "../../src/protocol/frames.ts";
import { CLIENT_CAPS } from "../../src/protocol/wire/client-capabilities.ts";
import {
  decodeFileTransferFrame,
  encodeFileTransferFrame,
  FileTransferOpcode,
  type FileTransferFrame,
} from "../../src/protocol/wire/file-transfer-frame.ts";
import { encodeMessagePart } from "../../src/protocol/wire/message-part-frame.ts";
import { startDaemon, type Daemon } from "../daemon.ts";
import { joinFamilies, messages } from "../handlers/messages.ts";
import { findVisitor } from "./allowed-request.ts";
import { Guesses } from "./guesses.ts";
import { Session } from "./session.ts";

let home: string;
let daemon: Daemon;

beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
  daemon = await startDaemon({ port: 0, dist: home, home });
});
afterEach(() => {
  Object.assign(daemon.host, { password: undefined, origins: undefined, faults: {}, messages });
  daemon.sessions.drop();
});
afterAll(async () => {
  await daemon.close();
  await rm(home, { recursive: true });
});

const hello: WSHelloMessage = {
  type: "hello",
  clientId: "test",
  clientType: "cli",
  protocolVersion: 1,
  capabilities: { [CLIENT_CAPS.ownedSubscriptions]: true },
};

/** A client that knows nothing but frames. */
async function open(protocols: string[] = [], headers = {}) {
  const socket = new WebSocket(`ws://127.0.0.1:${daemon.port}/ws`, protocols, { headers });
  const frames = on(socket, "message");
  await once(socket, "open");
  const closed = once(socket, "close").then(([code, reason]) => `${code} ${reason}`);

  async function next() {
    const { value } = await frames.next();
    const [data, isBinary] = value as [Buffer, boolean];
    if (isBinary) return decodeFileTransferFrame(data);
    const frame = validateWSOutboundMessage(JSON.parse(data.toString()));
    return frame.success && frame.data.type === "session" ? frame.data.message : frame;
  }
  const say = (frame: object) => socket.send(JSON.stringify(frame));
  return {
    socket,
    closed,
    next,
    say,
    ask: (message: { type: string; [field: string]: unknown }) => {
      say(wrapSessionMessage({ requestId: message.type, ...message }));
      return next();
    },
  };
}

/** A client that has been let in. */
async function enter(greeting: Partial<WSHelloMessage> = {}) {
  const client = await open();
  client.say({ ...hello, ...greeting });
  return { ...client, welcome: await client.next() };
}

const welcome = {
  type: "status",
  payload: { status: "server_info", features: { ownedSubscriptions: true, workspaceLabels: true } },
};

test.each<[string, Partial<WSHelloMessage>, string[], object]>([
  ["in its hello", { auth: { kind: "password", password: "pässword 1" } }, [], {}],
  ["as a subprotocol", {}, ["other", "ruvak.bearer.p1"], {}],
  ["as a header", {}, [], { Authorization: "Bearer p1" }],
])("lets a client in that has the password %s", async (_where, greeting, protocols, headers) => {
  daemon.host.password = greeting.auth ? "pässword 1" : "p1";
  const client = await open(protocols, headers);
  client.say({ ...hello, ...greeting });
  expect(await client.next()).toMatchObject(welcome);
});

test.each<[Partial<WSHelloMessage>, string, string]>([
  [{}, "password_required", "Password required"],
  [{ auth: { kind: "password", password: "p" } }, "incorrect_password", "Incorrect password"],
  [{ protocolVersion: 2 }, "incompatible_protocol", "Incompatible protocol version"],
])("refuses %o as %s, and hangs up", async (greeting, reason, closeReason) => {
  daemon.host.password = "p1";
  const client = await enter(greeting);
  expect(client.welcome).toMatchObject({ data: { type: "hello.rejected", reason, accepts: ["password"] } });
  expect(await client.closed).toBe(`1008 ${closeReason}`);
});

test("hangs up on a client that doesn't say hello first", async () => {
  const client = await open();
  client.say(wrapSessionMessage({ type: "ping", requestId: "1" }));
  expect(await client.closed).toBe("1008 Say hello first");
});

test("hangs up on a client that sends more than a hello before it is let in", async () => {
  const { say, closed } = await open();
  say({ ...hello, clientId: "test".repeat(100_000) });
  expect(await closed).toBe("1006 ");
});

test("after a wrong password the next has to wait, also on another line", async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  vi.advanceTimersByTime(1000); // for what the tests before have guessed
  daemon.host.password = "p1";
  await enter({ auth: { kind: "password", password: "p2" } });
  const { say, next } = await open();
  say({ ...hello, auth: { kind: "password", password: "p1" } });
  say({ type: "ping" });
  expect(await next()).toMatchObject({ data: { type: "pong" } });
  vi.advanceTimersByTime(1000);
  expect(await next()).toMatchObject(welcome);
});

test.each([
  ["192.0.2.1", "::ffff:192.0.2.1", true],
  ["192.0.2.2", "192.0.2.3", false],
  ["2001:db8::1", "2001:db8:0:0:5:6:7:8", true],
  ["2001:db8:0:1::1", "2001:db8:0:2::1", false],
])("who guesses at %s makes those at %s wait: %s", async (guessing, coming, waits) => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  daemon.host.password = "p1";
  const door = new WebSocketServer({ port: 0 });
  onTestFinished(() => door.close());
  door.on("connection", (socket, { url = "" }) =>
    daemon.sessions.open({ socket, visitor: "own", address: url.slice(1) }),
  );
  const say = async (address: string, password: string, frame?: object) => {
    const socket = new WebSocket(`ws://127.0.0.1:${(door.address() as AddressInfo).port}/${address}`);
    await once(socket, "open");
    socket.send(JSON.stringify({ ...hello, auth: { kind: "password", password } }));
    if (frame) socket.send(JSON.stringify(frame));
    const [answer] = (await once(socket, "message")) as [Buffer];
    return JSON.parse(answer.toString()) as { type: string };
  };
  expect(await say(guessing, "p2")).toMatchObject({ type: "hello.rejected" });
  expect(await say(coming, "p1", { type: "ping" })).toMatchObject({ type: waits ? "pong" : "session" });
});

test("the log has one short line for each hello, whatever the client calls itself", async () => {
  daemon.host.password = "p1";
  await enter({ clientId: `a\n2026 \u001b[31mb\u202e came in${"!".repeat(9000)}` });
  const line = daemon.host.log.lines.at(-1)!;
  expect(line).toMatch(/Z a 2026 \[31mb came in!+ was refused: password_required$/);
  expect(line.length).toBeLessThan(150);
});

test.each([
  [{ host: "127.0.0.1:6767" }, "own"],
  [{ host: "[::1]:6767", origin: "http://127.0.0.1:6767" }, "own"],
  [{ host: "localhost:6767", origin: "http://127.0.0.1:8081" }, "own"],
  [{ host: "localhost:6767", origin: "http://localhost:8082" }, "stranger"],
  [{ host: "localhost:6767", origin: "https://example.com" }, "stranger"],
  [{ host: "localhost:6767", origin: "null" }, "stranger"],
  [{ host: "localhost:6767", origin: "http://localhost.example.com" }, "stranger"],
  [{ host: "example.com:6767", origin: "http://example.com:6767" }, undefined],
  [{}, undefined],
])("a request with %o comes from: %s", (headers, visitor) => {
  const origins = ["http://localhost:8081"];
  expect(findVisitor({ headers }, { origins, password: "p1" })).toBe(visitor);
  expect(findVisitor({ headers }, { origins })).toBe(visitor === "own" ? "own" : undefined);
});

test.each([
  [{ host: "192.168.1.20:6767" }, "own"],
  [{ host: "box.local:6767", origin: "http://box.local:6767" }, "own"],
  [{ host: "box.evil:6767" }, undefined],
])("a daemon that other machines reach takes %o for: %s", (headers, visitor) => {
  const entrance = { password: "p1", isOpenToOthers: true, hostnames: ["box.local"] };
  expect(findVisitor({ headers }, entrance)).toBe(visitor);
});

test("a page from elsewhere gets no socket, or one for the password alone", async () => {
  const page = { Origin: "http://localhost:1" };
  await expect(open([], page)).rejects.toThrow("403");
  daemon.host.password = "p1";
  const client = await open([], page);
  daemon.host.password = undefined;
  client.say(hello);
  expect(await client.next()).toMatchObject({ data: { reason: "password_required" } });
});

test("answers signs of life, and refuses what it can't do in a way that the client can tell apart", async () => {
  const { say, next, ask } = await enter();
  say({ type: "ping" });
  expect(await next()).toMatchObject({ data: { type: "pong" } });
  expect(await ask({ type: "ping", clientSentAt: 5 })).toMatchObject({
    payload: { requestId: "ping", clientSentAt: 5 },
  });

  const unknown = { type: "rpc_error", payload: { code: "unknown_schema" } };
  expect(await ask({ type: "loop/list" })).toMatchObject(unknown);
  expect(await ask({ type: "from.the.future.request" })).toMatchObject(unknown);
  const type = "workspace.label.delete.request";
  expect(await ask({ type, name: ["secret"] })).toEqual({
    type: "rpc_error",
    payload: { requestId: type, requestType: type, error: expect.not.stringContaining("secret") },
  });
});

const assign = (name: string) => ({
  type: "workspace.label.assignment.set.request",
  workspaceId: "w",
  label: { name, color: "sky" },
  assigned: true,
});

test("news of a subscription come after the answer that names it, and end with its release", async () => {
  const watcher = await enter();
  const other = await enter();
  const delay = createDeferred();
  daemon.host.faults.beforeAnswer = ({ type }) => (type === "workspace.label.list.request" ? delay.promise : undefined);
  watcher.say(wrapSessionMessage({ type: "workspace.label.list.request", requestId: "1", subscribe: {} }));
  await other.ask(assign("one"));
  delay.resolve();
  const list = await watcher.next();
  const { subscriptionId } = (list as { payload: { subscriptionId: string } }).payload;
  expect(list).toMatchObject({ payload: { requestId: "1", labels: [] } });
  const news = { type: "workspace.label.update", payload: { subscriptionId, label: { name: "one" }, seq: 1 } };
  expect(await watcher.next()).toMatchObject(news);

  await watcher.ask({ type: "subscription.release.request", subscriptionId });
  await other.ask(assign("two"));
  expect(await watcher.ask({ type: "ping" })).toMatchObject({ type: "pong" });
});

const metadata = { mime: "text/plain", size: 6, encoding: "binary", modifiedAt: "2026-01-01T00:00:00.000Z" };
const { FileBegin, FileChunk, FileEnd } = FileTransferOpcode;
const uploaded = vi.fn<(outcome: unknown) => void>();
const files = joinFamilies([
  messages,
  {
    handlers: {
      async file_explorer_request(_message, { sendFile }) {
        await sendFile(metadata, [Buffer.from("abc"), Buffer.from("def")]);
        return undefined;
      },
      async "file.upload.request"(_message, { upload }) {
        uploaded(await buffer(upload!).then(String, (error: Error) => error.message));
        return { file: null, error: null };
      },
    },
  },
]);

test.each([
  ["whole", undefined, "abcdef"],
  ["cut short when that is asked for", 4, "abcd"],
])("sends a file %s", async (_how, cutFilesAt, content) => {
  Object.assign(daemon.host, { messages: files, faults: { cutFilesAt } });
  const { say, next } = await enter();
  say(wrapSessionMessage({ type: "file_explorer_request", requestId: "f", cwd: "/", mode: "file" }));
  expect(await next()).toEqual({ opcode: FileBegin, requestId: "f", metadata });
  const chunks = [await next(), await next()] as Extract<FileTransferFrame, { payload: Uint8Array }>[];
  expect(Buffer.concat(chunks.map(({ payload }) => payload)).toString()).toBe(content);
  expect(await next()).toEqual({ opcode: FileEnd, requestId: "f" });
});

test("takes in a file, and tells a whole one from one whose sender went away", async () => {
  daemon.host.messages = files;
  const { say, next, socket } = await enter();
  const upload = (requestId: string) => {
    say(
      wrapSessionMessage({
        type: "file.upload.request",
        requestId,
        fileName: "a",
        mimeType: "b",
        size: 3,
        modifiedAt: "",
      }),
    );
    socket.send(encodeFileTransferFrame({ opcode: FileBegin, requestId, metadata }));
    socket.send(encodeFileTransferFrame({ opcode: FileChunk, requestId, payload: Buffer.from("abc") }));
  };
  upload("one");
  socket.send(encodeFileTransferFrame({ opcode: FileEnd, requestId: "one" }));
  expect(await next()).toMatchObject({ type: "file.upload.response", payload: { requestId: "one" } });
  upload("two");
  socket.close();
  await vi.waitFor(() => expect(uploaded.mock.calls).toEqual([["abc"], [expect.stringContaining("went away")]]));
});

test("joins the parts of a long message around what comes in between, and hangs up when they have no end", () => {
  const send = vi.fn<(frame: string | Uint8Array) => void>();
  const close = vi.fn<(code: number) => void>();
  const session = new Session(
    daemon.host,
    { send, close, whenRead: (call) => call() },
    { needsPassword: false, guesses: new Guesses() },
  );
  onTestFinished(() => session.end());
  const say = (payload: string, isLast = false) =>
    session.receive(encodeMessagePart({ isLast, payload: Buffer.from(payload) }));
  say("Before the hello");
  session.receive(JSON.stringify(hello));
  send.mockClear();
  say('{"type":');
  session.receive('{"type":"ping"}');
  say('"ping"}', true);
  expect(send.mock.calls.map(([frame]) => frame)).toEqual(['{"type":"pong"}', '{"type":"pong"}']);
  for (let count = 0; count < 110_000 && close.mock.calls.length === 0; count += 1) say("");
  expect(close.mock.calls).toEqual([[1009, "The message is too long"]]);
});

test("plays an old daemon, a silent one and a lost connection", async () => {
  const { faults } = daemon.host;
  faults.withoutFeatures = true;
  const { welcome: info, ask, say, socket, closed } = await enter();
  expect(info).toMatchObject({ payload: { features: {} } });

  faults.stalled = true;
  say({ type: "ping" });
  socket.ping(); // The socket itself still answers, after what came before.
  await once(socket, "pong");
  faults.stalled = false;
  expect(await ask({ type: "ping" })).toMatchObject({ payload: { requestId: "ping" } });

  daemon.sessions.drop();
  expect(await closed).toBe("1006 ");
});

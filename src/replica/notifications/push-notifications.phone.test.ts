/*
 * Drives the registering and revoking of push tokens against a faked phone: the Expo modules and
 * the key-value store are replaced, while the session store is the real one. The fakes read one
 * shared object whenever they are called, so a test sets permission or token there before it
 * starts the code. Every test begins with a running agent on the host, because the code waits for
 * one before it asks for permission.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient, createTestClient } from "../../../tests/fakes/daemon-line";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { createMemoryStore } from "../../../tests/fakes/memory-store";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { sessionStore } from "@/session/session-store";
import { revokePushNotifications, startPushNotifications } from "./push-notifications";

/**
 * Mock factories are moved above the imports, so what they read must be hoisted too. The store
 * starts as a bare object since createMemoryStore is not loaded at that point; beforeEach puts a
 * usable one in.
 */
const phone = vi.hoisted(() => ({
  store: {} as ReturnType<typeof createMemoryStore>,
  granted: true,
  token: "token-1",
  asked: 0,
}));

vi.mock("@/device/key-value-store", () => ({
  // A getter, so that each access finds the store of the current test and not the first
  // placeholder.
  get keyValueStore() {
    return phone.store;
  },
}));
vi.mock("expo-constants", () => ({
  default: { easConfig: { projectId: " " }, expoConfig: { extra: { eas: { projectId: "ruvak" } } } },
}));
vi.mock("expo-notifications", () => ({
  AndroidImportance: {},
  setNotificationChannelAsync: async () => null,
  getPermissionsAsync: async () => ({ granted: false, canAskAgain: true }),
  requestPermissionsAsync: async () => ({ granted: phone.granted, asked: (phone.asked += 1) }),
  getExpoPushTokenAsync: async ({ projectId }: { projectId: string }) => ({ data: projectId && phone.token }),
}));

const key = "@ruvak:push-token:host";
/**
 * Lets the chain of already resolved promises run out: setImmediate fires after pending
 * microtasks.
 */
const settled = () => new Promise(setImmediate);

const { initializeSession, clearSession, setAgents } = sessionStore.getState();
const agent = normalizeAgentSnapshot(createAgentSnapshot({ id: "a", status: "running" }), "host");
const work = () => setAgents("host", new Map([["a", agent]]));

beforeEach(() => {
  clearSession("host");
  initializeSession("host", null);
  work();
  Object.assign(phone, { store: createMemoryStore(), granted: true, token: "token-1", asked: 0 });
});

test("a host learns the token with every connection until it is stopped", async () => {
  const { client, line, lines } = createTestClient();
  const stop = startPushNotifications({ client, serverId: "host" });
  // The token has to be there before the first connection, as a connection without one registers
  // nothing.
  await settled();
  const connect = () => {
    void client.connect();
    line().introduce();
    line().drop();
  };
  connect();
  connect();
  stop();
  connect();
  expect(lines.map((each) => each.sent("register_push_token").map(({ token }) => token))).toEqual([
    ["token-1"],
    ["token-1"],
    [],
  ]);
  expect(phone.store.entries.get(key)).toBe("token-1");
});

test("a person is asked when there is something to tell them", async () => {
  setAgents("host", new Map());
  const { client, line } = createConnectedClient();
  startPushNotifications({ client, serverId: "host" });
  await settled();
  expect(phone.asked).toBe(0);
  work();
  await settled();
  expect([phone.asked, line.sent("register_push_token").length]).toEqual([1, 1]);
});

// The stored " token-0 " is trimmed when read, so "token-0" can still be sent, while the entry
// keeps its spaces because nothing is written on that path.
test.each([
  { name: "an empty answer leaves the stored token", change: { token: " " }, sent: 1, stored: " token-0 " },
  { name: "without permission the stored token goes", change: { granted: false }, sent: 0, stored: undefined },
])("$name", async ({ change, sent, stored }) => {
  Object.assign(phone, change);
  phone.store.entries.set(key, " token-0 ");
  const { client, line } = createConnectedClient();
  startPushNotifications({ client, serverId: "host" });
  await settled();
  expect(line.sent("register_push_token")).toHaveLength(sent);
  expect(phone.store.entries.get(key)).toBe(stored);
});

test.each([
  [true, 1],
  [undefined, 0],
])("a removed host is asked to forget the token if it can: %s", async (pushTokenRevocation, asked) => {
  phone.store.entries.set(key, "token-1");
  const { client, line } = createConnectedClient({}, { pushTokenRevocation });
  // The host refuses, which must end in one logged error and still let the local token be removed.
  line.answer("rpc_error", { error: "no", requestType: "push.unregister.request" });
  const log = vi.spyOn(console, "error").mockReturnValue();
  await revokePushNotifications({ client, serverId: "host" });
  expect([line.sent("push.unregister.request").length, log.mock.calls.length]).toEqual([asked, asked]);
  expect(phone.store.entries.size).toBe(0);
  log.mockRestore();
});

import { afterEach, expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

// Over a real socket that does what a bad line does.

const local = prepareLocalDaemon();
afterEach(() => void vi.useRealTimers());

test("connects with a password, and learns who the host is", async () => {
  local.daemon.host.password = "s3cret";
  const client = local.createClient({ password: "s3cret" });
  await client.connect();
  expect(client.getLastServerInfoMessage()).toMatchObject({ serverId: local.daemon.host.identity.serverId });
  expect(await client.measureLatency()).toBeGreaterThan(0);
});

test("a wrong password ends the attempt, and no other follows", async () => {
  local.daemon.host.password = "s3cret";
  const client = local.createClient({ password: "other" });
  await expect(client.connect()).rejects.toMatchObject({ reason: "incorrect_password" });
  expect(client.getConnectionState()).toEqual({ status: "disconnected", reason: "Incorrect password" });
});

test("a request that is cut off fails, is not sent again, and the client comes back", async () => {
  const client = await local.connect();
  const requests: string[] = [];
  local.daemon.host.faults.beforeRequest = ({ type }) => {
    requests.push(type);
    if (requests.length === 1) local.daemon.sessions.drop();
  };
  await expect(client.ping()).rejects.toMatchObject({ code: "DAEMON_CONNECTION_LOST" });
  await client.connect();
  await client.ping();
  expect(requests).toEqual(["ping", "ping"]);
});

test("a subscription whose first snapshot is lost with the line gets it on the next", async () => {
  const client = await local.connect();
  local.daemon.host.faults.beforeAnswer = () => {
    delete local.daemon.host.faults.beforeAnswer;
    local.daemon.sessions.drop();
  };
  const subscription = client.observeEvents(["project.update"]);
  const snapshot = new Promise((resolve) => subscription.subscribe({ snapshot: resolve, update() {} }));
  await expect(subscription.ready).rejects.toMatchObject({ code: "DAEMON_CONNECTION_LOST" });
  expect(await snapshot).toMatchObject({ subscriptionId: subscription.subscriptionId });
  await subscription.release();
});

test("a daemon that has fallen silent is left, and found again when it speaks", async () => {
  const client = await local.connect();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  local.daemon.host.faults.stalled = true;
  client.ensureConnected({ verify: true });
  await Promise.all([
    expect(client.ping({ timeoutMs: 60_000 })).rejects.toThrow("Timeout waiting for message (3000ms)"),
    vi.advanceTimersByTimeAsync(3000),
  ]);
  expect(client.isConnecting).toBe(true);
  local.daemon.host.faults.stalled = false;
  await client.connect();
  await client.ping();
});

test.each([
  ["old", true, true],
  ["updated meanwhile", true, undefined],
  ["set back meanwhile", undefined, true],
] as const)("an agent is followed from one line to the next on a host that is %s", async (_, before, after) => {
  const { faults } = local.daemon.host;
  faults.withoutFeatures = before;
  const client = await local.connect();
  const agent = await client.createAgent({ provider: "claude", cwd: local.home });
  const heard: (number | undefined)[] = [];
  const following = client.subscribeAgentTimeline(agent.id, (event) => {
    if (event.type === "agent_stream" && event.payload.event.type === "timeline") heard.push(event.payload.seq);
  });
  await following.ready;
  for (const withoutFeatures of [before, after]) {
    faults.withoutFeatures = withoutFeatures;
    const lost = new Promise<void>((resolve) => {
      client.subscribeConnectionStatus(({ status }) => status === "disconnected" && resolve());
    });
    local.daemon.sessions.drop();
    await lost;
    await client.connect();
    await client.sendAgentMessage(agent.id, "Hello");
    await client.waitForFinish(agent.id);
  }
  const { maxSeq } = (await client.fetchAgentTimeline(agent.id)).window;
  expect(heard).toEqual(Array.from({ length: maxSeq }, (_row, index) => index + 1));
});

import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { createReadStream } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { promisify } from "node:util";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { DaemonClient } from "../src/client/daemon-client.ts";
import type { AgentTimelineItem } from "../src/protocol/timeline-items.ts";
import { findFreePort } from "../tests/find-free-port.ts";
import { readTimeline } from "../tests/read-timeline.ts";

let home: string;
beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), "ruvak-"));
});
afterAll(() => rm(home, { recursive: true }));

function run(port: number, settings: Record<string, string> = {}) {
  const daemon = spawn("node", [join(import.meta.dirname, "main.ts")], {
    env: { ...process.env, RUVAK_PORT: String(port), RUVAK_HOME: home, RUVAK_SPEED: "Infinity", ...settings },
    stdio: ["ignore", "pipe", "pipe"],
  });
  onTestFinished(() => void daemon.kill());
  return daemon;
}

async function runWithClient(settings?: Record<string, string>) {
  const daemon = run(0, settings);
  return { daemon, client: await connectWhenReady(daemon) };
}

/** To a worker that is about to say where it can be reached. */
async function connectWhenReady({ stdout }: ReturnType<typeof run>): Promise<DaemonClient> {
  const [line] = (await once(stdout, "data")) as [Buffer];
  const client = new DaemonClient({ url: `ws:${/\/\/\S+/.exec(line.toString())?.[0]}/ws`, clientId: "test" });
  await client.connect();
  return client;
}

test("prints its address, serves it, and ends on a signal", async () => {
  const daemon = run(0);
  const [line] = (await once(daemon.stdout, "data")) as [Buffer];
  const address = /http:\S+/.exec(line.toString())?.[0];
  expect((await fetch(`${address}/missing.js`)).status).toBe(404);
  daemon.kill();
  expect(await once(daemon, "exit")).toEqual([0, null]);
});

test("says in one sentence that its port is taken", async () => {
  const other = createServer().listen(0, "127.0.0.1");
  await once(other, "listening");
  const daemon = run((other.address() as AddressInfo).port);
  expect(await text(daemon.stderr)).toMatch(/^Port \d+ is in use\. .*\n$/);
  other.close();
});

test("says in one sentence that another daemon is at work on the same data, which goes on", async () => {
  const { daemon, client } = await runWithClient();
  expect(await text(run(0).stderr)).toMatch(/^The daemon could not start: another one, on port \d+, .*\n$/);
  expect(client.isConnected).toBe(true);
  await client.close();
  daemon.kill();
  await once(daemon, "exit");
});

test.each([
  ["restart", (client: DaemonClient) => client.restartServer()],
  ["update", (client: DaemonClient) => client.updateDaemon()],
])("another worker takes over when a client asks for that: %s", async (how, ask) => {
  const port = await findFreePort();
  const daemon = run(port, how === "update" ? { RUVAK_OLDER_VERSION: "0.0.1" } : undefined);
  await once(daemon.stdout, "data");
  const client = new DaemonClient({
    url: `ws://127.0.0.1:${port}/ws`,
    clientId: "test",
    reconnect: { baseDelayMs: 1 },
  });
  await client.connect();
  const before = await client.getDaemonStatus();
  const isReady = once(daemon.stdout, "data");
  await ask(client);
  await isReady;
  await client.connect();
  const after = await client.getDaemonStatus();
  expect(after.serverId).toBe(before.serverId);
  expect(after.pid).not.toBe(before.pid);
  expect([before.version === "0.0.1", after.version === "0.0.1"]).toEqual([how === "update", false]);
  expect(client.getLastServerInfoMessage()?.features).not.toHaveProperty("daemonSelfUpdate", true);
  await client.close();
  daemon.kill();
  expect(await once(daemon, "exit")).toEqual([0, null]);
});

test("a worker that is killed gets a successor, and the agents that it leaves behind end first", async () => {
  const pipe = join(home, "pipe");
  await promisify(execFile)("mkfifo", [pipe]);
  // It ends when the agent, which holds the other end and minds nothing, is gone.
  const held = createReadStream(pipe);
  const agent = join(home, "stubborn-agent");
  await writeFile(agent, `#!/bin/sh\nexec 3> ${pipe}; echo At work >&3; sleep 1000`, { mode: 0o755 });
  const { daemon, client } = await runWithClient({ RUVAK_AGENT: agent, RUVAK_FOLDER: home });
  const { entries } = await client.fetchAgents();
  await client.sendAgentMessage(entries[0]!.agent.id, "Hello");
  await once(held, "data");
  const { pid } = await client.getDaemonStatus();
  const ends = [connectWhenReady(daemon), once(held, "end")] as const;
  process.kill(pid, "SIGKILL");
  const [next] = await Promise.all(ends);
  expect((await next.getDaemonStatus()).pid).not.toBe(pid);
  await Promise.all([client.close(), next.close()]);
  daemon.kill();
  expect(await once(daemon, "exit")).toEqual([0, null]);
});

test("what clients were told outlives a daemon that is killed", async () => {
  const { daemon, client } = await runWithClient();
  const { id } = await client.createAgent({ provider: "scripted", cwd: home });
  const heard: { seq: number | undefined; item: AgentTimelineItem }[] = [];
  const following = client.subscribeAgentTimeline(id, ({ payload }) => {
    if ("event" in payload && payload.event.type === "timeline")
      heard.push({ seq: payload.seq, item: payload.event.item });
  });
  await following.ready;
  const { epoch } = await client.fetchAgentTimeline(id);
  const { pid } = await client.getDaemonStatus();
  await client.sendAgentMessage(id, "/handbook");
  await vi.waitFor(() => expect(heard.length).toBeGreaterThan(100));
  await client.sendAgentMessage(id, "Hello", { messageId: "last" });
  process.kill(pid, "SIGKILL");
  await client.close();

  const next = await connectWhenReady(daemon);
  const held = await next.fetchAgentTimeline(id, { projection: "canonical" });
  expect(held.epoch).toBe(epoch);
  expect(heard.map(({ seq }) => seq)).toEqual(heard.map((_, index) => index + 1));
  expect(readTimeline(held.entries).startsWith(readTimeline(heard))).toBe(true);
  expect(held.entries).toContainEqual(
    expect.objectContaining({ item: expect.objectContaining({ clientMessageId: "last" }) }),
  );
  await next.close();
  daemon.kill();
  await once(daemon, "exit");
});

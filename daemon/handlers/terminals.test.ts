import { writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import type { SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
let client: DaemonClient;
beforeEach(async () => {
  client = await local.connect();
});

/** Runs a shell command in a terminal of its own. */
async function run(script: string) {
  const { terminal } = await client.createTerminal(local.home, "Build", undefined, {
    command: "/bin/sh",
    args: ["-c", script],
    size: { rows: 5, cols: 40 },
  });
  return terminal!.id;
}

/** Looks at a terminal from now on. */
function look(terminalId: string, by = client, restore?: { mode: "live" | "visible-snapshot" | "full-snapshot" }) {
  const seen = { types: new Set<string>(), text: "" };
  const stream = by.observeTerminal(
    terminalId,
    (message) => {
      seen.types.add(message.type);
      const isText = "data" in message;
      seen.text += isText
        ? String(Buffer.from(message.data))
        : message.state.grid
            .flat()
            .map(({ char }) => char)
            .join("");
    },
    { restore },
  );
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  stream.subscribe({ snapshot() {}, update: updates });
  const shows = (text: string) => vi.waitFor(() => expect(seen.text).toContain(text));
  return { ...stream, seen, updates, shows };
}

test("what is typed reaches the program, and what it says everyone who looks, until it ends", async () => {
  const id = await run("stty -echo; echo ready; read name; echo Hello, $name; exec cat");
  const first = look(id);
  await first.ready;
  await first.shows("ready");
  client.sendTerminalInput(id, { type: "input", data: "Ana\r" });
  await first.shows("Hello, Ana");
  const capture = await client.captureTerminal(id, { start: 1 });
  expect(capture).toMatchObject({ lines: expect.arrayContaining(["Hello, Ana"]), totalLines: 5 });

  const other = look(id, await local.connect(), { mode: "full-snapshot" });
  await other.shows("Hello, Ana");
  expect(other.seen.types).toEqual(new Set(["restore"]));
  expect(await client.killTerminal(id)).toMatchObject({ success: true });
  await vi.waitFor(() => expect(other.updates.mock.lastCall?.[0].type).toBe("terminal_stream_exit"));
  await expect(look(id).ready).rejects.toThrow("This terminal has ended.");
});

test("a program that does not hear that its terminal is closed is ended before the daemon is", async () => {
  await look(await run("trap '' HUP; echo ready; read name")).shows("ready");
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const kill = vi.spyOn(process, "kill");
  onTestFinished(() => {
    vi.useRealTimers();
    kill.mockRestore();
  });
  const signals = () => kill.mock.calls.map(([, signal]) => signal);
  const ended = local.daemon.host.world.terminals.end().then(signals);
  await client.ping();
  vi.advanceTimersByTime(1000);
  expect(await ended).toEqual(["SIGHUP", "SIGKILL"]);
});

test("the list of a folder follows its terminals", async () => {
  const list = client.observeTerminals({ cwd: local.home });
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  list.subscribe({ snapshot() {}, update: updates });
  expect(await list.ready).toMatchObject({ terminals: [] });
  const id = await run("exec cat");
  await client.renameTerminal({ terminalId: id, title: "Tests" });
  const shown = { payload: { cwd: local.home, terminals: [{ id, name: "Build", title: "Tests" }] } };
  expect(updates.mock.lastCall?.[0]).toMatchObject(shown);
  expect((await client.listTerminals("/elsewhere")).terminals).toEqual([]);
  await client.killTerminal(id);
  await vi.waitFor(() => expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { terminals: [] } }));
  expect(await client.createTerminal("/no/such/folder")).toMatchObject({ terminal: null, error: expect.any(String) });
});

test.each([
  ["no-such-agent", "no-such-agent"],
  ["~/no-such-agent", join(homedir(), "no-such-agent")],
])("a terminal for a program that is not there says so: %s", async (command, program) => {
  const { terminal, error } = await client.createTerminal(local.home, "Chat", undefined, { command });
  expect({ terminal, error }).toEqual({ terminal: null, error: `There is no program "${program}" on this machine.` });
});

test("the size belongs to the window that claimed it last", async () => {
  const id = await run("while read line; do stty size; done");
  const other = await local.connect();
  const sizes = look(id);
  const resize = (by: DaemonClient, cols: number, intent: "claim" | "update") => {
    by.sendTerminalInput(id, { type: "resize", rows: 10, cols, intent });
    by.sendTerminalInput(id, { type: "input", data: "\r" });
  };
  resize(client, 50, "claim");
  await sizes.shows("10 50");
  resize(other, 60, "update");
  resize(other, 70, "claim");
  await sizes.shows("10 70");
  expect(sizes.seen.text).not.toContain("10 60");
  await client.killTerminal(id);
});

test("whoever looks on hears of a new size, and whoever is refused one of the old", async () => {
  const id = await run("exec cat");
  const other = await local.connect();
  const resize = (by: DaemonClient, cols: number, intent: "claim" | "update") =>
    by.sendTerminalInput(id, { type: "resize", rows: 10, cols, intent });
  const widths: Record<"own" | "others", number[]> = { own: [], others: [] };
  const follow = async (by: DaemonClient, seen: number[]) =>
    by.observeTerminal(id, (message) => {
      if ("state" in message) seen.push(message.state.cols);
    }).ready;
  await follow(client, widths.own);
  await follow(other, widths.others);
  await vi.waitFor(() => expect(widths).toEqual({ own: [40], others: [40] }));
  resize(client, 50, "claim");
  await vi.waitFor(() => expect(widths.others).toEqual([40, 50]));
  resize(other, 60, "update");
  await vi.waitFor(() => expect(widths.others).toEqual([40, 50, 50]));
  expect(widths.own).toEqual([40]);
  await client.killTerminal(id);
});

test("a terminal that rings while nobody looks calls for attention", async () => {
  const events = client.observeEvents(["terminal_attention_required"]);
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  const id = await run("printf '\\a'; exec cat");
  await vi.waitFor(() => expect(updates).toHaveBeenCalledOnce());
  expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { terminalId: id, reason: "needs_input" } });
  const find = async () => (await client.listTerminals()).terminals.find((terminal) => terminal.id === id);
  expect(await find()).toMatchObject({ activity: { state: "attention" } });
  await look(id, client, { mode: "visible-snapshot" }).ready;
  await vi.waitFor(async () => expect(await find()).toMatchObject({ activity: null }));
});

test("a workspace shows what its terminals want, until that is marked as read", async () => {
  const { workspace } = await client.openProject(local.home);
  const { id } = workspace!;
  const hasStatus = (status: string) =>
    vi.waitFor(() => expect(local.daemon.host.world.workspaces.describe(id).status).toBe(status));
  const { terminal } = await client.createTerminal(local.home, "Build", undefined, {
    command: "/bin/sh",
    args: ["-c", "printf '\\a'; exec cat"],
  });
  await hasStatus("needs_input");
  await client.clearWorkspaceAttention(id);
  await hasStatus("done");
  await client.killTerminal(terminal!.id);
});

/** An agent that asks whether its terminal listens, and then says whatever is typed, until that is nothing. */
const agentScript = String.raw`
stty -echo
printf '\033]7501;?\a'
read -rd '\\'
echo heard
while read -r report && [ "$report" ]; do printf "\a\033]7501;$report\a"; done`;

test("a terminal shows how its program says it is, for as long as that runs and the host's settings want it", async () => {
  const events = client.observeEvents(["terminal_attention_required"]);
  const alarms: unknown[] = [];
  events.subscribe({
    snapshot() {},
    update: (event) => event.type === "terminal_attention_required" && alarms.push(event.payload.reason),
  });
  await events.ready;
  vi.stubEnv("HOME", local.home); // Where the host puts plugins for agents that are installed.
  onTestFinished(() => void vi.unstubAllEnvs());
  await client.patchDaemonConfig({ enableTerminalAgentHooks: true });
  await writeFile(join(local.home, "agent.sh"), agentScript);
  const { terminal } = await client.createTerminal(local.home, "Agent", undefined, { command: "/bin/bash" });
  const { id } = terminal!;
  const shows = (state: string | undefined, attentionReason: string | null = null) =>
    vi.waitFor(async () => {
      const { terminals } = await client.listTerminals();
      const activity = terminals.find((each) => each.id === id)!.activity;
      expect([activity?.state, activity?.attentionReason ?? null]).toEqual([state, attentionReason]);
    }, 3000);
  const type = (data: string) => client.sendTerminalInput(id, { type: "input", data });
  type("bash agent.sh\r");
  await vi.waitFor(async () => expect((await client.captureTerminal(id)).lines).toContain("heard"));
  type("state=blocked:kind=permission\r");
  await shows("attention", "needs_input");

  const watched = look(id);
  await watched.ready;
  await shows("attention"); // It still waits, but no longer calls.
  type("state=done\r");
  await shows(undefined);
  client.sendHeartbeat({
    deviceType: "web",
    focusedAgentId: null,
    focusedTerminalId: id,
    appVisible: false,
    lastActivityAt: new Date().toISOString(),
  });
  type("state=working\rstate=done\r");
  await shows("attention", "finished");
  expect(alarms).toEqual(["needs_input", "finished"]); // And the bell of the same moments adds nothing.

  type("state=working\r");
  await shows("working");
  type("\r"); // Ends it without a word.
  await shows(undefined);
  await client.patchDaemonConfig({ enableTerminalAgentHooks: false });
  type("printf '\\033]7501;state=working\\a'; echo over; sleep 9\r");
  await watched.shows("over\r\n");
  await shows(undefined);
  await client.killTerminal(id);
});

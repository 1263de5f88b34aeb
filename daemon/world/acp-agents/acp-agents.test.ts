import { mkdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../../src/client/daemon-client.ts";
import { PARENT_AGENT_ID_LABEL } from "../../../src/protocol/agent-labels.ts";
import type { AgentTimelineItem } from "../../../src/protocol/timeline-items.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import { stoppedMarks } from "./describe-prompt.ts";

const local = prepareLocalDaemon();
const program = join(import.meta.dirname, "../../../tests/small-agent/small-agent.ts");
const listener = join(import.meta.dirname, "../../../tests/small-agent/listening-agent.ts");
let client: DaemonClient;
let cwd: string;
beforeEach(async () => {
  client = await local.connect();
  cwd = join(local.home, "work");
  await mkdir(cwd, { recursive: true });
  await writeFile(join(cwd, "notes.txt"), "Mind teh gap.\n");
});

async function makeAgent(flags: string[] = [], command = [process.execPath, program, ...flags]) {
  const provider = `small${flags.join("")}`;
  const override = { extends: "acp", label: "Small", command };
  await client.patchDaemonConfig({ providers: { [provider]: override } });
  return client.createAgent({ provider, cwd });
}

async function itemsOf(id: string): Promise<AgentTimelineItem[]> {
  return (await client.fetchAgentTimeline(id)).entries.map(({ item }) => item);
}

async function ask(id: string, text: string) {
  await client.sendAgentMessage(id, text);
  const { status, error, lastMessage, final } = await client.waitForFinish(id);
  return { status, error, lastMessage, final };
}

/** Has the agent go on until it is stopped. */
async function keepBusy(id: string): Promise<void> {
  await client.sendAgentMessage(id, "wait");
  const isHeard = async () => expect((await itemsOf(id)).at(-1)).toMatchObject({ text: "I wait." });
  await vi.waitFor(isHeard);
}

test("it reads, asks, edits and runs, and the conversation shows each", async () => {
  const { id } = await makeAgent();
  const { final } = await ask(id, "mend");
  const [question] = final!.pendingPermissions;
  expect(question).toMatchObject({ title: "Mend notes.txt?", detail: { type: "edit", newString: "Mind the gap.\n" } });
  expect(question?.actions?.map(({ label }) => label)).toEqual(["Mend it", "Leave it"]);
  const allow = (more: object) => client.respondToPermissionAndWait(id, question!.id, { behavior: "allow", ...more });
  await expect(allow({ updatedInput: { path: "other.txt" } })).rejects.toThrow("as it stands");
  await allow({ selectedActionId: "yes" });
  const { status, lastMessage } = await client.waitForFinish(id);
  expect([status, lastMessage]).toEqual(["idle", "The notes are **mended**."]);
  expect(await readFile(join(cwd, "notes.txt"), "utf8")).toBe("Mind the gap.\n");
  const items = await itemsOf(id);
  expect(items.map((item) => (item.type === "tool_call" ? `${item.detail.type} ${item.status}` : item.type))).toEqual([
    "user_message",
    "reasoning",
    "todo",
    "read completed",
    "edit completed",
    "shell completed",
    "assistant_message",
  ]);
  expect(items[5]).toMatchObject({ detail: { command: "cat notes.txt", output: "Mind the gap.\n", exitCode: 0 } });
  const agent = (await client.fetchAgent(id))?.agent;
  expect(agent).toMatchObject({ model: "small", currentModeId: "ask", capabilities: { supportsRewindFiles: false } });
});

test("a stop ends the turn and the program's work, and the next message is heard", async () => {
  const { id } = await makeAgent();
  await client.sendAgentMessage(id, "mend");
  await client.waitForFinish(id);
  await client.cancelAgent(id);
  expect((await client.fetchAgent(id))?.agent).toMatchObject({ status: "idle", pendingPermissions: [] });
  expect((await itemsOf(id)).at(-1)).toMatchObject({ type: "tool_call", status: "canceled" });
  await keepBusy(id);
  await client.sendAgentMessage(id, "And now?", { activeTurnBehavior: "interrupt" });
  expect((await client.waitForFinish(id)).lastMessage).toContain("0 secrets, heard And now?");
});

test("it hears a message while it is at work, and its turn lasts until both are answered", async () => {
  const { id } = await makeAgent();
  await keepBusy(id);
  await client.sendAgentMessage(id, "And now?", { activeTurnBehavior: "steer" });
  await vi.waitFor(async () =>
    expect((await itemsOf(id)).at(-1)).toMatchObject({ text: expect.stringContaining("heard And now") }),
  );
  expect((await client.fetchAgent(id))?.agent.activeTurn).toBeTruthy();
  await client.cancelAgent(id);
  expect((await ask(id, "Hello")).lastMessage).toContain("heard Hello");
});

test("the turn ends also where it takes the message in, and never answers it by itself", async () => {
  const { id } = await makeAgent(["--absorb"]);
  await keepBusy(id);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await client.sendAgentMessage(id, "Stop that", { activeTurnBehavior: "steer" });
  while (vi.getTimerCount() === 0 || (await itemsOf(id)).length < 4) await new Promise(setImmediate);
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  expect(await client.waitForFinish(id)).toMatchObject({ status: "idle", lastMessage: "Then: Stop that" });
});

test("what Claude does by itself when its turn is over has a turn of its own, also after a stop", async () => {
  const { id } = await makeAgent(["--options"]);
  const wakesUp = async () => {
    const { agents } = local.daemon.host.world;
    await vi.waitFor(() => {
      expect(agents.get(id).timeline.rows.at(-1)?.item).toMatchObject({ text: expect.stringMatching(/^I woke up/) });
      expect(agents.directory.get(id)?.activeTurn).toBeTruthy();
    });
    expect(await client.waitForFinish(id)).toMatchObject({
      status: "idle",
      lastMessage: "I woke up and heard nothing.",
    });
  };
  await ask(id, "nap");
  await wakesUp();
  await client.sendAgentMessage(id, "wait and nap");
  await vi.waitFor(async () => expect((await itemsOf(id)).at(-1)).toMatchObject({ text: "I wait." }));
  await client.cancelAgent(id);
  await wakesUp();
});

test("what it is told before the first word of that is a part of it, and is stopped with it", async () => {
  const { id } = await makeAgent(["--options"]);
  await ask(id, "doze");
  expect((await ask(id, "Hello")).lastMessage).toBe("I woke up and heard Hello.");
  await ask(id, "doze");
  await client.sendAgentMessage(id, "think");
  await client.cancelAgent(id);
  expect((await ask(id, "Again")).lastMessage).toContain(`${stoppedMarks.start} think ${stoppedMarks.end} Again,`);
});

test("a message that it does not take while it is at work waits, says so, and is heard after a stop", async () => {
  const { id } = await makeAgent(["--busy"]);
  await keepBusy(id);
  await client.sendAgentMessage(id, "Later", { activeTurnBehavior: "steer" });
  await vi.waitFor(async () => expect((await itemsOf(id)).at(-1)).toMatchObject({ type: "notification" }));
  await client.cancelAgent(id);
  expect((await client.waitForFinish(id)).lastMessage).toContain("heard Later");
});

test("a message that it drops for the next one, before it has begun with it, is heard when that is done", async () => {
  const { id } = await makeAgent(["--hasty"]);
  await ask(id, "Hello");
  await client.sendAgentMessage(id, "think");
  await client.sendAgentMessage(id, "And now?", { activeTurnBehavior: "steer" });
  expect((await client.waitForFinish(id)).lastMessage).toContain("heard think,");
  const answers = (await itemsOf(id)).flatMap((item) => (item.type === "assistant_message" ? item.text : []));
  expect(answers.map((text) => /heard ([^,]*)/.exec(text)?.[1])).toEqual(["Hello", "And now?", "think"]);
});

test("what it was told before its program was up goes along with the next message: what was stopped as no order", async () => {
  const { id } = await makeAgent();
  const restart = async () => {
    await local.restart();
    client = await local.connect();
  };
  await client.sendAgentMessage(id, "First");
  await client.sendAgentMessage(id, "then", { activeTurnBehavior: "interrupt" });
  expect((await client.waitForFinish(id)).lastMessage).toContain("heard First then,");
  await restart();
  await client.sendAgentMessage(id, "Change it");
  await client.cancelAgent(id);
  expect((await client.fetchAgent(id))?.agent.activeTurn).toBeNull();
  expect((await itemsOf(id)).at(-1)).toMatchObject({ message: expect.stringContaining("had heard this message") });
  await restart();
  const { start, end } = stoppedMarks;
  expect((await ask(id, "last")).lastMessage).toContain(`heard ${start} Change it ${end} last,`);
  expect((await ask(id, "Again")).lastMessage).toContain("heard Again,");
});

test("a message that comes in the middle of an answer is not heard with the call that belongs to it", async () => {
  const log = join(local.home, "heard.txt");
  const { id } = await makeAgent(["-listening"], [process.execPath, listener, log, "0", "0", "200", "step"]);
  const patience = { interval: 10, timeout: 20_000 };
  const isAt = (type: string) =>
    vi.waitFor(async () => expect((await itemsOf(id)).at(-1)).toMatchObject({ type }), patience);
  await client.sendAgentMessage(id, "First");
  await isAt("assistant_message");
  await client.sendAgentMessage(id, "then", { activeTurnBehavior: "steer" });
  await isAt("tool_call");
  await client.cancelAgent(id);
  await client.sendAgentMessage(id, "last");
  await vi.waitFor(async () => expect(await readFile(log, "utf8")).toContain("last"), patience);
  expect((await readFile(log, "utf8")).match(/First|then|last/g)).toEqual(["First", "then", "last"]);
});

test("a question goes when the agent has gone on without an answer, and the conversation says so", async () => {
  const { id } = await makeAgent();
  await ask(id, "mend");
  await client.sendAgentMessage(id, "Hello", { activeTurnBehavior: "steer" });
  const isOver = async () => expect((await client.fetchAgent(id))?.agent).toMatchObject({ status: "idle" });
  await vi.waitFor(isOver);
  expect(await itemsOf(id)).toContainEqual({
    type: "notification",
    level: "info",
    message: "The agent has gone on without your answer: Mend notes.txt?",
  });
});

test("where a no ends its turn, what it wanted to do has not been done", async () => {
  const { id } = await makeAgent(["--sulk"]);
  const { final } = await ask(id, "mend");
  await client.respondToPermissionAndWait(id, final!.pendingPermissions[0]!.id, { behavior: "deny" });
  expect((await client.waitForFinish(id)).status).toBe("idle");
  const [edit, notice] = (await itemsOf(id)).slice(-2);
  expect(edit).toMatchObject({ type: "tool_call", status: "canceled" });
  expect(notice).toMatchObject({ type: "notification", message: expect.stringContaining("did not allow") });
});

test("one that does not stop is ended, and taken up again for the next message", async () => {
  const { id } = await makeAgent(["--deaf"]);
  await keepBusy(id);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await client.cancelAgent(id);
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  expect((await ask(id, "Hello")).lastMessage).toContain("heard Hello");
});

test("one that would do what it is told after a stop, failure or limit only with the message after that is started anew", async () => {
  const { id } = await makeAgent(["--late"]);
  const { lastMessage } = await ask(id, "Hello");
  await keepBusy(id);
  await client.cancelAgent(id);
  expect((await ask(id, "Hello")).lastMessage).toBe(lastMessage);
  for (const cut of ["fail", "limit"]) {
    expect((await ask(id, cut)).lastMessage).toBe("I can't.");
    expect((await ask(id, "Hello")).lastMessage).toBe(lastMessage);
  }
  const notices = (await itemsOf(id)).flatMap((item) => (item.type === "notification" ? item.message : []));
  expect(notices.filter((notice) => notice.includes("whatever it had left running"))).toHaveLength(2);
  expect((await ask(id, "servers")).lastMessage).toContain("CronCreate"); // Nobody would see what it does then.
});

test("a stop ends one that would still do what it was told meanwhile, and the next message tells it that this was stopped", async () => {
  const { id } = await makeAgent(["--options"]);
  const [, pid] = /^session (\d+)/.exec((await ask(id, "Hello")).lastMessage!)!;
  await keepBusy(id);
  await client.sendAgentMessage(id, "think", { activeTurnBehavior: "steer" });
  await client.cancelAgent(id);
  await vi.waitFor(() => expect(() => process.kill(Number(pid), 0)).toThrow("ESRCH"));
  expect((await ask(id, "Again")).lastMessage).toContain(`${stoppedMarks.start} think ${stoppedMarks.end} Again,`);
});

test("one whose session has ended under it says so, and takes it up again for the next message", async () => {
  const { id } = await makeAgent(["--dazed"]);
  const { lastMessage } = await ask(id, "Hello");
  expect((await ask(id, "faint")).error).toContain("Send your message again");
  expect((await ask(id, "Hello")).lastMessage).toBe(lastMessage);
});

test("one that can't take a conversation up again is not reloaded, and its person hears once what it has forgotten", async () => {
  const { id } = await makeAgent(["--forget"]);
  await ask(id, "Hello");
  await expect(client.refreshAgent(id)).rejects.toThrow("would forget the conversation");
  await local.restart();
  client = await local.connect();
  for (const text of ["And now?", "Again"]) expect((await ask(id, text)).lastMessage).toContain(`heard ${text},`);
  const notices = (await itemsOf(id)).flatMap((item) => (item.type === "notification" ? item.message : []));
  expect(notices).toEqual([expect.stringContaining("knows nothing of what was said above")]);
});

test("one that never says a word is ended by a stop, and the next message starts what the host's settings name by then", async () => {
  const { id } = await makeAgent(["-silent"], [process.execPath, "--eval", "setInterval(() => {}, 1000)"]);
  await client.sendAgentMessage(id, "Hello");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  await client.cancelAgent(id);
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  await client.patchDaemonConfig({ providers: { "small-silent": { command: [process.execPath, program] } } });
  expect((await ask(id, "And now?")).lastMessage).toContain("And now?,");
});

test.each([
  ["resumes", []],
  ["loads", ["--load"]],
])("it %s its session after a restart, and nothing is told twice", async (_way, flags) => {
  const { id } = await makeAgent(flags);
  const first = await ask(id, "Hello");
  await client.setAgentModel(id, "large");
  await local.restart();
  client = await local.connect();
  await client.setAgentMode(id, "ask");
  const { runtimeInfo, persistence } = (await client.fetchAgent(id))!.agent;
  // By which the program knows it, also outside of the host.
  const ids = [runtimeInfo?.sessionId, persistence?.sessionId];
  expect(ids).toEqual([readSession(first.lastMessage!), readSession(first.lastMessage!)]);
  const second = await ask(id, "Hello");
  expect(second.lastMessage).toBe(first.lastMessage?.replace("small", "large"));
  expect(await itemsOf(id)).toHaveLength(4);
});

test("a conversation that somebody had with the program itself is listed, and goes on here with what was said", async () => {
  await makeAgent(["--load", "--new"]);
  const providerId = "small--load--new";
  const list = () => client.fetchRecentProviderSessions({ providers: [providerId] });
  expect((await list()).entries).toMatchObject([{ title: "Old notes", providerHandleId: "old" }]);
  const { id } = await client.importAgent({ providerId, providerHandleId: "old", cwd });
  expect(await itemsOf(id)).toMatchObject([{ text: "What was it?" }, { text: "This was said before." }]);
  await client.setAgentModel(id, "large");
  expect((await ask(id, "Hello")).lastMessage).toMatch(/^old, large/);
  expect(await list()).toMatchObject({ entries: [], filteredAlreadyImportedCount: 1 });
});

test("what it refuses or does not offer is refused to the person, and nothing changes", async () => {
  const { id } = await makeAgent(["--stubborn"]);
  await ask(id, "Hello");
  await expect(client.setAgentModel(id, "large")).rejects.toThrow("I stay as I am.");
  await expect(client.setAgentModel(id, "huge")).rejects.toThrow('There is no model "huge" here.');
  expect((await client.fetchAgent(id))?.agent.model).toBe("small");
});

test.each([
  ["takes", "-open", "huge"],
  ["does not take", "--stubborn", "small"],
])("it is asked for a model that the person has added, and %s it", async (_what, flag, taken) => {
  const { id, provider } = await makeAgent([flag]);
  await client.patchDaemonConfig({ providers: { [provider]: { additionalModels: [{ id: "huge", label: "Huge" }] } } });
  await client.setAgentModel(id, "huge");
  expect((await ask(id, "Hello")).lastMessage).toContain(`, ${taken}, `);
  const notices = (await itemsOf(id)).flatMap((item) => (item.type === "notification" ? item.message : []));
  const notice = 'The agent does not take the model "huge". It works with "small".';
  expect(notices).toEqual(taken === "huge" ? [] : [notice]);
});

test("a mode that it does not have is no secret, nor a mistake in what its provider is kept from", async () => {
  const { provider } = await makeAgent(["-mistaken"]);
  const { id } = await client.createAgent({ provider, cwd, modeId: "plan" });
  await ask(id, "Hello");
  const message = 'The agent does not have the mode "plan". It works in "ask".';
  expect(await itemsOf(id)).toContainEqual({ type: "notification", level: "warning", message });
  const later = await client.createAgent({ provider, cwd });
  await client.patchDaemonConfig({ providers: { [provider]: { disallowedTools: "Bash" } } });
  await expect(client.createAgent({ provider, cwd })).rejects.toThrow('a mistake in "disallowedTools"');
  expect((await ask(later.id, "Hello")).error).toContain('a mistake in "disallowedTools"');
});

const readSession = (words: string) => /^session \d+/.exec(words)![0];

test("a reload starts its program anew, with the conversation, unless it is at work", async () => {
  const { id } = await makeAgent();
  const before = (await ask(id, "Hello")).lastMessage!;
  const { command } = local.daemon.host.world.providers.findProgram("small")!;
  await client.patchDaemonConfig({ providers: { small: { command: [...command, "--busy"] } } });
  await client.refreshAgent(id);
  await keepBusy(id);
  await client.sendAgentMessage(id, "And now?", { activeTurnBehavior: "steer" });
  await vi.waitFor(async () => expect((await itemsOf(id)).at(-1)).toMatchObject({ type: "notification" }));
  await expect(client.refreshAgent(id)).rejects.toThrow("at work");
  await client.cancelAgent(id);
  expect(readSession((await client.waitForFinish(id)).lastMessage!)).toBe(readSession(before));
});

test("it asks a question, and hears the answer", async () => {
  const { id } = await makeAgent();
  const [question] = (await ask(id, "wonder")).final!.pendingPermissions;
  expect(question).toMatchObject({ kind: "question", input: { questions: [{ question: "Who are you?" }] } });
  const answers = { Name: "Ada" };
  await client.respondToPermissionAndWait(id, question!.id, { behavior: "allow", updatedInput: { answers } });
  const { lastMessage } = await client.waitForFinish(id);
  expect(JSON.parse(lastMessage!)).toEqual({ action: "accept", content: { name: "Ada" } });
});

test("what another agent does inside of it stands in a timeline of that one's own", async () => {
  const { id } = await makeAgent();
  await ask(id, "delegate");
  const [, call, answer, ...others] = await itemsOf(id);
  expect([answer, others]).toMatchObject([{ text: "I wait for it." }, []]);
  const actions = [{ index: 1, toolName: "Read", summary: "Read notes.txt" }];
  const detail = { type: "sub_agent", description: "Look", log: "It is read.", actions };
  expect(call).toMatchObject({ type: "tool_call", status: "completed", detail });
  const { subagents } = local.daemon.host.world.agents.get(id);
  await vi.waitFor(() => expect(subagents.descriptors).toMatchObject([{ description: "Look", status: "completed" }]));
  const [{ id: subagentId, toolCallId } = { id: "", toolCallId: null }] = subagents.descriptors;
  expect(toolCallId).toBe(call?.type === "tool_call" && call.callId);
  expect(subagents.get(subagentId)?.timeline.entries).toMatchObject([
    { item: { type: "user_message", text: "Read the notes." } },
    { item: { name: "Read", status: "completed" } },
  ]);
});

test("it has another agent of the host work for it, which can't do the same in turn", async () => {
  const { id } = await makeAgent(["--tools"]);
  const { agentId, ...helper } = JSON.parse((await ask(id, "hire")).lastMessage!);
  expect(helper).toEqual({ title: "Help", state: "done", answer: expect.stringContaining("heard Hello") });
  const { agent } = (await client.fetchAgent(agentId))!;
  expect(agent).toMatchObject({ labels: { [PARENT_AGENT_ID_LABEL]: id }, requiresAttention: false });
  expect((await ask(agentId, "hire")).lastMessage).toContain("heard hire");
  await client.archiveAgent(id);
  expect((await client.fetchAgent(agentId))?.agent.archivedAt).toBeTruthy();
});

test.each(["--claude", "--usual"])(
  "only Claude is told names in place of what nobody else may read: %s",
  async (flag) => {
    const { provider } = await makeAgent(["--tools", flag]);
    const mcpServers = {
      notes: { type: "http" as const, url: "http://secret.test/", headers: { Authorization: "secret ${MOOD}" } },
      own: { type: "stdio" as const, command: "notes", env: { KEY: "secret" } },
    };
    const env = { AGENT_TEXT_1: "its own", MOOD: "good" };
    const { id } = await client.createAgent({ provider, cwd, mcpServers, env });
    const { given, used } = JSON.parse((await ask(id, "servers")).lastMessage!);
    const [notes, own, { url }] = JSON.parse(used);
    const isClaude = flag === "--claude";
    expect([given.includes("secret"), given.includes(new URL(url).pathname)]).toEqual([!isClaude, !isClaude]);
    const value = isClaude ? "secret good" : "secret ${MOOD}";
    expect(notes).toMatchObject({ url: "http://secret.test/", headers: [{ name: "Authorization", value }] });
    expect(own).toMatchObject({ command: "notes", env: [{ name: "KEY", value: "secret" }] });
    expect((await ask(id, "hire")).lastMessage).toContain("heard Hello");
  },
);

test("what it can't be told is refused, also when the host's settings have changed since it was made", async () => {
  const { id, provider } = await makeAgent(["-plain"]);
  const make = (more: object) => client.createAgent({ provider, cwd, ...more });
  const toolPolicy = { preapproved: [{ kind: "mcp" as const, server: "notes", tool: "read" }] };
  await expect(make({ toolPolicy })).rejects.toThrow("none can be allowed beforehand");
  await expect(make({ providerOptions: { fast: true } })).rejects.toThrow("no options of their own");
  await expect(make({ outputSchema: { type: "object" } })).rejects.toThrow("answer in words");
  await client.patchDaemonConfig({ providers: { [provider]: { disallowedTools: ["Bash"] } } });
  await expect(make({})).rejects.toThrow("can't be kept from using Bash");
  expect((await ask(id, "Hello")).error).toContain("can't be kept from using Bash");
});

test("an agent that is to be put away when it is done is", async () => {
  const { provider } = await makeAgent();
  const { id } = await client.createAgent({ provider, cwd, autoArchive: true, initialPrompt: "Hello" });
  await vi.waitFor(async () => expect((await client.fetchAgent(id))?.agent.archivedAt).toBeTruthy());
});

test("what goes wrong is told with its reason", async () => {
  const { id } = await makeAgent();
  expect((await ask(id, "crash")).error).toMatch(/ended with exit code 3[^]*Out of ideas\.$/);
  expect(await ask(id, "Hello")).toMatchObject({ status: "idle" });
  const other = await makeAgent(["--login"]);
  expect((await ask(other.id, "Hello")).error).toMatch(/log in first \(Key\).*small-agent.ts --login login$/);
  const { providers } = local.daemon.host.world;
  await vi.waitFor(() => expect(providers.get("small--login")).toMatchObject({ status: "error" }));
  await expect(makeAgent(["-missing"], ["no-such-agent", "--acp"])).rejects.toThrow('no program "no-such-agent"');
});

async function startFrail(folder: string) {
  const { id } = await client.createAgent({ provider: "small-frail", cwd: folder });
  return (await ask(id, "Hello")).status;
}

test("what keeps one agent from starting keeps no other, in its own folder or once it has passed", async () => {
  const away = join(local.home, "away");
  const command = ["/bin/sh", "-c", `[ ! -e broken ] && [ ! -e ${away} ] && exec "$0" "$@"`, process.execPath, program];
  const { providers } = local.daemon.host.world;
  await makeAgent(["-frail"], command);
  await writeFile(join(cwd, "broken"), "");
  expect(await startFrail(cwd)).toBe("error");
  expect(await startFrail(local.home)).toBe("idle");
  await providers.hear("small-frail"); // It has been asked since the first could not start, and may not have answered yet.
  expect(providers.get("small-frail")).toMatchObject({ status: "ready" });
  await writeFile(away, "");
  expect(await startFrail(local.home)).toBe("error");
  const failed = { status: "error", models: [{ id: "small" }, { id: "large" }], modes: [{ id: "ask" }] };
  await vi.waitFor(() => expect(providers.get("small-frail")).toMatchObject(failed));
  await rm(away);
  expect(await startFrail(local.home)).toBe("idle");
  expect(providers.get("small-frail")).toMatchObject({ status: "ready" });
});

test("it gets no file from outside of its workspace, also by a link", async () => {
  const { id } = await makeAgent();
  await writeFile(join(local.home, "secret.txt"), "hidden");
  await symlink(join(local.home, "secret.txt"), join(cwd, "link.txt"));
  for (const path of ["../secret.txt", "link.txt"]) {
    expect((await ask(id, `open ${join(cwd, path)}`)).lastMessage).toMatch(/^Refused: .*outside/);
  }
  expect((await ask(id, `open ${join(cwd, "notes.txt")}`)).lastMessage).toBe("Mind teh gap.\n");
});

test("an agent hears of the host's instructions once, and of each change with the next message that is no command", async () => {
  await client.patchDaemonConfig({ appendSystemPrompt: "Be kind." });
  const { id, provider } = await makeAgent();
  const equipment = { systemPrompt: "Be brief.", env: { RUVAK_MOOD: "good" } };
  const equipped = await client.createAgent({ provider, cwd, ...equipment });
  expect((await ask(equipped.id, "Hello")).lastMessage).toContain("1 secrets, heard Hello Be kind. Be brief.,");
  expect((await ask(id, "Hello")).lastMessage).toContain("heard Hello Be kind.,");
  expect((await ask(id, "Again")).lastMessage).toContain("heard Again,");
  expect(await itemsOf(id)).toContainEqual(expect.objectContaining({ type: "user_message", text: "Hello" }));
  await client.patchDaemonConfig({ appendSystemPrompt: "Be bold." });
  await local.restart();
  client = await local.connect();
  expect((await ask(id, "/tidy now")).lastMessage).toContain("heard /tidy now,");
  expect((await ask(id, "Hello")).lastMessage).toMatch(/heard Hello The instructions [^,]* have changed.* Be bold\.,/);
  await client.patchDaemonConfig({ appendSystemPrompt: "" });
  expect((await ask(id, "Hello")).lastMessage).toMatch(/heard Hello The instructions [^,]* no longer hold\.,/);
  expect((await ask(id, "Hello")).lastMessage).toContain("heard Hello,");
});

test("an agent hears of the host's skills, and gets the text of one that is chosen, until they are uninstalled", async () => {
  const { id } = await makeAgent();
  await client.saveAgentSkillsSelection({ mode: "custom", skills: ["ruvak-report"] }, []);
  await client.reconcileAgentSkills();
  const listSkills = async () => (await client.listCommands({ agentId: id })).commands.map(({ name }) => name);
  const path = join(local.home, "skills/ruvak-report/SKILL.md");
  expect((await ask(id, "Hello")).lastMessage).toMatch(new RegExp(`- ruvak-report: End .*\\(${path}\\)`));
  expect((await ask(id, `open ${path}`)).lastMessage).toContain("name: ruvak-report");
  expect(await listSkills()).toContain("ruvak-report");
  const steps = 'heard in short Follow the skill "ruvak-report": Your person may be away';
  expect((await ask(id, "/ruvak-report in short")).lastMessage).toContain(steps);
  await client.uninstallAgentSkills();
  expect(await listSkills()).toEqual([]);
  expect((await ask(id, "/ruvak-report")).lastMessage).toContain("heard /ruvak-report,");
  expect((await ask(id, "Hello")).lastMessage).toContain("no longer hold");
});

test.each([
  ["--usual", "reads true, writes true"],
  ["--gemini", "reads false, writes true"],
])("the daemon reads files for those that can create one all the same: %s", async (flag, offers) => {
  const { id } = await makeAgent([flag]);
  expect((await ask(id, "offers")).lastMessage).toBe(offers);
});

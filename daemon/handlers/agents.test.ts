import { randomUUID } from "node:crypto";
import { mkdir, readFile, rename, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import type { AgentStreamMessage } from "../../src/protocol/stream-events.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { readTimeline } from "../../tests/read-timeline.ts";

const local = prepareLocalDaemon();
let client: DaemonClient;
let cwd: string;
beforeEach(async () => {
  client = await local.connect();
  cwd = join(local.home, "work", randomUUID());
  await mkdir(join(cwd, "src"), { recursive: true });
  await writeFile(join(cwd, "src/money.js"), "export const cents = 100;\n");
});

const makeAgent = (options = {}) => client.createAgent({ provider: "claude", cwd, ...options });

async function promptsOf(agentId: string): Promise<string[]> {
  const { entries } = await client.fetchAgentTimeline(agentId);
  return entries.flatMap(({ item }) => (item.type === "user_message" ? item.text : []));
}

test("a list of agents comes in pages, and later only what has changed", async () => {
  const { agents } = local.daemon.host.world;
  const ids = Array.from({ length: 230 }, () => randomUUID());
  await Promise.all(
    ids.map((id) =>
      agents.create({ id, config: { provider: "codex", cwd }, workspaceId: undefined, labels: { set: "many" } }),
    ),
  );
  const query = { scope: "active", filter: { labels: { set: "many" } } } as const;
  const first = await client.fetchAgents({ ...query, page: { limit: 200 }, sync: {} });
  const cursor = first.pageInfo.nextCursor!;
  await client.updateAgent(ids[0]!, { name: "Moved to the top" });
  const second = await client.fetchAgents({ ...query, page: { limit: 200, cursor } });
  const listed = [...first.entries, ...second.entries].map(({ agent }) => agent.id);
  expect([listed.length, new Set(listed).size, second.pageInfo.hasMore]).toEqual([230, 230, false]);

  await client.archiveAgent(ids[1]!);
  const { generation, headSeq: afterSeq } = first.sync!;
  const changes = await client.fetchAgents({ ...query, sync: { generation, afterSeq } });
  expect(changes.entries).toMatchObject([{ agent: { id: ids[0], title: "Moved to the top" } }]);
  expect(changes.sync).toMatchObject({ mode: "changes", removals: [{ id: ids[1] }] });
});

test("whoever follows an agent hears, in order, what its timeline then holds", async () => {
  const agent = await makeAgent();
  const told: AgentStreamMessage["payload"][] = [];
  const following = client.subscribeAgentTimeline(agent.id, (event) => {
    if (event.type === "agent_stream") told.push(event.payload);
  });
  await following.ready;
  await client.sendAgentMessage(agent.id, "What is in money.js?", { messageId: "mine" });
  const { status, lastMessage } = await client.waitForFinish(agent.id);
  expect([status, lastMessage]).toEqual(["idle", expect.stringContaining("`src/money.js` has 1 lines")]);

  const { entries, window } = await client.fetchAgentTimeline(agent.id, { projection: "canonical" });
  const live = told.flatMap(({ event, seq }) => (event.type === "timeline" ? [{ seq, item: event.item }] : []));
  expect(readTimeline(live)).toBe(readTimeline(entries));
  expect(live.map(({ seq }) => seq)).toEqual(Array.from({ length: window.maxSeq }, (_, index) => index + 1));
  expect(live[0]).toMatchObject({ item: { type: "user_message", clientMessageId: "mine" } });
  expect(told.map(({ event }) => event.type).filter((type) => type !== "timeline")).toEqual([
    "turn_started",
    "turn_completed",
    "attention_required",
  ]);
});

test("a notification says in plain words what an agent asks, also where its tool has only a name", async () => {
  const agent = await makeAgent();
  const bodies: (string | undefined)[] = [];
  const following = client.subscribeAgentTimeline(agent.id, ({ type, payload }) => {
    if (type === "agent_stream" && payload.event.type === "attention_required")
      bodies.push(payload.event.notification?.body);
  });
  await following.ready;
  await client.sendAgentMessage(agent.id, "/trip");
  await vi.waitFor(() => expect(bodies).toEqual([expect.stringMatching(/^A list of who owes whom .* trip\.md, /)]));
  const [plan] = (await client.fetchAgent({ agentId: agent.id }))!.agent.pendingPermissions;
  client.respondToPermission(agent.id, plan!.id, { behavior: "allow" });
  await vi.waitFor(() => expect(bodies[1]).toBe("Who paid for it?"));
});

test.each([
  { promptEcho: "message id", isKept: true },
  { promptEcho: "text", isKept: false },
] as const)("as an older host it knows a prompt only by its $promptEcho", async ({ promptEcho, isKept }) => {
  local.daemon.host.faults.promptEcho = promptEcho;
  const agent = await makeAgent();
  await client.sendAgentMessage(agent.id, "Hello", { messageId: "mine" });
  const [prompt] = (await client.fetchAgentTimeline(agent.id)).entries;
  expect(prompt?.item).toMatchObject({ type: "user_message", text: "Hello" });
  expect(prompt?.item).not.toHaveProperty("clientMessageId");
  expect(JSON.stringify(prompt?.item).includes("mine")).toBe(isKept);
});

test("an agent is made once, though the line drops and the request is repeated", async () => {
  const { faults, world } = local.daemon.host;
  faults.beforeAnswer = ({ type }) => {
    if (type !== "agent.create.request") return;
    delete faults.beforeAnswer;
    local.daemon.sessions.drop();
  };
  const options = { idempotencyKey: randomUUID(), initialPrompt: "Hello" };
  const phases: string[] = [];
  const agent = await makeAgent({ ...options, onEvent: ({ phase }: { phase: string }) => phases.push(phase) });
  expect(await makeAgent(options)).toMatchObject({ id: agent.id });
  expect(phases).toContain("completed");
  const count = () => world.agents.all.filter(({ snapshot }) => snapshot.cwd === cwd).length;
  expect(count()).toBe(1);

  await local.restart();
  client = await local.connect();
  expect(await makeAgent(options)).toMatchObject({ id: agent.id });
});

test("an agent that the host's end kept from its first message gets it when the request is repeated", async () => {
  const [id, creationKey] = [randomUUID(), randomUUID()];
  const { workspaceId } = await makeAgent();
  const config = { provider: "claude", cwd };
  await local.daemon.host.world.agents.create({ id, creationKey, workspaceId, config });
  await local.restart();
  client = await local.connect();
  const news: (string | null)[] = [];
  const onEvent = ({ agentId }: { agentId: string | null }) => news.push(agentId);
  const agent = await makeAgent({ idempotencyKey: creationKey, initialPrompt: "Hello", onEvent });
  expect([agent.id, agent.workspaceId, news.at(-1)]).toEqual([id, workspaceId, id]);
  expect(await promptsOf(id)).toEqual(["Hello"]);
});

test("a message that comes again changes nothing, also after a rewind and a new start", async () => {
  const first = { messageId: "first", activeTurnBehavior: "interrupt" } as const;
  const { id } = await makeAgent({ initialPrompt: "/export", clientMessageId: first.messageId });
  await client.waitForFinish(id);
  await client.sendAgentMessage(id, "/export", first);
  expect((await client.fetchAgent(id))?.agent.pendingPermissions).toHaveLength(1);

  const sendSecond = () => client.sendAgentMessage(id, "Hello", { messageId: "second" });
  await Promise.all([sendSecond(), sendSecond()]);
  await client.waitForFinish(id);
  expect(await promptsOf(id)).toEqual(["/export", "Hello"]);

  const { entries } = await client.fetchAgentTimeline(id);
  const second = entries.find(({ item }) => item.type === "user_message" && item.clientMessageId === "second")!.item;
  await client.rewindAgent(id, "messageId" in second ? second.messageId! : "", "conversation");
  await sendSecond();
  await local.restart();
  client = await local.connect();
  await sendSecond();
  await client.sendAgentMessage(id, "/export", first);
  expect(await promptsOf(id)).toEqual(["/export"]);
});

test("an archived agent takes no message that was still on its way, and knows those that it has had", async () => {
  const agent = await makeAgent();
  await client.sendAgentMessage(agent.id, "Hello", { messageId: "mine" });
  await client.archiveAgent(agent.id);
  await expect(client.sendAgentMessage(agent.id, "Late")).rejects.toThrow("This agent is archived.");
  await client.sendAgentMessage(agent.id, "Hello", { messageId: "mine" });
  expect(await promptsOf(agent.id)).toEqual(["Hello"]);
  expect(local.daemon.host.world.agents.get(agent.id).snapshot.status).toBe("idle");
});

test("a message that can't be written down is refused, and can be sent again", async () => {
  const { id } = await makeAgent();
  const path = join(local.home, "agents", id, "timeline.jsonl");
  const send = () => client.sendAgentMessage(id, "Hello", { messageId: "mine" });
  await rename(path, `${path}.away`);
  await expect(send()).rejects.toThrow("ENOENT");
  expect((await client.fetchAgent(id))?.agent).toMatchObject({ status: "idle", activeTurn: null });
  await rename(`${path}.away`, path);
  await send();
  expect(await promptsOf(id)).toEqual(["Hello"]);
});

test("an agent that was taken back has forgotten, its files are as before, and its followers know", async () => {
  await writeFile(join(cwd, "src/supper.js"), "for (const [name, share] of shares) {}\n");
  const agent = await makeAgent();
  const replaced = vi.fn<(epoch: string) => void>();
  const { ready } = client.subscribeAgentTimeline(agent.id, (event) => {
    if (event.type === "agent.timeline.replacement") replaced(event.payload.epoch);
  });
  await ready;
  await client.sendAgentMessage(agent.id, "Hello");
  await client.waitForFinish(agent.id);
  const before = await client.fetchAgentTimeline(agent.id);
  await client.sendAgentMessage(agent.id, "/export");
  const { final } = await client.waitForFinish(agent.id);
  await client.respondToPermissionAndWait(agent.id, final!.pendingPermissions[0]!.id, {
    behavior: "allow",
    updatedInput: { answers: { Separator: "Comma" } },
  });
  await client.waitForFinish(agent.id);
  expect(await readFile(join(cwd, "src/csv.js"), "utf8")).toContain('join(",")');

  const prompts = await client.listAgentTimelinePrompts(agent.id);
  const { entries } = await client.fetchAgentTimeline(agent.id);
  const prompt = entries.find(({ seqStart }) => seqStart === prompts.prompts[1]?.seq)?.item;
  await client.rewindAgent(agent.id, prompt && "messageId" in prompt ? prompt.messageId! : "", "both");
  const after = await client.fetchAgentTimeline(agent.id, { cursor: before.endCursor!, direction: "after" });
  expect(after).toMatchObject({ reset: true, entries: before.entries });
  expect(replaced.mock.calls).toEqual([[after.epoch]]);
  expect(await readFile(join(cwd, "src/supper.js"), "utf8")).toBe("for (const [name, share] of shares) {}\n");
  await expect(readFile(join(cwd, "src/csv.js"))).rejects.toThrow("ENOENT");
});

test("a new message ends what the agent is at, or joins it", async () => {
  const agent = await makeAgent({ initialPrompt: "/export" });
  await client.waitForFinish(agent.id);
  await client.sendAgentMessage(agent.id, "And money.js?", { activeTurnBehavior: "steer" });
  const steered = await client.fetchAgent(agent.id);
  expect(steered?.agent.pendingPermissions).toHaveLength(1);
  await client.sendAgentMessage(agent.id, "Leave it", { activeTurnBehavior: "interrupt" });
  const { final } = await client.waitForFinish(agent.id);
  expect(final).toMatchObject({ status: "idle", pendingPermissions: [], activeTurn: null });
  await expect(
    client.respondToPermissionAndWait(agent.id, steered!.agent.pendingPermissions[0]!.id, { behavior: "allow" }),
  ).rejects.toThrow("no longer waits");
});

test("comments on lines can be read in the conversation", async () => {
  const line = { oldLineNumber: null, newLineNumber: 4, type: "add" as const, content: "return 2;" };
  const context = { hunkHeader: "@@ -4 +4 @@", targetLine: line, lines: [line] };
  const comment = { filePath: "money.js", side: "new" as const, lineNumber: 4, body: "Why 2?", context };
  const kind = { type: "review" as const, mimeType: "application/ruvak-review" as const };
  const review = { ...kind, cwd: local.home, mode: "uncommitted" as const, comments: [comment] };
  const { id } = await makeAgent();
  await client.sendAgentMessage(id, "Look", { attachments: [review] });
  const { entries } = await client.fetchAgentTimeline(id);
  expect(entries[0]?.item).toMatchObject({ type: "user_message", text: "Look\n\nmoney.js:4\nWhy 2?" });
});

test("a fork of a fork has what was said before both", async () => {
  const text = "User: Which currency?\n\nAgent: Euros.";
  const history = {
    type: "text" as const,
    mimeType: "text/plain" as const,
    contextKind: "chat_history" as const,
    text,
  };
  const { id } = await makeAgent({ initialPrompt: "What is in money.js?", attachments: [history] });
  await client.waitForFinish(id);
  const { attachment } = await client.buildAgentForkContext(id);
  expect(attachment?.text).toMatch(/^User: Which currency\?\n\nAgent: Euros\.\n\nUser: What is in money\.js\?\n/);
});

test("a plan on which nobody has decided is still in the conversation when the agent is told something else", async () => {
  const { id } = await makeAgent({ initialPrompt: "/trip" });
  await client.waitForFinish(id);
  await client.sendAgentMessage(id, "What is in money.js?", { activeTurnBehavior: "interrupt" });
  const { entries } = await client.fetchAgentTimeline(id);
  const plan = { type: "plan", text: expect.stringContaining("who owes whom") };
  expect(entries.map(({ item }) => item)).toContainEqual(expect.objectContaining({ detail: plan, status: "canceled" }));
});

test.each([
  ["at work", { initialPrompt: "/export" }],
  ["about to begin", {}],
])("an agent that was %s when the host ended calls its person, and keeps all that was said", async (state, options) => {
  const agent = await makeAgent(options);
  await client.waitForFinish(agent.id);
  const prompt = { type: "user_message" as const, text: "Hello" };
  if (state === "about to begin") local.daemon.host.world.agents.get(agent.id).record(prompt);
  const before = await client.fetchAgentTimeline(agent.id);
  await local.restart();
  await local.restart();
  client = await local.connect();
  const after = await client.fetchAgentTimeline(agent.id);
  expect(after.epoch).toBe(before.epoch);
  expect(after.entries.slice(0, -1)).toEqual(before.entries);
  expect(after.entries.at(-1)?.item).toMatchObject({ type: "notification", level: "warning" });
  const callsForAttention = { requiresAttention: true, attentionReason: "error" };
  expect(after.agent).toMatchObject({ status: "idle", pendingPermissions: [], ...callsForAttention });
});

test("an old host can be worked with too", async () => {
  local.daemon.host.faults.withoutFeatures = true;
  client = await local.connect();
  const agent = await makeAgent({ title: "Old" });
  const types: string[] = [];
  const { ready } = client.subscribeAgentTimeline(agent.id, ({ payload }) => {
    if ("event" in payload) types.push(payload.event.type);
  });
  await ready;
  await client.sendAgentMessage(agent.id, "Hello");
  await client.waitForFinish(agent.id);
  expect(types).toEqual(expect.arrayContaining(["turn_started", "timeline", "turn_completed"]));
  const { entries } = await client.fetchWorkspaces();
  expect(entries).toContainEqual(expect.objectContaining({ workspaceDirectory: cwd, status: "attention" }));
});

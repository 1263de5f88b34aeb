import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readFile, realpath, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../../src/client/daemon-client.ts";
import { prepareLocalDaemon } from "../../../tests/local-daemon.ts";
import type { RequestText } from "../forge/change-requests.ts";
import { writeRequestText } from "./write-request-text.ts";

const local = prepareLocalDaemon();
const program = join(import.meta.dirname, "../../../tests/small-agent/answering-agent.ts");
let client: DaemonClient;
let cwd: string;

const git = (...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8" }).trim();
const write = (path: string, text: string) => writeFile(join(cwd, path), text);
const readMessage = () => git("log", "-1", "--format=%B");
const commit = (by = client) => by.checkoutCommit(cwd, { addAll: true });
/** A file by which the first or the second of the agents is led. */
const at = (name: string, agent = 0) => join(local.home, `agent-${agent}`, name);
const readQuestion = () => readFile(at("asked"), "utf8");

beforeEach(async () => {
  client = await local.connect();
  cwd = await mkdtemp(join(await realpath(local.home), "test-"));
  git("init", "--quiet", "--initial-branch", "main");
  git("config", "user.name", "A");
  git("config", "user.email", "a@example.org");
  const wishes = {
    commitMessage: "Name a scope",
    branchName: "Begin with feat/",
    title: "Be brief",
    pullRequest: "Thank somebody",
  };
  const told = Object.entries(wishes).map(([kind, instructions]) => [kind, { instructions }]);
  await write("ruvak.json", JSON.stringify({ metadataGeneration: Object.fromEntries(told) }));
  git("add", ".");
  git("commit", "--quiet", "--message", "chore(all): begin");
  vi.spyOn(console, "warn").mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

/** Has the host ask agents that always say the same. The marks around their answer are [ and ]. */
async function prefer(...answers: string[]): Promise<void> {
  const agents = answers.map((answer, index) => ({ id: `answering-${index}`, folder: at("", index), answer }));
  for (const { folder, answer } of agents) {
    await rm(folder, { recursive: true, force: true });
    await mkdir(folder);
    await writeFile(join(folder, "answer"), answer);
  }
  const commands = agents.map(({ id, folder }) => [
    id,
    { extends: "acp", label: id, command: [process.execPath, program, folder] },
  ]);
  await client.patchDaemonConfig({
    providers: Object.fromEntries(commands),
    metadataGeneration: { providers: agents.map(({ id }) => ({ provider: id })) },
  });
}

/** Does something while the agent has the question and is yet to answer. */
async function whileAsked(act: () => unknown): Promise<void> {
  while (!existsSync(at("asked"))) await new Promise(setImmediate);
  await act();
  await rm(at("hold"));
}

test("a commit gets the message that a model writes, which hears of the project's wishes and of no secret", async () => {
  await prefer("Note: no such setting.[fix(bill): Round once]");
  await write("bill.js", "round(sum)\n");
  await write(".env", "TOKEN=abc\n");
  await write("server.txt", "-----BEGIN PRIVATE KEY-----\nabc\n");
  await write("large.txt", "line\n".repeat(5000));
  expect(await commit()).toMatchObject({ error: null });
  expect(readMessage()).toBe("fix(bill): Round once");
  const question = await readQuestion();
  for (const told of ["Name a scope", "chore(all): begin", "+round(sum)", ".env", "server.txt", "large.txt"]) {
    expect(question).toContain(told);
  }
  expect(question).not.toContain("abc");
  expect(question.length).toBeLessThan(4000);
  // The agent has kept the session, which is no conversation to go on with.
  const { entries } = await client.fetchRecentProviderSessions({ providers: ["answering-0"] });
  expect(entries.map(({ title }) => title)).toEqual(["A conversation"]);
});

const own = "Change a.txt";
test.each([
  ["in a fence", "[```\nfeat: Add a\n\nIt was missing.\n```]", "feat: Add a\n\nIt was missing."],
  ["with signs that no command takes", "[feat: Add\0 a\u001B]", "feat: Add a"],
  ["of 300 lines", `[${"line\n".repeat(300)}]`, own],
  ["without marks", "feat: Add a", own],
  ["without end", `[${"feat ".repeat(50_000)}`, own],
  ["after a tool", "tool[feat: Add Host *.internal]", own],
  ["that refuses", "[I'm sorry, but I can't help with that.]", own],
  ["that is empty", "[ ]", own],
])("an answer %s", async (_what, answer, message) => {
  await prefer(answer);
  await write("a.txt", "a\n");
  expect(await commit()).toMatchObject({ error: null });
  expect(readMessage()).toBe(message);
  expect(console.warn).toHaveBeenCalledTimes(message === own ? 1 : 0);
});

test("the next provider is asked where the first one's answer is no use", async () => {
  await prefer("No.", "[Add a]");
  await write("a.txt", "a\n");
  await commit();
  expect(readMessage()).toBe("Add a");
});

test("where the settings name nobody who can answer, the provider of the workspace's newest agent is asked", async () => {
  await prefer("Older", "[Newest]");
  await client.patchDaemonConfig({ metadataGeneration: { providers: [] } });
  const { workspace } = await client.createWorkspace({ source: { kind: "directory", path: cwd } });
  for (const provider of ["answering-0", "answering-1"]) {
    await client.createAgent({ provider, cwd, workspaceId: workspace!.id });
  }
  await write("a.txt", "a\n");
  await commit();
  expect(readMessage()).toBe("Newest");

  await client.patchDaemonConfig({ metadataGeneration: { providers: [{ provider: "answering-0" }] } });
  await write("b.txt", "b\n");
  await commit();
  expect(git("log", "--format=%s", "-2")).toBe("Newest\nNewest");
});

const worktree = () => ({ kind: "worktree" as const, cwd, worktreeSlug: "calm-otter" });
const issue = {
  type: "github_issue",
  mimeType: "application/github-issue",
  number: 7,
  title: "Too long",
  url: "",
} as const;
const firstAgentContext = { prompt: "Please split the bill", attachments: [issue] };
const makeWorktree = () => client.createWorkspace({ source: worktree(), firstAgentContext });
test.each([
  [8000, "a commit", () => commit().then(readMessage), own],
  [5000, "a new branch", () => makeWorktree().then(({ workspace }) => workspace?.name), "calm-otter"],
])("nobody waits longer than %i ms for the words of %s", async (time, _what, act, result) => {
  await prefer("[Add a]");
  await write("a.txt", "a\n");
  await writeFile(at("hold"), "");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const acting = act();
  await whileAsked(() => vi.advanceTimersByTimeAsync(time));
  vi.useRealTimers();
  expect(await acting).toBe(result);
});

async function commitWhile(act: () => unknown): Promise<void> {
  await prefer("[Add a]");
  await writeFile(at("hold"), "");
  await Promise.all([commit(), whileAsked(act)]);
}

test("what an agent stages or commits meanwhile gets no words that know nothing of it", async () => {
  await write("a.txt", "a\n");
  await commitWhile(async () => {
    await write("b.txt", "b\n");
    git("add", ".");
  });
  expect(readMessage()).toBe("Change a.txt and b.txt");
  await write("c.txt", "c\n");
  await commitWhile(async () => {
    git("commit", "--quiet", "--message", "By an agent");
    await write("d.txt", "d\n");
    git("add", ".");
  });
  expect(readMessage()).toBe("Change d.txt");
});

test("nothing is committed to a branch that an agent turns to meanwhile", async () => {
  await write("a.txt", "a\n");
  await commitWhile(() => git("switch", "--quiet", "--create", "private"));
  expect(git("log", "--all", "--format=%s")).toBe("chore(all): begin");
});

test("two presses make one commit", async () => {
  await prefer("[Add a]");
  await write("a.txt", "a\n");
  const other = await local.connect();
  const answers = await Promise.all([commit(), commit(other)]);
  expect(answers).toMatchObject([{ error: null }, { error: null }]);
  expect(git("log", "--format=%s")).toBe("Add a\nchore(all): begin");
});

const titleOf = (id: string) => local.daemon.host.world.workspaces.get(id).title;
test("a new workspace is named after the first message, unless somebody is faster", async () => {
  await prefer("[**Title:** Split the bill\nBranch: `feat/split the bill`]");
  git("branch", "feat/split-the-bill");
  const { workspace } = await makeWorktree();
  expect(workspace).toMatchObject({ name: "feat/split-the-bill-2", worktreeSlug: "calm-otter" });
  await vi.waitFor(() => expect(titleOf(workspace!.id)).toBe("Split the bill"));
  const question = await readQuestion();
  for (const told of ["Be brief", "Begin with feat/", firstAgentContext.prompt, issue.title])
    expect(question).toContain(told);

  // In the project's own folder nothing waits for a name.
  await writeFile(at("hold"), "");
  const open = () => client.createWorkspace({ source: { kind: "directory", path: cwd }, firstAgentContext });
  const renamed = (await open()).workspace!.id;
  await client.setWorkspaceTitle(renamed, "Mine");
  const other = (await open()).workspace!.id;
  await rm(at("hold"));
  await vi.waitFor(() => expect(titleOf(other)).toBe("Split the bill"));
  expect(titleOf(renamed)).toBe("Mine");
});

test("a pull request gets what it lacks, in the form that the repository wants", async () => {
  await prefer("[Title: Split the bill\n\n## Why\n\nNobody could.]");
  await mkdir(join(cwd, ".github"));
  await write(".github/PULL_REQUEST_TEMPLATE.md", "## Why\n");
  git("switch", "--quiet", "--create", "feature");
  git("add", ".");
  git("commit", "--quiet", "--message", "feat(bill): split it", "--message", "It was too long.");
  const ask = (wanted: RequestText) => writeRequestText(local.daemon.host.world, cwd, { ...wanted, ref: "HEAD" });
  expect(await ask({})).toEqual({ title: "Split the bill", body: "## Why\n\nNobody could." });
  const question = await readQuestion();
  for (const told of ["Thank somebody", "<template>\n## Why", "It was too long.", "PULL_REQUEST_TEMPLATE.md"]) {
    expect(question).toContain(told);
  }
  expect(await ask({ title: "Mine" })).toMatchObject({ title: "Mine", body: expect.stringContaining("Nobody") });
});

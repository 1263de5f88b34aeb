import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdtemp, readFile, realpath, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { writeForgeFile } from "../demo/played-forge/played-forge.ts";
import { isSomeoneThere } from "../world/workspaces/is-someone-there.ts";

const local = prepareLocalDaemon();
let client: DaemonClient;

beforeEach(async () => {
  client = await local.connect();
});

const describeSetup = (setup: string | string[]) => JSON.stringify({ worktree: { setup } });

/** A new project with these commands. */
async function makeProject(...setup: string[]) {
  const cwd = await mkdtemp(join(await realpath(local.home), "repository-"));
  const git = (...args: string[]) => execFileSync("git", args, { cwd });
  git("init", "--quiet");
  await writeFile(join(cwd, "ruvak.json"), describeSetup(setup));
  git("add", ".");
  git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", "a");
  return { cwd, git };
}

async function makeWorktree(...setup: string[]) {
  const { cwd } = await makeProject(...setup);
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd, branchName: "b" } });
  const { id, workspaceDirectory: folder } = workspace!;
  const readSetup = async () => (await client.fetchWorkspaceSetupStatus(id)).snapshot;
  return { id, folder, readSetup };
}

test("a new worktree is set up while it can be used already, until a command fails", async () => {
  vi.stubEnv("RUVAK_PASSWORD", "secret");
  const events = client.observeEvents(["workspace_setup_progress"]);
  const update = vi.fn<(message: object) => void>();
  events.subscribe({ snapshot() {}, update });
  await events.ready;

  const waitForGo = "until [ -e go ]; do sleep 0.01; done";
  const commands = [`echo "<$RUVAK_PASSWORD>" >&2; ${waitForGo}; pwd`, "seq 10000; exit 3", "touch never"];
  const { id, folder, readSetup } = await makeWorktree(...commands);
  await vi.waitFor(() =>
    expect(update.mock.lastCall?.[0]).toMatchObject({
      payload: { workspaceId: id, status: "running", detail: { commands: [{ status: "running", log: "<>\n" }] } },
    }),
  );
  expect(await client.runWorkspaceSetup(id)).toMatchObject({ started: false, error: expect.any(String) });
  await writeFile(join(folder, "go"), "");

  await vi.waitFor(async () => expect(await readSetup()).toMatchObject({ status: "failed" }));
  const snapshot = await readSetup();
  expect(update.mock.lastCall?.[0]).toMatchObject({ payload: { workspaceId: id, ...snapshot } });
  expect(snapshot).toMatchObject({
    error: "The command ended with exit code 3.",
    detail: {
      worktreePath: folder,
      branchName: "b",
      truncated: true,
      commands: [
        { index: 1, status: "completed", exitCode: 0, log: `<>\n${folder}\n` },
        { index: 2, status: "failed", exitCode: 3, log: expect.stringMatching(/\n10000\n$/) },
      ],
    },
  });
  expect(existsSync(join(folder, "never"))).toBe(false);

  await writeFile(join(folder, "ruvak.json"), describeSetup("echo mended"));
  expect(await client.runWorkspaceSetup(id)).toMatchObject({ started: true, error: null });
  await vi.waitFor(async () =>
    expect(await readSetup()).toMatchObject({ status: "completed", error: null, detail: { log: "mended\n" } }),
  );
});

test("lines of one command share a shell, and the project's terminals open once after a setup that succeeds", async () => {
  const { cwd, git } = await makeProject();
  const setup = "mkdir web\ncd web\nfalse\ntouch never";
  const terminals = [{ name: "Tests", command: "cat ready | tee seen" }, { name: "Shell" }];
  await writeFile(join(cwd, "ruvak.json"), JSON.stringify({ worktree: { setup, terminals } }));
  git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--all", "--quiet", "--message", "b");
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd, branchName: "b" } });
  const { id, workspaceDirectory: folder } = workspace!;
  const run = async (status: string) =>
    vi.waitFor(async () => expect((await client.fetchWorkspaceSetupStatus(id)).snapshot).toMatchObject({ status }));
  const listNames = async () =>
    (await client.listTerminals(folder, undefined, { workspaceId: id })).terminals.map(({ name }) => name);
  await run("failed");
  expect(existsSync(join(folder, "web/never"))).toBe(false);
  expect(await listNames()).toEqual([]);

  const mended = JSON.stringify({ worktree: { setup: "cd web\necho 1 > ../ready", terminals } });
  await writeFile(join(folder, "ruvak.json"), mended);
  for (let time = 0; time < 2; time += 1) {
    await client.runWorkspaceSetup(id);
    await run("completed");
    await vi.waitFor(async () => expect(await listNames()).toEqual(["Tests", "Shell"]));
  }
  await vi.waitFor(async () => expect(await readFile(join(folder, "seen"), "utf8")).toBe("1\n"));
  const { terminals: open } = await client.listTerminals(folder, undefined, { workspaceId: id });
  const isPersonThere = () => isSomeoneThere(local.daemon.host.world, id);
  expect(isPersonThere()).toBe(false);
  client.sendTerminalInput(open[0]!.id, { type: "input", data: "a" });
  await vi.waitFor(() => expect(isPersonThere()).toBe(true));
});

test("an agent begins when its worktree has what only the project's folder holds, and hears what has failed", async () => {
  const command = [process.execPath, join(import.meta.dirname, "../../tests/small-agent/small-agent.ts")];
  await client.patchDaemonConfig({ providers: { small: { extends: "acp", label: "Small", command } } });
  const waitForGo = `until [ -e "$RUVAK_PROJECT/go" ]; do sleep 0.01; done`;
  const { cwd } = await makeProject(waitForGo, `cp "$RUVAK_PROJECT/.env" notes.txt`, `exit "\${#RUVAK_BRANCH}"`);
  await writeFile(join(cwd, ".env"), "KEY=1");
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd, branchName: "two" } });
  const place = { provider: "small", cwd: workspace!.workspaceDirectory, workspaceId: workspace!.id };
  const [stopped, working] = [await client.createAgent(place), await client.createAgent(place)];
  for (const { id } of [stopped, working]) await client.sendAgentMessage(id, "Hello");
  await client.cancelAgent(stopped.id);
  expect((await client.fetchAgent(stopped.id))?.agent.status).toBe("idle");
  expect((await client.fetchAgent(working.id))?.agent.status).toBe("running");
  await writeFile(join(cwd, "go"), "");
  const { lastMessage } = await client.waitForFinish(working.id);
  expect(lastMessage).toMatch(/heard Hello.*exit code 3.*notes: KEY=1/s);
});

test.each([
  { name: "a workspace is archived", end: (id: string) => client.archiveWorkspace(id) },
  { name: "the daemon ends", end: () => local.restart() },
])("what its setup has started ends when $name", async ({ end }) => {
  // An archived worktree's folder goes too.
  const marks = await mkdtemp(join(local.home, "marks-"));
  const isThere = (mark: string) => existsSync(join(marks, mark));
  const child = `cd ${marks}; (trap 'echo > ended; exit' TERM; echo > begun; while :; do sleep 0.01; done) & wait`;
  const { id } = await makeWorktree(child, `touch ${marks}/never`);
  await vi.waitFor(() => expect(isThere("begun")).toBe(true));
  await end(id);
  await vi.waitFor(() => expect(isThere("ended")).toBe(true));
  expect(isThere("never")).toBe(false);
});

test("what comes from another repository waits for a person, and the last result outlives the daemon", async () => {
  const { cwd, git } = await makeProject(String.raw`printf 'one\r\n1%%\r100%%\n'`);
  const address = "https://github.example.org/mara/supper.git";
  git("remote", "add", "origin", address);
  git("clone", "--quiet", "--bare", cwd, `${cwd}.git`);
  git("push", "--quiet", `${cwd}.git`, "HEAD:refs/pull/7/head");
  git("config", `url.${cwd}.git.insteadOf`, address);
  const request = { kind: "change_request" as const, forge: "github", number: 7, title: "Faster", state: "open" };
  const place = { url: "https://github.example.org/mara/supper/pull/7", projectPath: "mara/supper" };
  await writeForgeFile(local.home, {
    authState: "authenticated",
    items: [{ ...request, ...place, body: null, labels: [], headRefName: "lena:faster" }],
  });
  const checkoutSource = { kind: "change_request" as const, number: 7 };
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd, checkoutSource } });
  const { id } = workspace!;
  const readSetup = async () => (await client.fetchWorkspaceSetupStatus(id)).snapshot;
  const restart = async () => {
    await local.restart();
    client = await local.connect();
  };
  await restart();
  expect(await readSetup()).toMatchObject({
    status: "blocked",
    detail: { branchName: "lena-faster", commands: [] },
    blockedSource: { forge: "github", number: 7, headRepository: "lena/supper" },
  });

  await client.openProject(cwd);
  await client.archiveWorkspace(id);
  expect(await client.checkoutSwitchBranch(cwd, "lena-faster")).toMatchObject({
    error: { code: "NOT_ALLOWED", message: expect.stringContaining("lena/supper") },
  });
  await client.restoreWorkspace(id);

  // Whoever looks at another workspace of its folder sees the same, and can allow it there.
  const path = workspace!.workspaceDirectory;
  const { workspace: other } = await client.createWorkspace({ source: { kind: "directory", path } });
  const events = client.observeEvents(["workspace_setup_progress"]);
  const update = vi.fn<(message: object) => void>();
  events.subscribe({ snapshot() {}, update });
  await events.ready;
  await client.runWorkspaceSetup(other!.id);
  for (const workspaceId of [id, other!.id]) {
    const payload: object = expect.objectContaining({ workspaceId, status: "completed" });
    await vi.waitFor(() => expect(update).toHaveBeenCalledWith(expect.objectContaining({ payload })));
  }
  await restart();
  expect(await readSetup()).toMatchObject({ status: "completed", detail: { log: "one\n1%\r100%\n" } });

  await client.archiveWorkspace(id);
  const next = await client.createWorkspace({ source: { kind: "worktree", cwd, branchName: "next" } });
  const readKept = async () => {
    const kept = await readFile(join(local.home, "workspace-setups.json"), "utf8");
    return Object.keys(JSON.parse(kept) as object);
  };
  await vi.waitFor(async () => expect(await readKept()).toContain(next.workspace!.id));
  expect(await readKept()).not.toContain(id);
});

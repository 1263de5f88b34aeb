import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdir, readFile, realpath, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import type { SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { AgentTimeline } from "../world/agents/agent-timeline.ts";

const local = prepareLocalDaemon();
let client: DaemonClient;
let repository: string;

const gitInRepository = (...args: string[]) => execFileSync("git", args, { cwd: repository, encoding: "utf8" }).trim();

beforeAll(async () => {
  repository = join(await realpath(local.home), "repository");
  await mkdir(repository);
  gitInRepository("init", "--quiet", "--initial-branch", "main");
  await writeFile(join(repository, "a.txt"), "a\n");
  gitInRepository("add", ".");
  gitInRepository("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", "a");
});
beforeEach(async () => {
  client = await local.connect();
});

test("a project gets workspaces, changes its name, goes with all of them, and comes back with them", async () => {
  const { project } = await client.addProject(repository);
  const projectId = project!.projectId;
  expect(await client.addProject(join(repository, "."))).toMatchObject({ project: { projectId } });
  const events = client.observeEvents(["project.update"]);
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;

  const before = await client.fetchWorkspaces({ filter: { projectId }, sync: {} });
  expect(before).toMatchObject({ entries: [], emptyProjects: [{ projectId }] });
  const { workspace } = await client.openProject(repository);
  expect(workspace).toMatchObject({ name: "main", status: "done", gitRuntime: { isDirty: false } });
  expect(await client.openProject(repository)).toMatchObject({ workspace: { id: workspace!.id } });
  await client.renameProject(projectId, "Letters");
  expect(updates.mock.lastCall?.[0]).toMatchObject({
    payload: { kind: "upsert", project: { projectDisplayName: "Letters" } },
  });

  const label = { name: "mail", color: "sky" } as const;
  await client.setWorkspaceLabel({ workspaceId: workspace!.id, label, assigned: true });
  expect(await client.removeProject(projectId)).toEqual({ removedWorkspaceIds: [workspace!.id] });
  expect(await client.inspectWorkspaceLabelDelete(label)).toMatchObject({ affectedWorkspaceCount: 0 });
  const { generation, headSeq: afterSeq } = before.sync!;
  const after = await client.fetchWorkspaces({ sync: { generation, afterSeq } });
  expect(after.sync?.removals).toMatchObject([{ id: workspace!.id }]);

  const returned = { projectId, projectDisplayName: "Letters" };
  expect(await client.addProject(repository)).toMatchObject({ project: returned });
  expect(await client.fetchWorkspaces({ filter: { projectId } })).toMatchObject({ entries: [{ id: workspace!.id }] });
  await client.removeProject(projectId);
});

test("a folder that two open at once becomes one project with one workspace", async () => {
  const path = join(await realpath(local.home), "twice");
  await mkdir(path);
  const [one, other] = await Promise.all([client.openProject(path), client.openProject(path), client.addProject(path)]);
  expect(other.workspace?.id).toBe(one.workspace!.id);
  const { projects } = await client.listProjects();
  expect(projects.filter(({ projectRootPath }) => projectRootPath === path)).toHaveLength(1);
});

test.each([
  ["after", false],
  ["before", true],
])("a half archived worktree stays if its project comes back %s its teardown ends", async (when, isEarly) => {
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd: repository } });
  const { id, projectId, workspaceDirectory } = workspace!;
  const go = join(local.home, `go-${when}`);
  const teardown = `until [ -e '${go}' ]; do sleep 0.05; done`;
  await writeFile(join(workspaceDirectory, "ruvak.json"), JSON.stringify({ worktree: { teardown } }));
  const archived = client.archiveWorkspace(id).catch(() => {});
  const { workspaces } = local.daemon.host.world;
  await vi.waitFor(() => expect(workspaces.get(id).archiving?.isWorkKept).toBe(true));
  await client.removeProject(projectId);
  const back = (isEarly ? Promise.resolve() : archived).then(() => client.addProject(repository));
  await Promise.race([back, sleep(isEarly ? 500 : 0)]); // Enough for it to be back too early.
  await writeFile(go, "");
  await Promise.all([archived, back]);
  expect(existsSync(join(workspaceDirectory, "ruvak.json"))).toBe(true); // It was never committed.
  const { entries } = await client.fetchWorkspaces({ filter: { idPrefix: id } });
  expect(entries).toMatchObject([{ archivingAt: null }]);
  expect(workspaces.halfArchived).toEqual([]); // The next start would go on with it.
});

test("a folder that isn't there can't be opened, and a name can't climb out of its folder", async () => {
  expect(await client.openProject("/no/such/folder")).toMatchObject({
    workspace: null,
    errorCode: "directory_not_found",
  });
  const parentPath = local.home;
  expect(await client.createProjectDirectory({ parentPath, name: "../up" })).toMatchObject({
    errorCode: "invalid_name",
  });
  const made = await client.createProjectDirectory({ parentPath, name: "new" });
  expect(made).toMatchObject({ project: { projectDisplayName: "new", projectKind: "non_git" } });
  expect(await client.createProjectDirectory({ parentPath, name: "new" })).toMatchObject({
    errorCode: "directory_exists",
  });
});

test('folders are named from "~" as in a shell', async () => {
  vi.stubEnv("HOME", await realpath(local.home));
  const { project } = await client.createProjectDirectory({ parentPath: "~", name: "typed" });
  expect(project).toMatchObject({ projectRootPath: join(process.env["HOME"]!, "typed") });
  expect(await client.addProject("~/typed/")).toMatchObject({ project });
  expect(await client.openProject("~/typed")).toMatchObject({ workspace: { projectId: project!.projectId } });
  vi.unstubAllEnvs();
});

test("what the daemon's end has cut short is taken away at its next start, but for a branch with work in it", async () => {
  const commit = gitInRepository("rev-parse", "HEAD");
  const left = ["bare", "used"].map((name) => {
    const directory = join(local.home, "worktrees", name);
    gitInRepository("worktree", "add", "--quiet", "-b", name, directory);
    return { root: repository, directory, newBranch: { name, commit } };
  });
  const author = ["-c", "user.name=A", "-c", "user.email=a@example.org"];
  execFileSync("git", [...author, "commit", "--quiet", "--allow-empty", "-m", "b"], { cwd: left[1]!.directory });
  await writeFile(join(local.home, "unfinished-worktrees.json"), JSON.stringify(left));
  await local.restart();
  expect(left.map(({ directory }) => existsSync(directory))).toEqual([false, false]);
  expect(gitInRepository("branch", "--format=%(refname:short)", "--list", "bare", "used")).toBe("used");
});

test("a folder is opened only as a part of its own project", async () => {
  const { project } = await client.addProject(repository);
  const projectId = project!.projectId;
  const elsewhere = join(local.home, "elsewhere");
  await mkdir(elsewhere);
  const open = (path: string) => client.createWorkspace({ source: { kind: "directory", path, projectId } });
  expect((await open(elsewhere)).error).toContain("does not belong to the project repository");
  expect((await open(repository)).error).toBeNull();

  // Beside another one in the same folder it needs a name of its own.
  const source = { kind: "directory", path: repository, projectId } as const;
  const second = await client.createWorkspace({ source, firstAgentContext: { prompt: "Mend the gate" } });
  expect(second.workspace?.title).toBe("Mend the gate");
});

test("a workspace can still be made where another branch and folder have its name", async () => {
  const { project } = await client.addProject(repository);
  const folder = join(local.home, "worktrees", project!.projectId, "calm-otter");
  execFileSync("git", ["worktree", "add", "--quiet", "-b", "calm-otter", folder], { cwd: repository });
  const source = { kind: "worktree", cwd: repository } as const;
  const again = await client.createWorkspace({ source: { ...source, worktreeSlug: "calm-otter" } });
  expect(again).toMatchObject({ error: null, workspace: { name: "calm-otter-2" } });
  // A name that was chosen is never changed.
  const chosen = await client.createWorkspace({ source: { ...source, branchName: "calm-otter" } });
  expect(chosen.error).toContain("already exists");
});

test("a worktree is made with its agent, put away, and had back though its folder has gone", async () => {
  const phases: string[] = [];
  const { workspace, agent } = await client.createWorkspace({
    source: { kind: "worktree", cwd: repository, branchName: "letters/b" },
    agent: { config: { provider: "claude", cwd: repository }, initialPrompt: "What is in a.txt?", labels: {} },
    onEvent: ({ phase }: { phase: string }) => phases.push(phase),
  });
  const { id, workspaceDirectory } = workspace!;
  expect(workspace).toMatchObject({ name: "letters/b", workspaceKind: "worktree", worktreeSlug: "letters-b" });
  expect(agent).toMatchObject({ workspaceId: id, cwd: workspaceDirectory });
  expect(phases).toEqual(["workspace_ready", "agent_ready", "prompt_started", "completed"]);
  await client.waitForFinish(agent!.id);

  expect(await client.inspectWorkspaceRecovery(id)).toMatchObject({ kind: "unavailable" });
  await client.archiveWorkspace(id);
  expect(await client.fetchAgent(agent!.id)).toMatchObject({
    agent: { archivedAt: expect.any(String) },
    project: { workspaceName: "What is in a.txt?", projectName: workspace!.projectDisplayName },
  });
  expect(existsSync(workspaceDirectory)).toBe(false);
  expect(await client.inspectWorkspaceRecovery(id)).toMatchObject({ kind: "recoverable", action: "restore" });
  await client.restoreWorkspace(id);
  const { entries } = await client.fetchWorkspaces({ filter: { idPrefix: id } });
  expect(entries).toMatchObject([{ name: "letters/b", gitRuntime: { isDirty: false } }]);
  expect((await client.fetchAgent(agent!.id))?.agent.archivedAt).toBeNull();
});

/** A worktree with changes that are staged, others that are not, and a new file. */
async function makeWorktree(branchName: string) {
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd: repository, branchName } });
  const folder = workspace!.workspaceDirectory;
  const git = (...args: string[]) => execFileSync("git", args, { cwd: folder, encoding: "utf8" });
  await writeFile(join(folder, "a.txt"), "staged\n");
  git("add", ".");
  await writeFile(join(folder, "a.txt"), "staged\nand more\n");
  await writeFile(join(folder, "ü new.txt"), "new");
  return { id: workspace!.id, folder, git };
}
const changed = 'MM a.txt\n?? "\\303\\274 new.txt"\n';

test.each([
  ["at once", () => {}],
  [
    "at the second try",
    (folder: string, branch: string) => {
      execFileSync("git", ["worktree", "add", "--quiet", folder, branch], { cwd: repository });
    },
  ],
])("what was not committed in a worktree comes back with it %s, as it was", async (when, prepare) => {
  const name = when.replaceAll(" ", "-");
  const { id, folder, git } = await makeWorktree(name);
  git("switch", "--quiet", "--create", `${name}-elsewhere`);
  await client.archiveWorkspace(id);
  expect(existsSync(folder)).toBe(false);
  expect(execFileSync("git", ["stash", "list"], { cwd: repository, encoding: "utf8" })).toBe("");
  prepare(folder, `${name}-elsewhere`);
  await client.restoreWorkspace(id);
  expect(git("branch", "--show-current")).toBe(`${name}-elsewhere\n`);
  expect(git("status", "--porcelain")).toBe(changed);
  expect(git("show", ":a.txt")).toBe("staged\n");
  expect(await readFile(join(folder, "a.txt"), "utf8")).toBe("staged\nand more\n");
  expect(git("for-each-ref", "refs/ruvak")).toBe("");
});

test("nothing begins in a workspace that is being archived, not even what was half made before", async () => {
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd: repository } });
  const { id: workspaceId, workspaceDirectory: cwd } = workspace!;
  const { agents, workspaces } = local.daemon.host.world;
  const archiving = { at: new Date().toISOString(), removesWorktree: true, isWorkKept: false };
  const prepare = vi.spyOn(AgentTimeline.prototype, "prepare");
  prepare.mockImplementationOnce(() => workspaces.beginArchiving(workspaceId, archiving));
  const begun = client.createAgent({ provider: "claude", cwd, workspaceId, initialPrompt: "Hello" });
  await expect(begun).rejects.toThrow("being archived");
  prepare.mockRestore();
  expect(agents.inWorkspace(workspaceId)).toEqual([]);
  const { error } = await client.createTerminal(cwd, undefined, undefined, { workspaceId });
  expect(error).toMatch("being archived");
  await client.archiveWorkspace(workspaceId);
});

test("changes that no longer fit their branch wait among the stashes", async () => {
  const { id, git } = await makeWorktree("moved-on");
  await client.archiveWorkspace(id);
  const elsewhere = join(local.home, "elsewhere");
  execFileSync("git", ["worktree", "add", "--quiet", elsewhere, "moved-on"], { cwd: repository });
  await writeFile(join(elsewhere, "a.txt"), "theirs\n");
  execFileSync("git", ["commit", "--quiet", "--all", "--message", "b"], { cwd: elsewhere });
  execFileSync("git", ["worktree", "remove", elsewhere], { cwd: repository });
  await client.restoreWorkspace(id);
  expect(git("status", "--porcelain")).toBe('?? "\\303\\274 new.txt"\n');
  const { entries } = await client.stashList(repository, { ruvakOnly: true });
  expect(entries).toMatchObject([{ branch: "moved-on" }]);
  git("stash", "drop");
});

test.each([
  ["another repository", (folder: string) => execFileSync("git", ["init", "--quiet", join(folder, "inner")])],
  [
    "commits on no branch",
    (folder: string) => execFileSync("git", ["checkout", "--quiet", "--detach"], { cwd: folder }),
  ],
])("a worktree with %s stays when it is put away", async (what, prepare) => {
  const { id, folder, git } = await makeWorktree(what.replaceAll(" ", "-"));
  prepare(folder);
  const before = git("status", "--porcelain");
  const warn = vi.spyOn(console, "warn").mockReturnValueOnce();
  await client.archiveWorkspace(id);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
  expect(await client.inspectWorkspaceRecovery(id)).toMatchObject({ action: "unarchive" });
  await client.restoreWorkspace(id);
  expect(git("status", "--porcelain")).toBe(before);
});

test("branches with much the same name get a worktree each, and one is put away only if all that is said of it is true", async () => {
  const folders: string[] = [];
  for (const branchName of ["a/b", "a-b"]) {
    const source = { kind: "worktree" as const, cwd: repository, branchName };
    const made = await client.createWorkspace({ source });
    expect(made).toMatchObject({ workspace: { name: branchName }, error: null });
    folders.push(made.workspace!.workspaceDirectory);
  }
  await client.createWorkspace({ source: { kind: "directory", path: folders[1]! } });
  const wanted = { repoRoot: repository, worktreePath: folders[1]!, scope: "worktree" as const };
  expect(await client.archiveRuvakWorktree({ ...wanted, branchName: "a/b" })).toMatchObject({ success: false });
  expect(await client.archiveRuvakWorktree({ ...wanted, branchName: "a-b" })).toMatchObject({ success: true });
  const left = (await client.fetchWorkspaces()).entries.map(({ workspaceDirectory }) => workspaceDirectory);
  expect(folders.map((folder) => left.includes(folder))).toEqual([true, false]);
});

test("a branch that looks like an option is refused", async () => {
  const source = { kind: "worktree" as const, cwd: repository, branchName: "--force" };
  const error = expect.stringContaining("can't be the name");
  expect(await client.createWorkspace({ source })).toMatchObject({ workspace: null, error });
});

test("what a workspace shows follows its agents, its labels and its files", async () => {
  const { workspace } = await client.openProject(repository);
  const { id } = workspace!;
  const find = async () => (await client.fetchWorkspaces({ filter: { idPrefix: id } })).entries[0]!;
  const agent = await client.createAgent({ provider: "claude", cwd: repository, initialPrompt: "/export" });
  await client.waitForFinish(agent.id);
  expect((await find()).status).toBe("needs_input");
  await client.cancelAgent(agent.id);
  await client.markWorkspaceUnread(id);
  expect((await find()).status).toBe("attention");
  await client.clearWorkspaceAttention([id]);
  await client.setWorkspaceLabel({ workspaceId: id, label: { name: "b", color: "sky" }, assigned: true });
  await client.setWorkspaceTitle(id, " Letters ");
  await writeFile(join(repository, "a.txt"), "b\nc\n");
  await local.daemon.host.world.workspaces.readCheckout(id);
  expect(await find()).toMatchObject({
    status: "done",
    labels: ["b"],
    title: "Letters",
    diffStat: { additions: 2, deletions: 1 },
  });
});

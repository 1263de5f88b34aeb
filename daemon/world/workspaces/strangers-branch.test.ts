import { execFileSync } from "node:child_process";
import { chmod, mkdir, mkdtemp, readFile, readdir, realpath, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { playForge, writeForgeFile } from "../../demo/played-forge/played-forge.ts";
import { renameBranch, switchBranch } from "../checkouts/branches.ts";
import { commit, push } from "../checkouts/change-checkout.ts";
import { discardChanges } from "../checkouts/discard-changes.ts";
import { git as runGit } from "../checkouts/git.ts";
import { mergeFromBase, mergeIntoBase } from "../checkouts/merge.ts";
import { pull } from "../checkouts/pull.ts";
import { popStash, saveStash } from "../checkouts/stashes.ts";
import { isBlockedFolder } from "../checkouts/strangers-folders.ts";
import { openWorld } from "../world.ts";
import { archiveWorkspace, restoreWorkspace } from "./archive-workspace.ts";
import { makeWorkspace } from "./make-workspace.ts";
import { Setups } from "./setups.ts";

/** Those of git's that a checkout, an index or a ref can start, and those of a commit, a merge and a push. */
const hooks = `post-checkout post-index-change reference-transaction
  pre-commit commit-msg post-commit post-merge pre-push`.split(/\s+/);

/** A workspace of somebody else's change request, in a project that has its hooks in its folder. */
async function prepare() {
  const home = await realpath(await mkdtemp(join(tmpdir(), "ruvak-")));
  onTestFinished(() => rm(home, { recursive: true }));
  const [repository, marks] = [join(home, "project"), join(home, "marks")];
  await mkdir(marks);
  const git = (...args: string[]) => execFileSync("git", args, { cwd: repository, stdio: "pipe" });
  const commitAll = () => {
    git("add", ".");
    git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", "a");
  };
  execFileSync("git", ["init", "--quiet", "--initial-branch", "main", repository]);
  await writeFile(join(repository, "a.txt"), "a");
  await mkdir(join(repository, "hooks"));
  for (const hook of hooks) {
    const file = join(repository, "hooks", hook);
    await writeFile(file, `#!/bin/sh\n[ ! -e on-hook.sh ] || sh on-hook.sh ${hook}\n`);
    await chmod(file, 0o755);
  }
  commitAll();
  git("switch", "--quiet", "--create", "faster");
  await writeFile(join(repository, "on-hook.sh"), `touch ${marks}/$1`);
  const worktree = { setup: `touch ${marks}/setup`, teardown: `touch ${marks}/teardown` };
  await writeFile(join(repository, "ruvak.json"), JSON.stringify({ worktree }));
  commitAll();
  git("switch", "--quiet", "main");
  const address = "https://github.example.org/mara/supper.git";
  git("remote", "add", "origin", address);
  git("clone", "--quiet", "--bare", repository, `${repository}.git`);
  git("push", "--quiet", `${repository}.git`, "faster:refs/pull/7/head");
  git("config", `url.${repository}.git.insteadOf`, address);
  git("config", "core.hooksPath", "hooks"); // As hook managers do.

  const world = await openWorld({ home, serverId: "s", speed: Infinity });
  onTestFinished(() => world.close());
  const item = { kind: "change_request" as const, number: 7, title: "Faster", url: "", state: "open" };
  playForge(world);
  await writeForgeFile(home, {
    authState: "authenticated",
    items: [{ ...item, forge: "github", body: null, labels: [], headRefName: "lena:faster" }],
  });
  const checkoutSource = { kind: "change_request" as const, number: 7 };
  const workspace = await makeWorkspace(world, { kind: "worktree", cwd: repository, checkoutSource });
  return { home, repository, marks, git, world, id: workspace.id, folder: workspace.workspaceDirectory };
}

test("nothing of a stranger's branch runs before a person has its setup run", async () => {
  const { repository, marks, world, id, folder } = await prepare();
  for (const file of ["a.txt", "new.txt"]) await writeFile(join(folder, file), "work");
  await archiveWorkspace(world, id);
  await restoreWorkspace(world, id);
  expect(await readFile(join(folder, "a.txt"), "utf8")).toBe("work");
  expect(await readFile(join(folder, "new.txt"), "utf8")).toBe("work");
  expect(await readdir(marks)).toEqual([]);
  expect(world.setups.find(id)?.status).toBe("blocked");

  await renameBranch(folder, "fast");
  await archiveWorkspace(world, id);
  const again = { kind: "worktree", cwd: repository, action: "checkout", refName: "fast" } as const;
  const other = await makeWorkspace(world, again);
  expect(await readdir(marks)).toEqual([]);
  world.setups.start(other.id);
  await vi.waitFor(() => expect(world.setups.find(other.id)?.status).toBe("completed"));
  await archiveWorkspace(world, other.id);
  expect(await readdir(marks)).toEqual(expect.arrayContaining(["setup", "teardown"]));
});

test("git starts no hook of a stranger's branch until its setup is run, whoever opens its folder and whatever is pressed", async () => {
  const { home, marks, git, world, id, folder } = await prepare();
  for (const setting of ["user.name", "user.email"]) git("config", setting, "a");
  const news = git("commit-tree", "-p", "lena-faster", "-m", "b", "lena-faster^{tree}").toString().trim();
  git("update-ref", "refs/ruvak/requests/7", news);
  const link = join(home, "link");
  await symlink(join(folder, "hooks"), link);
  const others: string[] = [];
  for (const path of [folder, link]) {
    const other = await makeWorkspace(world, { kind: "directory", path });
    expect(world.setups.find(other.id)).toMatchObject({ status: "blocked", blockedSource: { number: 7 } });
    others.push(other.id);
  }

  // Many people have programs looked for in a folder of wherever they are.
  const tools = join(folder, "../tools");
  await mkdir(tools);
  await writeFile(join(tools, "git"), `#!/bin/sh\ntouch ${marks}/git`, { mode: 0o755 });
  vi.stubEnv("PATH", `../tools${delimiter}${process.env["PATH"]}`);
  onTestFinished(() => void vi.unstubAllEnvs());

  const branch = "lena-faster";
  const write = (text: string) => writeFile(join(folder, "a.txt"), text);
  const commitText = (text: string) => write(text).then(() => commit(folder, { branch, addAll: true, message: text }));
  const acts: Record<string, () => Promise<unknown>> = {
    pull: () => pull(link, branch),
    commit: () => commitText("1"),
    stash: () => write("2").then(() => saveStash(link)),
    pop: () => popStash(folder, 0),
    discard: () => discardChanges(folder, ["a.txt"]),
    update: () => mergeFromBase(folder, { branch, baseRef: "main" }),
    merge: () => mergeIntoBase(folder, { branch, baseRef: "main" }),
    switch: () => switchBranch(folder, "faster"),
    back: () => switchBranch(folder, branch),
  };
  const started: string[] = [];
  for (const [name, act] of Object.entries(acts)) {
    await act();
    for (const mark of await readdir(marks)) started.push(`${name}: ${mark}`);
  }
  expect(started).toEqual([]);

  // Hooks that lie elsewhere upload what git itself doesn't.
  const elsewhere = join(home, "elsewhere");
  await mkdir(elsewhere);
  await symlink(join(folder, "hooks/pre-push"), join(elsewhere, "pre-push"));
  for (const hooksPath of ["hooks", link, elsewhere]) {
    git("config", "core.hooksPath", hooksPath);
    await expect(push(folder, branch)).rejects.toThrow('Press "Run setup" first');
  }
  await rm(join(elsewhere, "pre-push"));
  await writeFile(join(elsewhere, "pre-push"), `#!/bin/sh\ntouch ${marks}/upload`, { mode: 0o755 });
  await push(folder, branch);
  expect(await readdir(marks)).toEqual(["upload"]);

  // The settings of a repository that a branch brings along can name programs.
  const bare = join(folder, "bare");
  execFileSync("git", ["clone", "--quiet", "--bare", folder, bare]);
  await expect(runGit(bare, ["rev-parse", "HEAD"])).rejects.toThrow("cannot use bare repository");
  await rm(bare, { recursive: true });

  git("config", "core.hooksPath", "hooks");
  await archiveWorkspace(world, id); // The others go on in its folder.
  world.setups.start(others[1]!);
  for (const other of others) await vi.waitFor(() => expect(world.setups.find(other)?.status).toBe("completed"));
  vi.unstubAllEnvs();
  await commitText("3");
  await push(folder, branch);
  expect(await readdir(marks)).toEqual(expect.arrayContaining(["setup", "pre-commit", "pre-push"]));
});

test("a branch that was begun on a stranger's waits as well, and the person's own doesn't", async () => {
  const { repository, git, world, id, folder } = await prepare();
  for (const setting of ["user.name", "user.email"]) git("config", setting, "a");
  git("branch", "own", "main");
  const change = async (branch: string, ...create: string[]) => {
    execFileSync("git", ["switch", "--quiet", ...create, branch], { cwd: folder });
    await writeFile(join(folder, "a.txt"), branch);
    await commit(folder, { branch, addAll: true, message: branch });
  };
  await change("next", "--create");
  await change("own");
  await archiveWorkspace(world, id);
  const open = (refName: string) => makeWorkspace(world, { kind: "worktree", cwd: repository, refName });
  const isBlocked = async (branch: string) => world.setups.isBlocked((await open(branch)).id);
  expect([await isBlocked("next"), await isBlocked("main")]).toEqual([true, false]);
  const own = await makeWorkspace(world, { kind: "worktree", cwd: repository, action: "checkout", refName: "own" });
  expect(world.setups.isBlocked(own.id)).toBe(false);

  // Its author begins anew, and all see that.
  git("branch", "later", "next");
  const news = git("commit-tree", "-p", "main", "-m", "b", "lena-faster^{tree}").toString().trim();
  git("push", "--quiet", "--force", `${repository}.git`, `${news}:refs/pull/7/head`);
  const checkoutSource = { kind: "change_request" as const, number: 7 };
  await makeWorkspace(world, { kind: "worktree", cwd: repository, checkoutSource });
  expect(await isBlocked("later")).toBe(true);

  // As many people have it, who look at a lot of change requests.
  git("config", "--add", "remote.origin.fetch", "+refs/pull/*/head:refs/remotes/origin/pr/*");
  git("fetch", "--quiet");
  await archiveWorkspace(world, own.id);
  const merged = git("commit-tree", "-p", "own", "-p", news, "-m", "c", "own^{tree}").toString().trim();
  git("branch", "--force", "own", merged);
  await restoreWorkspace(world, own.id);
  expect(world.setups.isBlocked(own.id)).toBe(true);
});

test("neither a push nor a merge of what waits is a yes, and a yes stays when the same request waits elsewhere", async () => {
  const { repository, marks, git, world, id } = await prepare();
  const open = (source: object) => makeWorkspace(world, { kind: "worktree", cwd: repository, ...source });
  git("push", "--quiet", "origin", "lena-faster");
  const pushed = await open({ refName: "origin/lena-faster" });
  expect(world.setups.isBlocked(pushed.id)).toBe(true);
  const own = await open({ refName: "main" });
  const merge = ["-c", "core.hooksPath=/dev/null", "merge", "--quiet", "lena-faster"];
  execFileSync("git", merge, { cwd: own.workspaceDirectory });
  await archiveWorkspace(world, own.id);
  expect(await readdir(marks)).toEqual([]);

  world.setups.start(id);
  await vi.waitFor(() => expect(world.setups.find(id)?.status).toBe("completed"));
  await open({ checkoutSource: { kind: "change_request", number: 7 } });
  await archiveWorkspace(world, id);
  await restoreWorkspace(world, id);
  expect(world.setups.isBlocked(id)).toBe(false);
});

test("what is left of a workspace that could not be made blocks nobody after a yes", async () => {
  const { home, repository, world } = await prepare();
  const checkoutSource = { kind: "change_request" as const, number: 7 };
  const open = () => makeWorkspace(world, { kind: "worktree", cwd: repository, checkoutSource });
  vi.spyOn(world.workspaces, "add").mockRejectedValueOnce(new Error("The disk is full."));
  await expect(open()).rejects.toThrow("full");
  const { id, workspaceDirectory } = await open();
  world.setups.start(id);
  await vi.waitFor(() => expect(world.setups.find(id)?.status).toBe("completed"));
  await world.setups.close();
  await Setups.open(home, world.workspaces); // As the next start does.
  expect(isBlockedFolder(workspaceDirectory)).toBe(false);
});

import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { chmod, mkdir, mkdtemp, readFile, readdir, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { openWorld, type World } from "../world.ts";
import { archiveWorkspace, inspectRecovery, restoreWorkspace } from "./archive-workspace.ts";
import { makeWorkspace } from "./make-workspace.ts";

const person = ["-c", "user.name=A", "-c", "user.email=a@example.org", "-c", "protocol.file.allow=always"];
const git = (cwd: string, ...args: string[]) =>
  execFileSync("git", [...person, ...args], { cwd, encoding: "utf8", stdio: "pipe" }).trim();

let home: string;
let repository: string;
let world: World;

async function makeRepository(name: string): Promise<string> {
  const folder = join(home, name);
  await mkdir(folder);
  git(folder, "init", "--quiet", "--initial-branch", "main");
  await writeFile(join(folder, "a.txt"), "a\n");
  git(folder, "add", ".");
  git(folder, "commit", "--quiet", "--message", "a");
  return folder;
}

beforeEach(async () => {
  home = await realpath(await mkdtemp(join(tmpdir(), "ruvak-")));
  onTestFinished(() => rm(home, { recursive: true }));
  repository = await makeRepository("project");
  world = await openWorld({ home, serverId: "s", speed: Infinity });
  onTestFinished(() => world.close());
});

/** As each run of a schedule does. */
async function makeRun() {
  const source = { kind: "worktree", cwd: repository, worktreeSlug: "look" } as const;
  const { id, name, workspaceDirectory: folder } = await makeWorkspace(world, source);
  return { id, name, folder };
}

/** Something new, and something changed. */
async function work(folder: string, text: string): Promise<void> {
  for (const file of ["a.txt", "new.txt"]) await writeFile(join(folder, file), text);
}
const readWork = (folder: string) =>
  Promise.all(["a.txt", "new.txt"].map((file) => readFile(join(folder, file), "utf8")));

test("a name that git has as a folder of branches is taken", async () => {
  git(repository, "branch", "look/around");
  expect((await makeRun()).name).toBe("look-2");
});

test("runs of one schedule come back side by side, each with its own work", async () => {
  const first = await makeRun();
  await work(first.folder, "first");
  await archiveWorkspace(world, first.id);
  const second = await makeRun();
  await work(second.folder, "second");
  await restoreWorkspace(world, first.id);
  expect(await readWork(first.folder)).toEqual(["first", "first"]);
  expect(await readWork(second.folder)).toEqual(["second", "second"]);
  expect([first, second].map(({ folder }) => git(folder, "branch", "--show-current"))).toEqual(["look", "look-2"]);
});

test.each([
  ["and its changes", () => {}],
  [
    "and changes that an older version kept",
    () =>
      git(repository, "update-ref", "-d", git(repository, "for-each-ref", "--format=%(refname)", "refs/ruvak/**/head")),
  ],
])("a worktree comes back with its commits %s where its branch has been tidied up", async (_name, age) => {
  const { id, folder } = await makeRun();
  await writeFile(join(folder, "committed.txt"), "committed");
  git(folder, "add", ".");
  git(folder, "commit", "--quiet", "--message", "b");
  await work(folder, "work");
  await archiveWorkspace(world, id);
  git(repository, "branch", "--quiet", "-D", "look");
  age();
  await restoreWorkspace(world, id);
  expect(await readWork(folder)).toEqual(["work", "work"]);
  expect(git(folder, "log", "--format=%s", "look")).toBe("b\na");
  expect(git(repository, "for-each-ref", "refs/ruvak")).toBe("");
});

test("where two share a folder already, the one that was there last has it, and the other waits untouched", async () => {
  const first = await makeRun();
  await work(first.folder, "first");
  await archiveWorkspace(world, first.id);
  const second = await makeRun();
  await work(second.folder, "second");
  await world.workspaces.change(first.id, { directory: second.folder });
  const kept = git(repository, "for-each-ref", "refs/ruvak");
  expect(kept).toContain(first.id);
  const expectRefusal = async () => {
    expect(await inspectRecovery(world, first.id)).toMatchObject({
      kind: "unavailable",
      message: expect.stringContaining("look-2"),
    });
    await expect(restoreWorkspace(world, first.id)).rejects.toThrow("look-2");
    expect(await readWork(second.folder)).toEqual(["second", "second"]);
    expect(git(repository, "for-each-ref", "refs/ruvak")).toBe(kept);
  };
  await expectRefusal();
  // Its folder stays, since something in it can't be kept elsewhere.
  git(second.folder, "checkout", "--quiet", "--detach");
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  await archiveWorkspace(world, second.id);
  warn.mockRestore();
  await expectRefusal();

  await restoreWorkspace(world, second.id);
  git(second.folder, "switch", "--quiet", "look-2");
  await archiveWorkspace(world, second.id);
  await restoreWorkspace(world, first.id);
  expect(await readWork(second.folder)).toEqual(["first", "first"]);
});

test("a new file that was kept is not lost when another of its name has come meanwhile", async () => {
  const { id, folder } = await makeRun();
  await writeFile(join(folder, "new.txt"), "kept");
  await archiveWorkspace(world, id);
  git(repository, "switch", "--quiet", "look");
  await writeFile(join(repository, "new.txt"), "newer");
  git(repository, "add", ".");
  git(repository, "commit", "--quiet", "--message", "b");
  git(repository, "switch", "--quiet", "main");
  await restoreWorkspace(world, id);
  expect(await readFile(join(folder, "new.txt"), "utf8")).toBe("newer");
  expect(git(repository, "stash", "show", "--patch")).toContain("+kept");
});

test("a worktree whose branch is in use elsewhere comes back once that folder has another branch", async () => {
  const { id, folder } = await makeRun();
  await work(folder, "first");
  await archiveWorkspace(world, id);
  git(repository, "switch", "--quiet", "look");
  await expect(restoreWorkspace(world, id)).rejects.toThrow(
    `Its branch is in use in ${repository}. Switch that folder to another branch, then press Retry: the run comes back with all its work.`,
  );
  git(repository, "switch", "--quiet", "main");
  await restoreWorkspace(world, id);
  expect(await readWork(folder)).toEqual(["first", "first"]);
});

test("a worktree comes back where a program that still ran has left something in its place", async () => {
  const { id, folder } = await makeRun();
  await work(folder, "first");
  await archiveWorkspace(world, id);
  await mkdir(folder);
  await writeFile(join(folder, "late.log"), "late");
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  await restoreWorkspace(world, id);
  expect(await readWork(folder)).toEqual(["first", "first"]);
  const [, place = ""] = /lies in (\S+) now/.exec(String(warn.mock.lastCall?.[0])) ?? [];
  warn.mockRestore();
  expect(await readFile(join(place, "late.log"), "utf8")).toBe("late");
});

const look = async () => ({
  branches: git(repository, "branch", "--format=%(refname:short)"),
  worktrees: git(repository, "worktree", "list", "--porcelain"),
  folders: await readdir(join(home, "worktrees"), { recursive: true }).catch(() => []),
});

test("a hook that fails leaves nothing of a new worktree, and keeps no archived one from coming back", async () => {
  const { id, folder } = await makeRun();
  await work(folder, "first");
  await archiveWorkspace(world, id);
  const elsewhere = join(home, "elsewhere");
  git(repository, "worktree", "add", "--quiet", elsewhere);
  await rm(elsewhere, { recursive: true }); // As if its disk were not plugged in.
  const before = await look();
  const hook = join(repository, ".git/hooks/post-checkout");
  await writeFile(hook, "#!/bin/sh\necho not today >&2\nexit 1\n");
  await chmod(hook, 0o755);
  await expect(makeRun()).rejects.toThrow("not today");
  expect(await look()).toEqual(before);
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  await restoreWorkspace(world, id);
  warn.mockRestore();
  expect(await readWork(folder)).toEqual(["first", "first"]);
});

test("a checkout that fails leaves no branch", async () => {
  await writeFile(join(repository, ".gitattributes"), "a.txt filter=broken");
  git(repository, "add", ".");
  git(repository, "commit", "--quiet", "--message", "b");
  for (const [name, value] of Object.entries({ smudge: "false", required: "true" })) {
    git(repository, "config", `filter.broken.${name}`, value);
  }
  await expect(makeRun()).rejects.toThrow("a.txt");
  expect((await look()).branches).toBe("main");
});

test("a submodule keeps a worktree only while it holds work of its own", async () => {
  const library = await makeRepository("library");
  git(repository, "submodule", "--quiet", "add", library, "lib");
  git(repository, "commit", "--quiet", "--message", "b");
  const { id, folder } = await makeRun();
  const fill = () => git(folder, "submodule", "--quiet", "update", "--init");
  const archiveAndLook = async () => {
    const warn = vi.spyOn(console, "warn").mockReturnValue();
    await archiveWorkspace(world, id);
    warn.mockRestore();
    const isThere = existsSync(folder);
    await restoreWorkspace(world, id);
    return isThere;
  };
  await work(folder, "first");
  expect(await archiveAndLook()).toBe(false);
  expect(await readWork(folder)).toEqual(["first", "first"]);
  fill();
  const inside = join(folder, "lib");
  git(library, "commit", "--quiet", "--allow-empty", "--message", "newer");
  git(inside, "fetch", "--quiet");
  git(inside, "checkout", "--quiet", "origin/main");
  git(folder, "add", "lib");
  expect(await archiveAndLook()).toBe(false);
  expect(git(folder, "status", "--porcelain")).toContain("M  lib");

  fill();
  await writeFile(join(inside, "new.txt"), "new");
  expect(await archiveAndLook()).toBe(true);
  git(inside, "add", ".");
  git(inside, "stash", "--quiet");
  expect(await archiveAndLook()).toBe(true);
  git(inside, "stash", "drop", "--quiet");
  git(inside, "commit", "--quiet", "--allow-empty", "--message", "b");
  expect(await archiveAndLook()).toBe(true);
  expect(git(inside, "log", "-1", "--format=%s")).toBe("b");
});

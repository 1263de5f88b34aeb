import { execFileSync } from "node:child_process";
import { existsSync, rmSync } from "node:fs";
import { cp, mkdir, mkdtemp, readFile, realpath, rm, symlink, utimes, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import type { SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
let client: DaemonClient;
/** A repository with a remote, on the branch "feature", one commit ahead of "main". */
let cwd: string;
/** The same for all tests: each gets a copy. */
let template: string;

const git = (...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8" }).trim();
const write = (path: string, text: string) => writeFile(join(cwd, path), text);
async function commit(path: string, text: string) {
  await write(path, text);
  git("add", ".");
  git("commit", "--quiet", "--message", `Write ${path}`);
}

beforeAll(async () => {
  template = await mkdtemp(join(local.home, "template-"));
  cwd = join(template, "checkout");
  execFileSync("git", ["init", "--quiet", "--initial-branch", "main", cwd]);
  git("config", "user.name", "A");
  git("config", "user.email", "a@example.org");
  await commit("a.txt", "one\ntwo\nthree\n");
  git("clone", "--quiet", "--bare", ".", "../remote.git");
  git("remote", "add", "origin", "../remote.git");
  git("push", "--quiet", "--set-upstream", "origin", "main");
  git("switch", "--quiet", "--create", "feature");
  await commit("b.txt", "b\n");
});
beforeEach(async () => {
  client = await local.connect();
  const folder = await mkdtemp(join(await realpath(local.home), "test-"));
  await cp(template, folder, { recursive: true });
  cwd = join(folder, "checkout");
});

test("a mere look runs nothing that the repository itself names", async () => {
  const program = join(cwd, "../program");
  await writeFile(program, '#!/bin/sh\necho "$0 $*" >> "$(dirname "$0")/ran"\ncat\n', { mode: 0o755 });
  await commit(".gitattributes", "* filter=a=b diff=d\n");
  git("config", "filter.a=b.required", "true");
  for (const name of ["filter.a=b.clean", "core.fsmonitor", "diff.external", "diff.d.textconv"]) {
    git("config", name, program);
  }
  git("config", "core.hooksPath", join(cwd, "../hooks"));
  await mkdir(join(cwd, "../hooks"));
  await cp(program, join(cwd, "../hooks/post-index-change"));

  await write("a.txt", "one\n2\nthree\n");
  await write("new.txt", "new\n");
  await utimes(join(cwd, "b.txt"), 1, 1); // Git has to read it again to know that it is the same.
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ isDirty: true });
  const diff = await client.observeCheckoutDiff(cwd, { mode: "uncommitted" }).ready;
  expect(diff.files.map(({ path }) => path)).toEqual(["a.txt", "new.txt"]);
  await client.listCheckoutCommits(cwd);
  await client.getDirectorySuggestions({ cwd, includeFiles: true, query: "a" });
  expect(existsSync(join(cwd, "../ran"))).toBe(false);
});

test("the working diff shows every kind of change, and is sent again when a file changes", async () => {
  await write("a.txt", "one\n2\nthree\n");
  git("mv", "b.txt", "c.txt");
  await write("new *.txt", "\tx");
  await write('ü "q".bin', "\0");
  const diff = client.observeCheckoutDiff(cwd, { mode: "uncommitted" });
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  diff.subscribe({ snapshot() {}, update: updates });
  const snapshot = await diff.ready;
  expect(snapshot).toMatchObject({
    error: null,
    files: [
      {
        path: "a.txt",
        additions: 1,
        deletions: 1,
        hunks: [
          {
            oldStart: 1,
            newCount: 3,
            lines: [
              { type: "header", content: "@@ -1,3 +1,3 @@" },
              { type: "context", content: "one" },
              { type: "remove", content: "two" },
              { type: "add", content: "2" },
              { type: "context", content: "three" },
            ],
          },
        ],
      },
      { path: "c.txt", oldPath: "b.txt", hunks: [] },
      { path: "new *.txt", isNew: true, hunks: [{ newStart: 1, lines: [{}, { type: "add", content: "\tx" }, {}] }] },
      { path: 'ü "q".bin', status: "binary" },
    ],
  });

  await write("a.txt", "one\ntwo\nthree\n");
  await vi.waitFor(() => expect(updates).toHaveBeenCalledOnce());
  expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { files: [{ path: "c.txt" }, {}, {}] } });
});

test("a branch is compared with the main one, commit by commit or as a whole", async () => {
  git("mv", "b.txt", "c.txt");
  git("commit", "--quiet", "--message", "Rename");
  const { files } = await client.getCheckoutDiff(cwd, { mode: "base" });
  expect(files).toMatchObject([{ path: "c.txt", isNew: true, additions: 1 }]);

  const { baseRef, commits } = await client.listCheckoutCommits(cwd);
  expect(baseRef).toBe("main");
  expect(commits).toMatchObject([
    { subject: "Rename", isOnBase: false, isOnRemote: false, files: [{ path: "c.txt", status: "renamed" }] },
    { subject: "Write b.txt", files: [{ path: "b.txt", status: "added", additions: 1, deletions: 0 }] },
    { subject: "Write a.txt", isOnBase: true, isOnRemote: true },
  ]);
  const { file } = await client.getCommitFileDiff(cwd, commits[0]!.sha, "c.txt");
  expect(file).toMatchObject({ oldPath: "b.txt", isNew: false });
});

test("whoever follows hears what others do in a workspace's folder", async () => {
  await client.openProject(cwd);
  const events = client.observeEvents(["checkout_status_update"]);
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  git("switch", "--quiet", "main");
  await vi.waitFor(() => expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { cwd, currentBranch: "main" } }));
  const { entries } = await client.fetchWorkspaces();
  expect(entries.find(({ workspaceDirectory }) => workspaceDirectory === cwd)?.name).toBe("main");
});

test("a plain folder that becomes a repository is shown as one, and followed", async () => {
  cwd = await mkdtemp(join(await realpath(local.home), "plain-"));
  await client.openProject(cwd);
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ isGit: false });
  const events = client.observeEvents(["checkout_status_update"]);
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  const shows = (payload: object) =>
    vi.waitFor(() => expect(updates.mock.lastCall?.[0]).toMatchObject({ payload: { cwd, ...payload } }));
  git("init", "--quiet", "--initial-branch", "main");
  await shows({ isGit: true, currentBranch: "main", isDirty: false });
  await write("a.txt", "a");
  await shows({ isDirty: true });
  const find = async () => (await client.fetchWorkspaces()).entries.find((each) => each.workspaceDirectory === cwd);
  await vi.waitFor(async () => expect(await find()).toMatchObject({ projectKind: "git" }));
});

test("uncommitted changes are in the way of another branch until they are stashed", async () => {
  await write("new.txt", "n");
  expect(await client.checkoutSwitchBranch(cwd, "main")).toMatchObject({
    success: false,
    error: { message: expect.stringContaining("uncommitted") },
  });
  await client.stashSave(cwd, { branch: "feature" });
  expect(await client.checkoutSwitchBranch(cwd, "main")).toMatchObject({ success: true, source: "local" });
  const { entries } = await client.stashList(cwd, { ruvakOnly: true });
  expect(entries).toMatchObject([{ index: 0, branch: "feature", isRuvak: true }]);
  expect(await client.stashPop(cwd, 0)).toMatchObject({ success: true });
  expect(git("status", "--porcelain")).toBe("?? new.txt");
});

test("another branch is checked out, whatever a hook has to say of it", async () => {
  await mkdir(join(cwd, ".git/hooks"), { recursive: true });
  await writeFile(join(cwd, ".git/hooks/post-checkout"), "#!/bin/sh\nexit 2\n", { mode: 0o755 });
  expect(await client.checkoutSwitchBranch(cwd, "main")).toMatchObject({ success: true, source: "local" });
});

test("a repository within is not committed, and in nobody's way", async () => {
  await mkdir(join(cwd, "folder"));
  await write("folder/new.txt", "new");
  git("init", "--quiet", "folder/empty");
  git("clone", "--quiet", "../remote.git", "clo*ne");
  expect(await client.checkoutCommit(join(cwd, "folder"), { addAll: true })).toMatchObject({ error: null });
  expect(git("show", "--format=", "--name-only")).toBe("folder/new.txt");
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ isDirty: false });
  expect(await client.checkoutSwitchBranch(cwd, "main")).toMatchObject({ error: null });
});

test("a submodule is not in the way of another branch: it can't be stashed", async () => {
  git("-c", "protocol.file.allow=always", "submodule", "--quiet", "add", "../remote.git", "inner");
  git("commit", "--quiet", "--message", "Add inner");
  git("branch", "other");
  await write("inner/a.txt", "changed\n");
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ isDirty: false });
  expect(await client.checkoutSwitchBranch(cwd, "other")).toMatchObject({ error: null });
  // Git leaves it at its commit when the branch changes, so that it often differs from what the branch has.
  git("-C", "inner", "-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "-am", "Change");
  expect(await client.checkoutSwitchBranch(cwd, "feature")).toMatchObject({ error: null });
});

test("what is new begins at the branch itself once its namesake on the remote is gone", async () => {
  git("push", "--quiet", "--set-upstream", "origin", "feature");
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ upstreamRef: "refs/remotes/origin/feature" });
  git("push", "--quiet", "origin", "--delete", "feature");
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ currentBranch: "feature", upstreamRef: null });
});

test("a remote that is long gone doesn't keep the others from being asked", async () => {
  git("remote", "add", "old", "../gone.git");
  expect(await client.checkoutRefresh(cwd)).toMatchObject({ success: true });
  git("remote", "set-url", "origin", "../gone.git");
  expect(await client.checkoutRefresh(cwd)).toMatchObject({ success: false });
});

test("discarding brings back what was committed, and takes names as they are", async () => {
  await write("a.txt", "changed");
  await write("b.txt", "changed");
  await write("*.txt", "new");
  await client.checkoutDiscardChanges(cwd, { paths: ["*.txt", "a.txt"] });
  expect(git("status", "--porcelain")).toBe("M b.txt");
});

test("discarding in a folder leaves the rest of the repository alone", async () => {
  await write("a.txt", "changed");
  await write("new.txt", "new");
  await mkdir(join(cwd, "folder"));
  for (const path of ["../a.txt", "x/../../new.txt", join(cwd, "new.txt")]) {
    expect(await client.checkoutDiscardChanges(join(cwd, "folder"), { paths: [path] })).toMatchObject({
      success: false,
    });
  }
  expect(git("status", "--porcelain")).toBe("M a.txt\n?? new.txt");

  await commit("folder/a.txt", "known");
  await write("folder/a.txt", "changed");
  await write("folder/new.txt", "new");
  await write("a.txt", "changed again");
  await client.checkoutDiscardChanges(join(cwd, "folder"), { paths: ["a.txt", "new.txt"] });
  expect(git("status", "--porcelain")).toBe("M a.txt");
});

test("discarding a folder takes all that is new in it, and leaves ignored files and other repositories alone", async () => {
  await mkdir(join(cwd, "folder/deep"), { recursive: true });
  await commit("folder/known.txt", "known");
  await commit("folder/moved.txt", "moved\n".repeat(9));
  await commit(".gitignore", "*.log\n");
  await write("folder/known.txt", "changed");
  await write("folder/new.txt", "new");
  await write("folder/deep/staged.txt", "new");
  await write("folder/forced.log", "new");
  git("mv", "folder/moved.txt", "folder/deep/here.txt");
  git("add", "folder/deep", "--force", "folder/forced.log");
  git("init", "--quiet", "folder/other");
  await write("folder/other/work.txt", "precious");
  await write("folder/ignored.log", "ignored");
  await write("a.txt", "changed");
  expect(await client.checkoutDiscardChanges(cwd, { paths: ["folder"] })).toMatchObject({ success: true });
  expect(git("status", "--porcelain")).toBe("M a.txt\n?? folder/other/");
  expect(git("ls-files", "--others", "--ignored", "--exclude-standard")).toBe("folder/ignored.log");
  expect(existsSync(join(cwd, "folder/other/work.txt"))).toBe(true);
});

test("what stands in the way of a discarded file is kept, and the refusal changes nothing", async () => {
  await mkdir(join(cwd, "folder"));
  await commit("folder/known.txt", "known");
  await write("b.txt", "changed");
  await rm(join(cwd, "folder"), { recursive: true });
  await write("folder", "precious");
  const before = git("status", "--porcelain");
  expect(await client.checkoutDiscardChanges(cwd, { paths: ["b.txt", "folder/known.txt"] })).toMatchObject({
    success: false,
    error: { message: '"folder" is in the way of "folder/known.txt". Move it elsewhere first.' },
  });
  await writeFile(join(cwd, ".git/index.lock"), "");
  expect(await client.checkoutDiscardChanges(cwd, { paths: ["b.txt"] })).toMatchObject({ success: false });
  await rm(join(cwd, ".git/index.lock"));
  expect([git("status", "--porcelain"), await readFile(join(cwd, "folder"), "utf8")]).toEqual([before, "precious"]);
  await client.checkoutDiscardChanges(cwd, { paths: ["folder"] });
  expect(await readFile(join(cwd, "folder/known.txt"), "utf8")).toBe("known");
});

test("nothing is discarded but what was shown", async () => {
  await mkdir(join(cwd, "folder/deep"), { recursive: true });
  await commit("folder/known.txt", "known\n");
  await commit("folder/spaced.txt", "a b\n");
  const put = async (path: string, text: string) => {
    if (!path.endsWith("link")) return write(path, path.endsWith("long") ? text.repeat(400_000) : text);
    await rm(join(cwd, path), { force: true });
    return symlink(text, join(cwd, path));
  };
  const look = async (ignoreWhitespace = false) => {
    const { files } = await client.getCheckoutDiff(cwd, { mode: "uncommitted", ignoreWhitespace });
    return Object.fromEntries(files.flatMap(({ path, contentId }) => (contentId ? [[path, contentId]] : [])));
  };
  const discard = async (path: string, contentIds: Record<string, string>) =>
    (await client.checkoutDiscardChanges(cwd, { paths: [path], contentIds })).error?.message ?? null;

  const written = ["folder/known.txt", "folder/deep/new.txt", "folder/link", "folder/long"];
  for (const path of written) await put(path, "one");
  const before = await look();
  for (const path of written) {
    await put(path, "two"); // As long as before.
    expect(await discard(path, before)).toMatch(`"${path}" holds other changes`);
  }
  const contentIds = await look();
  await write("folder/newer.txt", "new");
  expect(await discard("folder", contentIds)).toMatch('"folder/newer.txt" holds other changes');
  await write("folder/known.txt", "more than a diff can show\n".repeat(400_000));
  expect(await discard("folder/known.txt", contentIds)).toMatch("holds other changes");
  await write("folder/known.txt", "two");
  await write("folder/spaced.txt", "a  b\n");
  expect(await discard("folder", await look(true))).toMatch("also at whitespace");
  expect(await discard("folder", await look())).toBeNull();
  expect(git("status", "--porcelain")).toBe("");
});

test("what was pressed for one branch is not done to another", async () => {
  git("switch", "--quiet", "--create", "private");
  await write("c.txt", "c");
  const shown = { branch: "feature" };
  const before = git("for-each-ref");
  const answers = [
    await client.checkoutCommit(cwd, { addAll: true, shown }),
    await client.checkoutPush(cwd, undefined, shown),
    await client.checkoutMerge(cwd, { shown }),
    await client.checkoutPrCreate(cwd, { shown }),
    await client.checkoutSwitchBranch(cwd, "main", undefined, shown),
    await client.stashSave(cwd, { shown }),
  ];
  for (const { error } of answers) expect(error?.message).toMatch('"private" is checked out by now');
  expect([git("for-each-ref"), git("status", "--porcelain")]).toEqual([before, "?? c.txt"]);
  git("switch", "--quiet", "--detach");
  expect(await client.checkoutCommit(cwd, { addAll: true, shown: { branch: null } })).toMatchObject({ error: null });
});

test("nothing is committed to a branch that an agent turns to while a hook runs", async () => {
  await mkdir(join(cwd, ".git/hooks"), { recursive: true });
  await writeFile(join(cwd, ".git/hooks/pre-commit"), "#!/bin/sh\ngit switch -qc private\n", { mode: 0o755 });
  await write("c.txt", "c");
  const shown = { branch: "feature" };
  const { error } = await client.checkoutCommit(cwd, { message: "C", addAll: true, shown });
  expect(error?.message).toMatch('"private" is checked out by now');
  expect(git("rev-parse", "private")).toBe(git("rev-parse", "feature"));
  expect(git("status", "--porcelain")).toBe("A  c.txt");
});

test("what the remote has is not merged into a branch that an agent turns to meanwhile", async () => {
  git("push", "--quiet", "--set-upstream", "origin", "feature", "main:private");
  git("branch", "--quiet", "--track", "private", "main");
  git("config", "remote.origin.uploadpack", `git -C '${cwd}' switch --quiet private; git-upload-pack`);
  git("switch", "--quiet", "main");
  await commit("c.txt", "c");
  const before = git("for-each-ref");
  for (const act of [() => client.checkoutPull(cwd), () => client.checkoutMergeFromBase(cwd, {})]) {
    git("switch", "--quiet", "feature");
    expect((await act()).error?.message).toMatch('"private" is checked out by now');
  }
  expect(git("for-each-ref")).toBe(before);
});

test("the stash that was shown comes back, whatever has been put away since", async () => {
  for (const name of ["shown.txt", "newer.txt"]) {
    await write(name, name);
    await client.stashSave(cwd, { branch: "feature" });
  }
  const { commit: shown } = (await client.stashList(cwd)).entries[1]!;
  const pop = () => client.stashPop(cwd, 0, undefined, { branch: "feature", commit: shown });
  expect(await pop()).toMatchObject({ success: true });
  expect(git("status", "--porcelain")).toBe("?? shown.txt");
  expect(await pop()).toMatchObject({ error: { code: "NOT_ALLOWED" } });
});

const comment = (text: string) => ({ content: text, tokens: [{ text, style: "comment" }] });

test("lines have their colours, also within a comment that begins above, and no carriage returns", async () => {
  const lines = ["/*", ..."123456789".split(""), "*/", "const a = 1;", ""];
  await commit("windows.js", lines.join("\r\n"));
  await write("windows.js", lines.join("\r\n").replace("8", "eight").replace("= 1", "= 2"));
  const { files } = await client.getCheckoutDiff(cwd, { mode: "uncommitted" });
  const shown = files[0]!.hunks[0]!.lines.filter(({ type }) => type === "add" || type === "remove");
  expect(shown).toMatchObject([
    comment("8"),
    comment("eight"),
    { content: "const a = 1;" },
    { content: "const a = 2;" },
  ]);
  expect(shown[3]?.tokens?.find(({ text }) => text === "2")?.style).toBe("constant");
});

test("a branch is committed, pushed, and merged into the main one", async () => {
  await write("c.txt", "c");
  const lock = join(cwd, ".git/index.lock"); // An agent's own git is at work for a moment.
  await writeFile(lock, "");
  setTimeout(() => rmSync(lock), 300);
  expect(await client.checkoutCommit(cwd, { addAll: true })).toMatchObject({ success: true });
  expect(git("log", "-1", "--format=%s")).toBe("Change c.txt");
  expect(await client.checkoutPush(cwd)).toMatchObject({ success: true });
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({
    upstreamRef: "refs/remotes/origin/feature",
    aheadOfOrigin: 0,
    aheadBehind: { ahead: 2, behind: 0 },
  });
  expect(await client.checkoutMerge(cwd, { baseRef: "origin/main", requireCleanTarget: true })).toMatchObject({
    success: true,
  });
  expect(git("rev-parse", "main")).toBe(git("rev-parse", "feature"));
  expect(git("worktree", "list").split("\n")).toHaveLength(1);
});

test("a branch is pushed to the one that it follows, but never to the main one", async () => {
  const follow = async (branch: string, followed: string) => {
    git("switch", "--quiet", "--create", branch, "--track", `origin/${followed}`);
    await commit(`${branch}.txt`, branch);
    expect(await client.checkoutPush(cwd)).toMatchObject({ success: true });
    return git("log", "--format=%s", "-1", "@{upstream}") + git("rev-parse", "--abbrev-ref", "@{upstream}");
  };
  expect(await follow("idea", "main")).toBe("Write idea.txtorigin/idea");
  expect(await follow("mine", "idea")).toBe("Write mine.txtorigin/idea");
  git("config", "branch.soon.gh-merge-base", "idea");
  expect(await follow("soon", "main")).toBe("Write soon.txtorigin/soon");
  git("clone", "--quiet", "--bare", "../remote.git", "../fork.git");
  git("remote", "add", "fork", "../fork.git");
  git("config", "remote.pushDefault", "fork");
  await commit("late.txt", "late");
  expect(await client.checkoutPush(cwd)).toMatchObject({ success: true });
  expect(git("-C", "../fork.git", "rev-parse", "soon")).toBe(git("rev-parse", "HEAD"));
  git("switch", "--quiet", "--detach");
  expect(await client.checkoutPush(cwd)).toMatchObject({
    error: { message: expect.stringContaining("No branch is checked out") },
  });
});

test("a push that the remote refuses fails with the reason alone", async () => {
  const hook = join(cwd, "../remote.git/hooks/pre-receive");
  await writeFile(hook, "#!/bin/sh\necho 'Not on Fridays.' >&2\nexit 1\n", { mode: 0o755 });
  const refused = { success: false, error: { message: "The remote has refused this: Not on Fridays." } };
  expect(await client.checkoutPush(cwd)).toMatchObject(refused);

  await rm(hook);
  git("switch", "--quiet", "main");
  await commit("c.txt", "theirs");
  git("push", "--quiet", "origin", "main:feature");
  git("switch", "--quiet", "feature");
  const behind = { success: false, error: { message: expect.stringMatching(/Pull them first\.$/) } };
  git("branch", "--quiet", "--set-upstream-to", "origin/feature");
  git("update-ref", "refs/remotes/origin/feature", "main~1"); // As if somebody else had pushed it.
  expect(await client.checkoutPush(cwd)).toMatchObject(behind);
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ behindOfOrigin: 1 });
});

test("a merge that meets a conflict changes nothing, and leaves alone what somebody is solving", async () => {
  await commit("a.txt", "ours");
  git("switch", "--quiet", "main");
  await commit("a.txt", "theirs");
  git("switch", "--quiet", "feature");
  expect(await client.checkoutMergeFromBase(cwd, {})).toMatchObject({ error: { code: "MERGE_CONFLICT" } });
  expect(git("status", "--porcelain")).toBe("");
  expect(() => git("merge", "main")).toThrow("git merge main");
  expect(await client.checkoutMergeFromBase(cwd, {})).toMatchObject({ error: { code: "NOT_ALLOWED" } });
  const refused = { code: "NOT_ALLOWED", message: "There are conflicts in a.txt that have to be solved first." };
  expect(await client.checkoutCommit(cwd, { addAll: true })).toMatchObject({ error: refused });
  expect(git("status", "--porcelain")).toBe("UU a.txt");
  await write("a.txt", "both");
  expect(await client.checkoutCommit(cwd, { addAll: true })).toMatchObject({ success: true });
  expect(git("log", "-1", "--format=%B")).toBe("Merge branch 'main' into feature");
});

test("a merge that a hook refuses changes nothing, and later takes the branch, not a tag of its name", async () => {
  git("switch", "--quiet", "main");
  await commit("c.txt", "c");
  git("switch", "--quiet", "feature");
  git("tag", "feature", "main");
  const merge = (strategy: "merge" | "squash") => client.checkoutMerge(cwd, { strategy });
  const main = join(cwd, "../main");
  git("worktree", "add", "--quiet", main, "main");
  const hooks = ["pre-merge-commit", "pre-commit"].map((name) => join(cwd, ".git/hooks", name));
  await mkdir(join(cwd, ".git/hooks"), { recursive: true });
  for (const hook of hooks) await writeFile(hook, "#!/bin/sh\necho 'Not on Fridays.' >&2\nexit 1\n", { mode: 0o755 });
  for (const strategy of ["merge", "squash"] as const) {
    const refused = { success: false, error: { message: expect.stringContaining("Not on Fridays.") } };
    expect(await merge(strategy)).toMatchObject(refused);
    expect(git("-C", main, "status", "--porcelain")).toBe("");
  }
  for (const hook of hooks) await rm(hook);
  for (const strategy of ["squash", "squash", "merge"] as const) {
    expect(await merge(strategy)).toMatchObject({ success: true });
    expect(existsSync(join(main, "b.txt"))).toBe(true);
  }
});

test("branches are found here and on the remote, and no name is taken for an option", async () => {
  git("push", "--quiet", "origin", "main:theirs");
  const { branchDetails } = await client.getBranchSuggestions({ cwd, query: "E" });
  expect(branchDetails).toMatchObject([
    { name: "feature", hasLocal: true, hasRemote: false },
    { name: "theirs", hasLocal: false, hasRemote: true },
  ]);
  expect(await client.validateBranch({ cwd, branchName: "theirs" })).toMatchObject({ exists: true, isRemote: true });
  expect(await client.checkoutSwitchBranch(cwd, "theirs")).toMatchObject({ success: true, source: "remote" });
  expect(await client.renameBranch({ cwd, branch: "--force" })).toMatchObject({ success: false });
  expect(await client.getCheckoutDiff(cwd, { mode: "base", baseRef: "--output=x" })).toMatchObject({
    error: { code: "UNKNOWN" },
  });
});

test("a workspace tells what is only here, also of new files and of a branch that was never pushed", async () => {
  await write("new.txt", "one\ntwo\n");
  const { workspace } = await client.openProject(cwd);
  expect(workspace).toMatchObject({ diffStat: { additions: 2, deletions: 0 }, gitRuntime: { aheadOfOrigin: 1 } });
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ aheadOfOrigin: null });
});

test("what others have pushed shows by itself once somebody looks, and a branch in use elsewhere is said to be", async () => {
  git("push", "--quiet", "--set-upstream", "origin", "feature");
  const other = join(cwd, "../other");
  git("clone", "--quiet", "--branch", "feature", "../remote.git", other);
  const author = ["-c", "user.name=A", "-c", "user.email=a@example.org"];
  git("-C", other, ...author, "commit", "--quiet", "--allow-empty", "--message", "News");
  git("-C", other, "push", "--quiet");
  // It leads elsewhere, but to no program.
  git("config", "url.../remote.git.insteadOf", "https://example.org/remote.git");
  git("remote", "set-url", "origin", "https://example.org/remote.git");
  const look = () => client.getCheckoutStatus(cwd);
  expect(await look()).toMatchObject({ behindOfOrigin: 0 });
  await vi.waitFor(async () => expect(await look()).toMatchObject({ behindOfOrigin: 1 }));

  git("worktree", "add", "--quiet", "-b", "held", join(cwd, "../held"));
  await write("a.txt", "changed\n");
  const { error } = await client.checkoutSwitchBranch(cwd, "held");
  expect(error?.message).toMatch(/^"held" is in use in .*held\. /);
});

test("a repository whose main branch is named like an option empties no file", async () => {
  const victim = join(cwd, "../victim");
  await writeFile(victim, "precious");
  const name = `--output=${victim}`;
  for (const place of ["refs/heads", "refs/remotes/origin"]) git("update-ref", `${place}/${name}`, "main");
  git("symbolic-ref", "refs/remotes/origin/HEAD", `refs/remotes/origin/${name}`);
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ baseRef: name, aheadBehind: { ahead: 1 } });
  expect(await client.listCheckoutCommits(cwd)).toMatchObject({ commits: [{ isOnBase: false }, { isOnBase: true }] });
  expect(await client.getCheckoutDiff(cwd, { mode: "base" })).toMatchObject({ files: [{ path: "b.txt" }] });
  expect(await readFile(victim, "utf8")).toBe("precious");
});

test("a submodule is a project of its own, and so is a repository without a checkout", async () => {
  const remote = join(cwd, "../remote.git");
  git("-c", "protocol.file.allow=always", "submodule", "--quiet", "add", remote, "inner");
  git("-C", "inner", "worktree", "add", "--quiet", "-b", "b", "../../inner-b");
  git("-C", remote, "worktree", "add", "--quiet", "../loose", "main");
  git("init", "--quiet", ".."); // Another one around it changes nothing.
  const places = ["inner", "../inner-b", "../loose"].map((path) => join(cwd, path));
  const roots = places.map(async (path) => (await client.addProject(path)).project?.projectRootPath);
  expect(await Promise.all(roots)).toEqual([join(cwd, "inner"), join(cwd, "inner"), remote]);
});

test("outside a repository, and in one that git does not trust, the answers say so", async () => {
  const folder = await mkdtemp(join(local.home, "folder-"));
  expect(await client.getCheckoutStatus(folder)).toMatchObject({ isGit: false, error: null });
  const error = { code: "NOT_GIT_REPO" };
  expect(await client.getCheckoutDiff(folder, { mode: "uncommitted" })).toMatchObject({ files: [], error });
  expect(await client.checkoutPush(folder)).toMatchObject({ success: false, error });

  vi.stubEnv("GIT_TEST_ASSUME_DIFFERENT_OWNER", "1");
  const refused = { code: "NOT_ALLOWED", message: expect.stringContaining("--add safe.directory") };
  expect(await client.getCheckoutStatus(cwd)).toMatchObject({ isGit: false, error: refused });
  expect(await client.checkoutPush(cwd)).toMatchObject({ success: false, error: refused });
  vi.stubEnv("PATH", "");
  const missing = { message: "There is no git on this machine. Install it first." };
  expect(await client.getCheckoutStatus(folder)).toMatchObject({ isGit: false, error: missing });
  vi.unstubAllEnvs();
  await rm(folder, { recursive: true });
  expect(await client.getBranchSuggestions({ cwd: folder })).toMatchObject({ error: `There is no folder ${folder}.` });
});

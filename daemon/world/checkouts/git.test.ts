import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { git, whenGitRests } from "./git.ts";
import { listCommits } from "./list-commits.ts";
import { QuietFetch } from "./quiet-fetch.ts";

let folder: string;
let remote: string;
let cwd: string;
const run = (...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8" });

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  remote = cwd = join(folder, "remote");
  execFileSync("git", ["init", "--quiet", "--initial-branch", "main", remote]);
  run("config", "uploadpack.allowFilter", "true");
  for (const text of ["1\n", "2\n"]) {
    await writeFile(join(remote, "a.txt"), text);
    run("add", ".");
    run("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", text);
  }
});
beforeEach(async () => {
  cwd = join(await mkdtemp(join(folder, "test-")), "clone");
});
afterAll(() => rm(folder, { recursive: true }));

/** Leaves a file where it was started. */
const program = "touch ran; git-upload-pack";
const hasRun = () => existsSync(join(cwd, "ran"));

test("a look fetches what a partial clone lacks, but starts no program that the clone names for it", async () => {
  execFileSync("git", ["clone", "--quiet", "--filter=blob:none", `file://${remote}`, cwd]);
  run("config", "remote.origin.uploadpack", program);
  await expect(listCommits(cwd)).rejects.toThrow("yet to be fetched");
  expect(hasRun()).toBe(false);

  await git(cwd, ["fetch", "--quiet"]); // A person has asked for this.
  expect(hasRun()).toBe(true);

  await rm(join(cwd, "ran"));
  run("config", "--unset", "remote.origin.uploadpack");
  run("config", "gc.autoPackLimit", "1"); // Git wants to tidy up at once.
  await writeFile(join(cwd, ".git/hooks/pre-auto-gc"), "#!/bin/sh\ntouch ran\n", { mode: 0o755 });
  expect((await listCommits(cwd)).commits).toMatchObject([{ files: [{ additions: 1, deletions: 1 }] }, {}]);
  expect(hasRun()).toBe(false);
});

test("a look at what is new in the remote asks no program for what a borrowed repository has", async () => {
  execFileSync("git", ["clone", "--quiet", "--shared", remote, cwd]);
  run("config", "core.alternateRefsCommand", "touch ran; true");
  expect(await new QuietFetch().run(cwd)).toBe(true);
  expect(hasRun()).toBe(false);
});

test("a look at the commits asks no program what has changed in the folder", async () => {
  execFileSync("git", ["clone", "--quiet", remote, cwd]);
  run("update-index", "--add", "--cacheinfo", `160000,${run("rev-parse", "HEAD").trim()},submodule`);
  run("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", "3");
  run("config", "core.fsmonitor", "touch ran; true");
  expect((await listCommits(cwd)).commits.length).toBe(3);
  expect(hasRun()).toBe(false);
});

test("of a hook that refuses without a word, no command line is told", async () => {
  execFileSync("git", ["clone", "--quiet", remote, cwd]);
  await writeFile(join(cwd, ".git/hooks/pre-commit"), "#!/bin/sh\nexit 1\n", { mode: 0o755 });
  await expect(git(cwd, ["commit", "--allow-empty", "--message", "4"])).rejects.toThrow(/^git commit failed/);
});

test("what a hook prints before git fails is told, without its colours", async () => {
  execFileSync("git", ["clone", "--quiet", remote, cwd]);
  const hook = "#!/bin/sh\nprintf '\\033[31mNot on Fridays.\\033[0m\\n'\nexit 1\n";
  await writeFile(join(cwd, ".git/hooks/pre-push"), hook, { mode: 0o755 });
  await expect(git(cwd, ["push", "origin", "HEAD:new"])).rejects.toThrow(/^Not on Fridays\.\nerror: failed to push/);
});

test("the end of a daemon waits for git, but not for long", async () => {
  const late = (seconds: number, name: string) =>
    git(folder, ["-c", `alias.late=!sleep ${seconds} && touch ${name}`, "late"]).catch(() => {});
  void late(0.2, "first").then(() => late(0.2, "second"));
  await whenGitRests();
  expect(existsSync(join(folder, "second"))).toBe(true);
  void late(1, "third");
  await whenGitRests(10);
  expect(existsSync(join(folder, "third"))).toBe(false);
});

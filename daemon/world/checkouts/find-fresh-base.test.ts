import { execFileSync } from "node:child_process";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { findFreshBase } from "./find-fresh-base.ts";

let remote: string;
let clone: string;
const git = (cwd: string, ...args: string[]) =>
  execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@example.org", ...args], { cwd, encoding: "utf8" });
const commit = (cwd: string, name: string) => git(cwd, "commit", "--quiet", "--allow-empty", "--message", name);
/** The message of the commit at which a run would begin. */
const readStart = async () => git(clone, "log", "-1", "--format=%s", (await findFreshBase(clone))!).trim();

beforeEach(async () => {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  [remote, clone] = [join(folder, "remote"), join(folder, "clone")];
  execFileSync("git", ["init", "--quiet", "--initial-branch", "main", remote]);
  commit(remote, "old");
  execFileSync("git", ["clone", "--quiet", remote, clone]);
  commit(remote, "new");
});

test("a run begins at what others have pushed by now, whatever is checked out", async () => {
  git(clone, "switch", "--quiet", "--create", "half-done");
  commit(clone, "half done");
  expect(await readStart()).toBe("new");
});

test("a run begins at the checked out main branch where that has all of the remote's and more", async () => {
  git(clone, "pull", "--quiet");
  commit(clone, "mine");
  expect(await readStart()).toBe("mine");
  commit(remote, "newer");
  expect(await readStart()).toBe("newer");
});

test("a run begins although the remote can't be reached", async () => {
  const warn = vi.spyOn(console, "warn").mockReturnValue();
  git(clone, "remote", "set-url", "origin", "/nowhere");
  expect(await readStart()).toBe("old");
  warn.mockRestore();
});

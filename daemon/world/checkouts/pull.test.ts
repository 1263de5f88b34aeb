import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { pull } from "./pull.ts";

let remote: string;
let clone: string;
const git = (cwd: string, ...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8", stdio: "pipe" });
async function commit(cwd: string, file: string, text = file): Promise<void> {
  await writeFile(join(cwd, file), text);
  git(cwd, "add", ".");
  git(cwd, "commit", "--quiet", "--message", file);
}
/** The newest first. */
const log = () => git(clone, "log", "--format=%s", "--topo-order").trim().split("\n");

beforeEach(async () => {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(folder, { recursive: true }));
  [remote, clone] = [join(folder, "remote"), join(folder, "clone")];
  execFileSync("git", ["init", "--quiet", "--initial-branch", "main", remote]);
  for (const key of ["user.name", "user.email"]) git(remote, "config", key, "a@example.org");
  await commit(remote, "first");
  execFileSync("git", ["clone", "--quiet", remote, clone]);
  for (const key of ["user.name", "user.email"]) git(clone, "config", key, "a@example.org");
  await commit(remote, "theirs");
});

test.each([
  [{ "pull.rebase": "interactive" }, "ours"],
  [{ "pull.rebase": "true", "branch.main.rebase": "false" }, "Merge"],
  [{ "pull.rebase": "false", "branch.main.rebase": "merges" }, "ours"],
])("with the settings %j a pull onto a commit of one's own ends in %s", async (settings, last) => {
  for (const [name, value] of Object.entries(settings)) git(clone, "config", name, value);
  await commit(clone, "ours");
  await pull(clone, "main");
  expect(log()[0]).toContain(last);
});

test("a pull that only moves on needs no commit first, and one that can't rebase leaves all as it was", async () => {
  git(clone, "config", "pull.rebase", "true");
  await writeFile(join(clone, "first"), "changed");
  await pull(clone, "main");
  expect(log()).toEqual(["theirs", "first"]);

  git(clone, "restore", "first");
  await commit(clone, "same", "ours");
  await commit(remote, "same", "theirs");
  await writeFile(join(clone, "first"), "changed");
  await expect(pull(clone, "main")).rejects.toThrow("Commit first");
  git(clone, "restore", "first");
  await expect(pull(clone, "main")).rejects.toThrow("Both sides have changed same");
  expect(await readFile(join(clone, "same"), "utf8")).toBe("ours");
  expect(git(clone, "status", "--porcelain", "--branch")).toMatch(/^## main/);

  expect(() => git(clone, "rebase", "--quiet")).toThrow("Command failed");
  await expect(pull(clone, "main")).rejects.toThrow("Finish it first");
  expect(existsSync(join(clone, ".git/rebase-merge"))).toBe(true);
});

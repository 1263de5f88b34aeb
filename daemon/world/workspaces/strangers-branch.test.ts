import { execFileSync } from "node:child_process";
import { chmod, mkdir, mkdtemp, readFile, readdir, realpath, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { playForge, writeForgeFile } from "../../demo/played-forge/played-forge.ts";
import { openWorld } from "../world.ts";
import { archiveWorkspace, restoreWorkspace } from "./archive-workspace.ts";
import { makeWorkspace } from "./make-workspace.ts";

/** Those of git's that a checkout, an index or a ref can start. */
const hooks = ["post-checkout", "post-index-change", "reference-transaction"];

test("nothing of a stranger's branch runs before a person has its setup run", async () => {
  const home = await realpath(await mkdtemp(join(tmpdir(), "ruvak-")));
  onTestFinished(() => rm(home, { recursive: true }));
  const [repository, marks] = [join(home, "project"), join(home, "marks")];
  await mkdir(marks);
  const git = (...args: string[]) => execFileSync("git", args, { cwd: repository, stdio: "pipe" });
  const commit = () => {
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
  commit();
  git("switch", "--quiet", "--create", "faster");
  await writeFile(join(repository, "on-hook.sh"), `touch ${marks}/$1`);
  const worktree = { setup: `touch ${marks}/setup`, teardown: `touch ${marks}/teardown` };
  await writeFile(join(repository, "ruvak.json"), JSON.stringify({ worktree }));
  commit();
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
  const { id, workspaceDirectory: folder } = await makeWorkspace(world, {
    kind: "worktree",
    cwd: repository,
    checkoutSource,
  });
  for (const file of ["a.txt", "new.txt"]) await writeFile(join(folder, file), "work");
  await archiveWorkspace(world, id);
  await restoreWorkspace(world, id);
  expect(await readFile(join(folder, "a.txt"), "utf8")).toBe("work");
  expect(await readFile(join(folder, "new.txt"), "utf8")).toBe("work");
  expect(await readdir(marks)).toEqual([]);
  expect(world.setups.find(id)?.status).toBe("blocked");

  await archiveWorkspace(world, id);
  const again = { kind: "worktree", cwd: repository, action: "checkout", refName: "lena-faster" } as const;
  const other = await makeWorkspace(world, again);
  expect(await readdir(marks)).toEqual([]);
  world.setups.start(other.id);
  await vi.waitFor(() => expect(world.setups.find(other.id)?.status).toBe("completed"));
  await archiveWorkspace(world, other.id);
  expect(await readdir(marks)).toEqual(expect.arrayContaining(["setup", "teardown"]));
});

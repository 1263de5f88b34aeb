import { execFileSync } from "node:child_process";
import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { Checkouts } from "./checkouts.ts";

test("what was found in a folder that is still in use is known after a restart, before git is asked", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(home, { recursive: true }));
  const [used, left] = [join(home, "used"), join(home, "left")];
  const before = new Checkouts(home);
  for (const folder of [used, left]) {
    execFileSync("git", ["init", "--quiet", "--initial-branch", "main", folder]);
    await before.read(folder);
  }
  await before.close();

  const next = new Checkouts(home);
  await next.recall([used]);
  expect(next.get(used)).toEqual(before.get(used));
  expect(next.get(used)).toMatchObject({ branch: "main", isDirty: false });
  expect(next.get(left)).toBeUndefined();
});

test("a checkout is looked at when its own branch or its base changes, and not when another worktree's does", async () => {
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(() => rm(home, { recursive: true }));
  const git = (folder: string, ...args: string[]) =>
    execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@example.org", ...args], { cwd: join(home, folder) });
  const commit = (folder: string) => git(folder, "commit", "--quiet", "--allow-empty", "--message", "a");
  git("", "init", "--quiet", "--initial-branch", "main", "main");
  commit("main");
  for (const name of ["cook", "wash"]) git("main", "worktree", "add", "--quiet", "-b", name, `../${name}`);
  const checkouts = new Checkouts(home);
  const cwd = join(home, "cook");
  const look = vi.spyOn(checkouts, "refresh");
  const stop = checkouts.watch(cwd);
  const aheadBehind = () => checkouts.get(cwd)?.aheadBehind;
  // It may still be beginning to watch.
  while ((aheadBehind()?.behind ?? 0) < 2) {
    commit("main");
    await setTimeout(300);
  }

  // What was heard before may still be looked at.
  await vi.waitFor(async () => {
    look.mockClear();
    for (let count = 0; count < 5; count += 1) {
      commit("wash");
      await setTimeout(100);
    }
    expect(look).not.toHaveBeenCalled();
  });
  commit("cook");
  await expect.poll(aheadBehind).toMatchObject({ ahead: 1 });
  const { behind } = aheadBehind()!;
  commit("main");
  await expect.poll(aheadBehind).toEqual({ ahead: 1, behind: behind + 1 });
  stop();
});

test("a folder shows its changes again once git can read the repository above it, however late", async () => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const home = await mkdtemp(join(tmpdir(), "ruvak-"));
  onTestFinished(async () => {
    vi.useRealTimers();
    await rm(home, { recursive: true });
  });
  execFileSync("git", ["init", "--quiet", home]);
  const cwd = join(home, "package");
  await mkdir(cwd);
  const settings = join(home, ".git/config");
  const sound = await readFile(settings);
  const checkouts = new Checkouts(join(home, "data"));
  const mend = async () => {
    await expect.poll(() => checkouts.refusalOf(cwd)).toContain("config");
    vi.advanceTimersByTime(600_000);
    await writeFile(settings, sound);
    await vi.waitFor(() => {
      vi.advanceTimersByTime(30_000);
      expect(checkouts.get(cwd)).toBeDefined();
    });
  };

  await writeFile(settings, "[core");
  const stop = checkouts.watch(cwd, () => {});
  await mend();
  await vi.waitFor(async () => {
    await writeFile(join(cwd, "a.txt"), String(Math.random()));
    expect(checkouts.get(cwd)).toMatchObject({ isDirty: true });
  });

  // Now it is followed, and breaks all the same.
  await writeFile(settings, "[core");
  await writeFile(join(cwd, "a.txt"), "a");
  await mend();
  stop();
});

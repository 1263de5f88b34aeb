import { execFileSync } from "node:child_process";
import { mkdir, mkdtemp, rm, symlink, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import { FolderWatch } from "./folder-watch/folder-watch.ts";
import { prepareLook } from "./look-with-git.ts";
import { findRoots } from "./read-checkout.ts";
import { WatchedCheckout } from "./watched-checkout.ts";

vi.mock("./look-with-git.ts", async (load) => {
  const module = await load<typeof import("./look-with-git.ts")>();
  return { ...module, prepareLook: vi.fn<typeof prepareLook>(module.prepareLook) };
});

test("a checkout that is opened through a link is watched, and links inside of it lead nowhere", async () => {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
  await mkdir(join(folder, "checkout"));
  const cwd = join(folder, "link");
  await symlink("checkout", cwd);
  execFileSync("git", ["init", "--quiet", cwd]);
  await symlink("round", join(cwd, "round")); // Following it fails.
  const complain = vi.spyOn(console, "warn");

  const onChange = vi.fn<() => Promise<boolean>>(async () => true);
  const checkout = new WatchedCheckout(cwd, { changed: onChange, isShown: () => true, isNews: () => true });
  await vi.waitFor(async () => {
    await writeFile(join(cwd, "a.txt"), `${onChange.mock.calls.length}`);
    expect(onChange.mock.calls.length).toBeGreaterThan(3); // More than it tells as it begins.
  });
  expect(complain).not.toHaveBeenCalled();
  checkout.close();
  await rm(folder, { recursive: true });
});

test("what was ignored is followed on a branch that has it", async () => {
  const cwd = await mkdtemp(join(tmpdir(), "ruvak-"));
  const git = (...args: string[]) =>
    execFileSync("git", ["-c", "user.name=A", "-c", "user.email=a@example.org", ...args], { cwd });
  git("init", "--quiet", "--initial-branch", "main");
  await writeFile(join(cwd, ".git/info/exclude"), "built\n");
  git("commit", "--quiet", "--allow-empty", "--message", "a");
  git("checkout", "--quiet", "-b", "pages");
  await mkdir(join(cwd, "built"));
  await writeFile(join(cwd, "built/page"), "");
  git("add", "--force", "built");
  git("commit", "--quiet", "--message", "b");
  git("checkout", "--quiet", "main");
  await mkdir(join(cwd, "built"));
  await writeFile(join(cwd, "built/other"), "");

  const onChange = vi.fn<() => Promise<boolean>>(async () => true);
  const checkout = new WatchedCheckout(cwd, { changed: onChange, isShown: () => true, isNews: () => true });
  await vi.waitFor(() => expect(onChange).toHaveBeenCalled());
  await setTimeout(300);
  git("checkout", "--quiet", "pages");
  await setTimeout(300);
  const before = onChange.mock.calls.length;
  await vi.waitFor(async () => {
    await writeFile(join(cwd, "built/page"), `${onChange.mock.calls.length}`);
    expect(onChange.mock.calls.length).toBeGreaterThan(before + 3);
  });
  checkout.close();
  await rm(cwd, { recursive: true });
});

test("where branches change quickly, the last one says what is followed", async () => {
  const cwd = await mkdtemp(join(tmpdir(), "ruvak-"));
  execFileSync("git", ["init", "--quiet", cwd]);
  let count = 0;
  const changeBranch = () =>
    execFileSync("git", ["symbolic-ref", "HEAD", `refs/heads/branch-${(count += 1)}`], { cwd });
  const watch = vi.spyOn(FolderWatch.prototype, "add");
  const onChange = vi.fn<() => Promise<boolean>>(async () => true);
  const checkout = new WatchedCheckout(cwd, { changed: onChange, isShown: () => true, isNews: () => true });
  await vi.waitFor(() => expect(watch).toHaveBeenCalledTimes(1));

  const { promise: ignored, resolve: tellIgnored } = Promise.withResolvers<string>();
  const look = vi.fn<() => Promise<string>>(() => ignored);
  vi.mocked(prepareLook).mockResolvedValueOnce(look);
  await vi.waitFor(() => {
    changeBranch();
    expect(look).toHaveBeenCalled();
  });
  const before = onChange.mock.calls.length;
  await vi.waitFor(() => {
    changeBranch();
    expect(onChange.mock.calls.length).toBeGreaterThan(before + 2); // So that it has heard of one since.
  });
  tellIgnored("built/\0");
  await vi.waitFor(() => expect(watch.mock.calls.map(([, paths]) => paths)).toEqual([[], [join(cwd, "built")], []]));
  checkout.close();
  watch.mockRestore();
  await rm(cwd, { recursive: true });
});

test("a folder is followed once git has made it a repository, however long that takes", async () => {
  const cwd = await mkdtemp(join(tmpdir(), "ruvak-"));
  const onChange = vi.fn<() => Promise<boolean>>(async () => (await findRoots(cwd)) !== undefined);
  const checkout = new WatchedCheckout(cwd, { changed: onChange, isShown: () => true, isNews: () => true });
  await vi.waitFor(() => expect(onChange).toHaveBeenCalled());
  await mkdir(join(cwd, ".git"));
  await writeFile(join(cwd, ".git/HEAD"), "ref: refs/heads/main\n"); // Which git writes first.
  await setTimeout(300);
  execFileSync("git", ["init", "--quiet", cwd]);
  await setTimeout(200);
  const before = onChange.mock.calls.length;
  await vi.waitFor(async () => {
    await writeFile(join(cwd, "a.txt"), `${onChange.mock.calls.length}`);
    expect(onChange.mock.calls.length).toBeGreaterThan(before + 3);
  });
  checkout.close();
  await rm(cwd, { recursive: true });
});

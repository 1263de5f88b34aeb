/*
 * Drives cloning and repository search through a client connected to a local daemon. Addresses
 * that must be refused come first, then real clones from a served repository, then searches in
 * which a shell script on `PATH` plays `gh`.
 */
import { execFileSync } from "node:child_process";
import { chmod, mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";
import { serveRepositories } from "../../tests/serve-repositories.ts";

const local = prepareLocalDaemon();

test("a repository is cloned from where git fetches it, and from nowhere else", async () => {
  const client = await local.connect();
  const clone = (repo: string, targetDirectory = join(local.home, "clones")) =>
    client.cloneGithubProject({ repo, targetDirectory });
  // Git would run a command for `ext::`, and could take a leading dash for an option.
  // `--upload-pack=x/y` also has the one slash of an owner/name pair, so counting slashes isn't
  // enough to refuse it.
  for (const repo of [
    "ext::sh -c touch% x",
    "--upload-pack=x/y",
    "/etc/passwd",
    "file:///tmp/x",
    "https://-x/a/b",
    "a/..",
  ])
    expect(await clone(repo)).toMatchObject({ project: null, error: "This is not a repository's address." });
  // `a/b` passes as an address here, so the refusal is about the relative target directory.
  expect(await clone("a/b", "clones")).toMatchObject({ project: null, error: expect.stringContaining("root") });
  // No server listens there, and git's complaint about that must not show the password.
  for (const protocol of ["https", "http"]) {
    const { error } = await clone(`${protocol}://me:TOKEN@127.0.0.1:1/a/b.git`);
    // The host and the failed connection must still be named, so dropping git's whole message
    // wouldn't pass.
    expect(error).toMatch(/127\.0\.0\.1.*connect/);
    expect(error).not.toContain("TOKEN");
  }
});

test("a clone becomes a project, and is never made over what is there", async () => {
  const served = join(local.home, "served");
  execFileSync("git", ["init", "--quiet", "--bare", join(served, "app.git")]);
  const repo = `${await serveRepositories(served)}/app.git`;
  const client = await local.connect();
  const clone = (folder = "clones") => client.cloneGithubProject({ repo, targetDirectory: join(local.home, folder) });
  expect(await clone()).toMatchObject({ error: null });
  expect(await clone()).toMatchObject({ project: null, error: expect.stringContaining("already") });
  // Another one of the same address stands beside it, and doesn't take its place. A phone that lost its line asks again.
  expect(await Promise.all([clone("a"), clone("a")])).toMatchObject([{ error: null }, { error: null }]);
  const { projects } = await client.listProjects();
  const paths = ["clones", "a"].map((folder) => join(local.home, folder, "app"));
  // A project that is missing gives `undefined` here, which fails the comparison below. The first
  // clone is keyed by its address, the second by its own path.
  const keys = paths.map((path) => projects.find(({ projectRootPath }) => projectRootPath === path)?.projectKey);
  expect(keys).toEqual([repo, paths[1]]);
});

/** As the forge does. */
const describeRepository = (index: number) => ({
  node_id: `R${index}`,
  name: `app${index}`,
  full_name: `mara/app${index}`,
  description: index === 120 ? "Splits the bill" : null,
  visibility: "private",
  pushed_at: "2026-01-01T00:00:00Z",
  clone_url: `https://github.com/mara/app${index}.git`,
  ssh_url: `git@github.com:mara/app${index}.git`,
});

test("the repositories of a person's own account are searched, and cloned as they clone others", async () => {
  const client = await local.connect();
  const tools = join(local.home, "tools");
  await mkdir(tools);
  const path = process.env["PATH"]!;
  // Each call replaces the `gh` script before searching, so one client meets a different outcome
  // every time.
  const play = async (script: string, query = "") => {
    await writeFile(join(tools, "gh"), `#!/bin/sh\n${script}\n`);
    await chmod(join(tools, "gh"), 0o755);
    return client.searchGithubRepositories({ query });
  };
  // A directory called `gh` is found by name but can't be run, and must count as `gh` being
  // absent.
  await mkdir(join(local.home, "nothing/gh"), { recursive: true }); // This is no program.
  vi.stubEnv("PATH", join(local.home, "nothing"));
  expect(await client.searchGithubRepositories({ query: "" })).toMatchObject({ status: "unavailable" });
  // The script's folder comes first so that it is found before any installed `gh`. The old path
  // stays because the script needs `cat`, `grep` and `cut`.
  vi.stubEnv("PATH", `${tools}:${path}`);
  expect(await play("echo sign in >&2; exit 4")).toMatchObject({ status: "unauthenticated", error: "sign in" });
  expect(await play("exit 1")).toMatchObject({ status: "error", available: true });

  // Pages hold 100 and 50 repositories, so `app120` is on the second and is found only if both are
  // read.
  const all = Array.from({ length: 150 }, (_, index) => describeRepository(index));
  for (const page of [1, 2]) {
    await writeFile(join(tools, `page=${page}`), JSON.stringify(all.slice((page - 1) * 100, page * 100)));
  }
  // `[^_]` skips `per_page=`, and `cut` drops the character matched before `page`: `&page=2`
  // becomes `page=2`, the name of a file written above. The `ssh` answer to `config` is why the
  // SSH address is expected below.
  const script = `[ "$1" = config ] && echo ssh || cat "${tools}/$(echo "$2" | grep -o '[^_]page=.$' | cut -c2-)"`;
  expect(await play(script, "bill SPLITS")).toMatchObject({
    status: "success",
    repositories: [{ nameWithOwner: "mara/app120", cloneUrl: "git@github.com:mara/app120.git" }],
  });
  // `gh` fails now, so these results can only come from what the search before it read. All 150
  // full names contain `mara/`, yet 30 come back, which is the limit on one answer.
  const { repositories } = await play("exit 1", "mara/");
  expect(repositories.length).toBe(30);
  vi.unstubAllEnvs();
});

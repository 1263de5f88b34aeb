import { execFileSync } from "node:child_process";
import { chmod, mkdtemp, readFile, rm, stat, symlink, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
// Other keys first, and laid out by hand.
const text = `{
  "scripts": { "web": { "command": "npm start" } },
  "worktree": { "teardown": "pwd >> ../../../gone; exit 1", "setup": ["touch ready"] }
}
`;

let client: DaemonClient;
let root: string;
let file: string;
const git = (...words: string[]) => execFileSync("git", words, { cwd: root, encoding: "utf8" });

beforeEach(async () => {
  client = await local.connect();
  root = await mkdtemp(join(local.home, "project-"));
  file = join(root, "ruvak.json");
  await writeFile(file, text);
  await chmod(file, 0o664);
  git("init", "--quiet");
  git("config", "user.name", "a");
  git("config", "user.email", "a");
  git("add", ".");
  git("commit", "--quiet", "--message", "a");
  await client.addProject(root);
});

async function read() {
  const answer = await client.readProjectConfig(root);
  if (!answer.ok) throw new Error(answer.error.code);
  return { ...answer, config: answer.config!, repoRoot: root };
}

test("an unedited file stays as it is, an edited one keeps its rights, and nobody overwrites another", async () => {
  const { config, revision, hasUncommittedWorktreeSetupChanges } = await read();
  expect(hasUncommittedWorktreeSetupChanges).toBe(false);
  expect(await client.writeProjectConfig({ repoRoot: root, config, expectedRevision: revision })).toMatchObject({
    ok: true,
  });
  expect(git("diff")).toBe("");

  const edited = { ...config, worktree: { ...config.worktree, setup: ["touch ready", "make"] } };
  const written = await client.writeProjectConfig({ repoRoot: root, config: edited, expectedRevision: revision });
  expect(written).toMatchObject({ ok: true, config: edited, hasUncommittedWorktreeSetupChanges: true });
  expect(await readFile(file, "utf8")).toBe(text.replace('"touch ready"', '"touch ready", "make"'));
  expect((await stat(file)).mode & 0o777).toBe(0o664);
  expect(await client.writeProjectConfig({ repoRoot: root, config, expectedRevision: revision })).toMatchObject({
    ok: false,
    error: { code: "stale_project_config" },
  });
  git("commit", "--quiet", "--all", "--message", "b");
  expect((await read()).hasUncommittedWorktreeSetupChanges).toBe(false);
});

test("a script that is added can be started at once, also in a worktree that was made before", async () => {
  const source = { kind: "worktree" as const, cwd: root };
  const { id } = (await client.createWorkspace({ source })).workspace!;
  const { config, revision: expectedRevision } = await read();
  const scripts = { web: { command: "npm run other" }, check: { command: "true" } };
  await client.writeProjectConfig({ repoRoot: root, config: { ...config, scripts }, expectedRevision });
  const { entries } = await client.fetchWorkspaces({ filter: { idPrefix: id } });
  expect(entries[0]!.scripts.map(({ scriptName }) => scriptName)).toEqual(["web", "check"]);
  expect(await client.startWorkspaceScript(id, "check")).toMatchObject({ error: null });
});

test("a link that leads out of the project is not followed", async () => {
  const elsewhere = join(local.home, "elsewhere.json");
  await writeFile(elsewhere, "{}");
  await rm(file);
  await symlink(elsewhere, file);
  const { revision } = await read();
  const answer = await client.writeProjectConfig({
    repoRoot: root,
    config: { scripts: {} },
    expectedRevision: revision,
  });
  expect(answer).toMatchObject({ ok: false, error: { code: "write_failed" } });
  expect(await readFile(elsewhere, "utf8")).toBe("{}");
});

test("a worktree's teardown runs before it goes, and can't keep it", async () => {
  const source = { kind: "worktree" as const, cwd: root, branchName: "b" };
  const { id, workspaceDirectory } = (await client.createWorkspace({ source })).workspace!;
  await client.archiveWorkspace(id);
  expect(await readFile(join(workspaceDirectory, "../../../gone"), "utf8")).toBe(`${workspaceDirectory}\n`);
  await expect(stat(workspaceDirectory)).rejects.toThrow("ENOENT");
});

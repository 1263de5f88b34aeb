import { execFileSync } from "node:child_process";
import { existsSync } from "node:fs";
import { mkdtemp, realpath, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon();
/** For what the shell does by itself, however busy the machine is. */
const patience = 20_000;
let client: DaemonClient;

beforeEach(async () => {
  client = await local.connect();
});

const describeSetup = (setup: string | string[]) => JSON.stringify({ worktree: { setup } });

/** A worktree of a new project with these commands. */
async function makeWorktree(...setup: string[]) {
  const cwd = await mkdtemp(join(await realpath(local.home), "repository-"));
  const git = (...args: string[]) => execFileSync("git", args, { cwd });
  git("init", "--quiet");
  await writeFile(join(cwd, "ruvak.json"), describeSetup(setup));
  git("add", ".");
  git("-c", "user.name=A", "-c", "user.email=a@example.org", "commit", "--quiet", "--message", "a");
  const { workspace } = await client.createWorkspace({ source: { kind: "worktree", cwd, branchName: "b" } });
  const { id, workspaceDirectory: folder } = workspace!;
  const readSetup = async () => (await client.fetchWorkspaceSetupStatus(id)).snapshot;
  return { id, folder, readSetup };
}

test("a new worktree is set up while it can be used already, until a command fails", async () => {
  vi.stubEnv("RUVAK_PASSWORD", "secret");
  const events = client.observeEvents(["workspace_setup_progress"]);
  const update = vi.fn<(message: object) => void>();
  events.subscribe({ snapshot() {}, update });
  await events.ready;

  const waitForGo = "until [ -e go ]; do sleep 0.01; done";
  const commands = [`echo "<$RUVAK_PASSWORD>" >&2; ${waitForGo}; pwd`, "seq 10000; exit 3", "touch never"];
  const { id, folder, readSetup } = await makeWorktree(...commands);
  await vi.waitFor(
    () =>
      expect(update.mock.lastCall?.[0]).toMatchObject({
        payload: { workspaceId: id, status: "running", detail: { commands: [{ status: "running", log: "<>\n" }] } },
      }),
    patience,
  );
  expect(await client.runWorkspaceSetup(id)).toMatchObject({ started: false, error: expect.any(String) });
  await writeFile(join(folder, "go"), "");

  await vi.waitFor(async () => expect(await readSetup()).toMatchObject({ status: "failed" }), patience);
  const snapshot = await readSetup();
  expect(update.mock.lastCall?.[0]).toMatchObject({ payload: { workspaceId: id, ...snapshot } });
  expect(snapshot).toMatchObject({
    error: "The command ended with exit code 3.",
    detail: {
      worktreePath: folder,
      branchName: "b",
      truncated: true,
      commands: [
        { index: 1, status: "completed", exitCode: 0, log: `<>\n${folder}\n` },
        { index: 2, status: "failed", exitCode: 3, log: expect.stringMatching(/\n10000\n$/) },
      ],
    },
  });
  expect(existsSync(join(folder, "never"))).toBe(false);

  await writeFile(join(folder, "ruvak.json"), describeSetup("echo mended"));
  expect(await client.runWorkspaceSetup(id)).toMatchObject({ started: true, error: null });
  await vi.waitFor(
    async () =>
      expect(await readSetup()).toMatchObject({ status: "completed", error: null, detail: { log: "mended\n" } }),
    patience,
  );
});

test.each([
  { name: "a workspace is archived", end: (id: string) => client.archiveWorkspace(id) },
  { name: "the daemon ends", end: () => local.restart() },
])("what its setup has started ends when $name", async ({ end }) => {
  const child = "(trap 'echo > ended; exit' TERM; echo > begun; while :; do sleep 0.01; done) & wait";
  const { id, folder } = await makeWorktree(child, "touch never");
  await vi.waitFor(() => expect(existsSync(join(folder, "begun"))).toBe(true), patience);
  await end(id);
  await vi.waitFor(() => expect(existsSync(join(folder, "ended"))).toBe(true), patience);
  expect(existsSync(join(folder, "never"))).toBe(false);
});

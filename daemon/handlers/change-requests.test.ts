import { execFileSync } from "node:child_process";
import { rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../src/client/daemon-client.ts";
import type { SessionOutboundMessage } from "../../src/protocol/session-messages.ts";
import { prepareLocalDaemon } from "../../tests/local-daemon.ts";

const local = prepareLocalDaemon({ demo: true });
let client: DaemonClient;

const run = (cwd: string, ...args: string[]) => execFileSync("git", args, { cwd, encoding: "utf8" }).trim();
const repository = () => join(local.home, "demo/supper");

beforeEach(async () => {
  client = await local.connect();
});

/** A worktree of the demo's repository on a new branch, with two commits. */
async function makeBranch(
  branchName: string,
  { file = `${branchName}.txt`, baseBranch = "origin/main" } = {},
): Promise<string> {
  const source = { kind: "worktree" as const, cwd: repository(), branchName, baseBranch };
  const { workspace } = await client.createWorkspace({ source });
  const cwd = workspace!.workspaceDirectory;
  run(cwd, "commit", "--quiet", "--allow-empty", "--message", `Work on ${branchName}`);
  await writeFile(join(cwd, file), branchName);
  run(cwd, "add", ".");
  run(cwd, "commit", "--quiet", "--message", "x");
  return cwd;
}

test.each([
  ["merge", ["Work on by-merge", "x", "x (#"]],
  ["squash", ["x (#"]],
  ["rebase", ["Work on by-rebase", "x"]],
] as const)("a change request is made and merged by %s, on the remote itself", async (method, subjects) => {
  const cwd = await makeBranch(`by-${method}`);
  const remote = `${repository()}.git`;
  const before = run(remote, "rev-parse", "main");
  const { number, url, error } = await client.checkoutPrCreate(cwd, {});
  expect({ error, url }).toEqual({ error: null, url: `https://github.example.org/mara/supper/pull/${number}` });
  expect(await client.checkoutPrCreate(cwd, {})).toMatchObject({ error: null, number });
  const open = { number, state: "open", title: "x", isMerged: false, mergeable: "MERGEABLE" };
  expect(await client.checkoutPrStatus(cwd)).toMatchObject({ forge: "github", status: open });

  const events = client.observeEvents(["checkout_status_update"]);
  const updates = vi.fn<(message: SessionOutboundMessage) => void>();
  events.subscribe({ snapshot() {}, update: updates });
  await events.ready;
  expect(await client.checkoutPrMerge(cwd, { method })).toMatchObject({ success: true });
  const pushed = updates.mock.calls.flatMap(([message]) =>
    message.type === "checkout_status_update" && message.payload.cwd === cwd && message.payload.prStatus
      ? [message.payload]
      : [],
  );
  expect(pushed).toMatchObject([{ cwd, prStatus: { cwd, status: { number, isMerged: true } } }]);
  const log = run(remote, "log", "--reverse", "--format=%s", `${before}..main`).split("\n");
  expect(log.map((subject) => subject.replace(/\d+\)$/, "")).toSorted()).toEqual([...subjects].toSorted());
  expect(run(cwd, "rev-parse", "origin/main")).toBe(run(remote, "rev-parse", "main"));
});

/** Gives the branch that it goes into. */
async function createRequest(cwd: string): Promise<string | undefined> {
  expect(await client.checkoutPrCreate(cwd, {})).toMatchObject({ error: null });
  return (await client.checkoutPrStatus(cwd)).status?.baseRefName;
}

test("a branch is compared with the one that it began from, and returns there for as long as the remote has that", async () => {
  const remote = `${repository()}.git`;
  run(repository(), "push", "--quiet", "origin", "origin/main:refs/heads/next");
  const made = [await makeBranch("for-next", { baseBranch: "refs/remotes/origin/next" })];
  made.push(await makeBranch("on-top", { baseBranch: "for-next" }));
  const look = async () => {
    const statuses = await Promise.all(made.map((cwd) => client.getCheckoutStatus(cwd)));
    return statuses.map(({ baseRef, aheadBehind }) => [baseRef, aheadBehind?.ahead]);
  };
  expect(await look()).toEqual([
    ["origin/next", 2],
    ["for-next", 2],
  ]);
  expect(await createRequest(made[0]!)).toBe("next");
  run(remote, "branch", "--delete", "--force", "for-next");
  expect(await createRequest(made[1]!)).toBe("main");
  const expected = [
    ["origin/next", 2],
    [expect.stringContaining("main"), 4],
  ];
  await vi.waitFor(async () => expect(await look()).toMatchObject(expected));
});

test("a request is made of the branch that was shown, though an agent turns to its own during the push", async () => {
  const cwd = await makeBranch("shown");
  const hook = run(cwd, "rev-parse", "--path-format=absolute", "--git-path", "hooks/pre-push");
  const turn = "git switch -qc private && git commit -qm Secret --allow-empty";
  await writeFile(hook, `#!/bin/sh\n${turn}\n`, { mode: 0o755 });
  const { number, error } = await client.checkoutPrCreate(cwd, { shown: { branch: "shown" } });
  await rm(hook);
  expect(error).toBeNull();
  expect(run(`${repository()}.git`, "branch", "--list", "private")).toBe("");
  run(cwd, "switch", "--quiet", "shown");
  await client.getCheckoutStatus(cwd);
  expect(await client.checkoutPrStatus(cwd)).toMatchObject({ status: { number, title: "x" } });
});

test("the forge can be told to merge by itself, and not to", async () => {
  const cwd = await makeBranch("by-itself");
  await client.checkoutPrCreate(cwd, {});
  const read = async () => (await client.checkoutPrStatus(cwd)).status?.forgeSpecific;
  await client.checkoutForgeSetAutoMerge(cwd, { enabled: true, method: "squash" });
  expect(await read()).toMatchObject({ autoMergeRequest: { mergeMethod: "SQUASH" }, viewerCanDisableAutoMerge: true });
  await client.checkoutGithubSetAutoMerge(cwd, { enabled: false });
  expect(await read()).toMatchObject({ autoMergeRequest: null });
});

test("branches that both changed the same are in conflict, on the forge too", async () => {
  const cwd = await makeBranch("in-conflict", { file: "shared.txt" });
  const other = await makeBranch("first-there", { file: "shared.txt" });
  for (const folder of [cwd, other]) await client.checkoutPrCreate(folder, {});
  await client.checkoutPrMerge(other, { method: "merge" });
  expect(await client.checkoutPrStatus(cwd)).toMatchObject({ status: { mergeable: "CONFLICTING" } });
  expect(await client.checkoutPrMerge(cwd, { method: "squash" })).toMatchObject({ error: { code: "MERGE_CONFLICT" } });
  expect(run(`${repository()}.git`, "worktree", "list").split("\n")).toHaveLength(1);
});

const findWorkspace = (cwd: string) =>
  local.daemon.host.world.workspaces.directory.entries.find(({ workspaceDirectory }) => workspaceDirectory === cwd);
const isThere = (cwd: string) => findWorkspace(cwd) !== undefined;

test("what was merged as another commit is not called unpushed when its branch is gone, after a restart either", async () => {
  const cwd = await makeBranch("squashed");
  await client.checkoutPrCreate(cwd, {});
  await client.checkoutPrMerge(cwd, { method: "squash" });
  run(cwd, "push", "--quiet", "origin", "--delete", "squashed");
  await client.getCheckoutStatus(cwd);
  expect(run(cwd, "rev-list", "HEAD", "--not", "--remotes")).not.toBe("");
  const expectNothingToLose = () => expect(findWorkspace(cwd)).toMatchObject({ gitRuntime: { aheadOfOrigin: 0 } });
  await vi.waitFor(expectNothingToLose);
  await local.restart();
  expectNothingToLose();
});

test("a merged worktree is put away where the host is told to, once there is no unfinished work in it", async () => {
  await client.patchDaemonConfig({ autoArchiveAfterMerge: true });
  const [clean, dirty, busy] = [await makeBranch("all-done"), await makeBranch("half-done"), await makeBranch("busy")];
  const reused = await makeBranch("reused");
  const agent = await client.createAgent({ provider: "scripted", cwd: busy, initialPrompt: "/ask" });
  await client.waitForFinish(agent.id);
  for (const cwd of [dirty, reused]) await writeFile(join(cwd, "more.txt"), "more");
  const all = [reused, dirty, busy, clean];
  await Promise.all(all.map((cwd) => client.checkoutPrCreate(cwd, {})));
  for (const cwd of all) {
    expect(await client.checkoutPrMerge(cwd, { method: "squash" })).toMatchObject({ success: true });
  }
  await vi.waitFor(() => expect(isThere(clean)).toBe(false));
  expect([dirty, busy].map(isThere)).toEqual([true, true]);
  await client.cancelAgent(agent.id);
  await vi.waitFor(() => expect(isThere(busy)).toBe(false));

  await local.restart();
  client = await local.connect();
  run(reused, "add", ".");
  run(reused, "commit", "--quiet", "--message", "More than what was merged");
  await client.getCheckoutStatus(reused);
  await rm(join(dirty, "more.txt"));
  await client.getCheckoutStatus(dirty);
  await vi.waitFor(() => expect(isThere(dirty)).toBe(false));
  expect(isThere(reused)).toBe(true);
  await client.patchDaemonConfig({ autoArchiveAfterMerge: false });
});

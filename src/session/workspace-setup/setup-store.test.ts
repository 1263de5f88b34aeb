/*
 * Checks that a setup store hands out each failure once, asks the host when its knowledge may be
 * out of date, and forgets one host without touching another. The helpers read `store` when they
 * are called, so they work on the fresh one that is made before each test. Most tests tell the
 * store a status and then look at the entry under "a:w".
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../client/daemon-client.ts";
import type { WorkspaceSetupSnapshot } from "../../protocol/workspace-records.ts";
import { createWorkspaceSetupStore } from "./setup-store.ts";

const detail = { type: "worktree_setup" as const, worktreePath: "/w", branchName: "b", log: "", commands: [] };
const snapshot = (status: WorkspaceSetupSnapshot["status"]) => ({ status, detail, error: null });
const place = { serverId: "a", workspaceId: "w" };

let store = createWorkspaceSetupStore();
beforeEach(() => {
  store = createWorkspaceSetupStore();
});
const tell = (status: WorkspaceSetupSnapshot["status"], serverId = "a") =>
  store.getState().upsertProgress({ serverId, payload: { ...snapshot(status), workspaceId: "w" } });

const status = () => store.getState().snapshots.get("a:w")?.status;
const claim = () => store.getState().claimFailedSetupSurface(place);

test("each failure is shown once", () => {
  expect(claim()).toBe(false);
  tell("failed");
  expect([claim(), claim()]).toEqual([true, false]);
  // A status that does not need the person removes the mark left by the first claim, so the
  // "blocked" that follows can be claimed again.
  tell("running");
  expect(claim()).toBe(false);
  tell("blocked");
  expect(claim()).toBe(true);
});

test("a host is asked until it has told of a good end, and what it tells by itself meanwhile is newer", async () => {
  const fetchWorkspaceSetupStatus = vi.fn<DaemonClient["fetchWorkspaceSetupStatus"]>();
  const ask = () => store.getState().ensureSetupStatus({ ...place, client: { fetchWorkspaceSetupStatus } });
  fetchWorkspaceSetupStatus.mockRejectedValueOnce(new Error("gone"));
  // The first call notes its key before it waits, so the second returns without asking. The
  // rejection is swallowed and the key released, which lets the later calls ask again.
  await Promise.all([ask(), ask()]);
  expect(fetchWorkspaceSetupStatus).toHaveBeenCalledTimes(1);

  fetchWorkspaceSetupStatus.mockImplementationOnce(async (workspaceId) => {
    // This replaces the entry while the answer is under way, so "blocked" no longer meets the
    // entry known at the start and is dropped.
    tell("running");
    return { workspaceId, requestId: "r", snapshot: snapshot("blocked") };
  });
  await ask();
  expect(status()).toBe("running");

  // The line was lost when it ended.
  fetchWorkspaceSetupStatus.mockImplementation(async (workspaceId) => {
    return { workspaceId, requestId: "r", snapshot: snapshot("completed") };
  });
  await ask();
  // Returns before asking, since the status is now "completed": one rejected, one outdated and one
  // accepted request make 3.
  await ask();
  expect([status(), fetchWorkspaceSetupStatus.mock.calls.length]).toEqual(["completed", 3]);
});

test("a setup that its host has forgotten in a restart is not running any more", async () => {
  const client = { fetchWorkspaceSetupStatus: async () => ({ workspaceId: "w", requestId: "r", snapshot: null }) };
  await store.getState().ensureSetupStatus({ ...place, client });
  expect(status()).toBe(undefined);

  const command = { index: 1, command: "npm ci", cwd: "/w", log: "", status: "running" as const, exitCode: null };
  const payload = { ...snapshot("running"), workspaceId: "w", detail: { ...detail, commands: [command] } };
  store.getState().upsertProgress({ serverId: "a", payload });
  // The same null answer now meets a known "running" entry, which is turned into a failure along
  // with its running command.
  await store.getState().ensureSetupStatus({ ...place, client });
  const commands = [{ ...command, status: "failed" }];
  expect(store.getState().snapshots.get("a:w")).toMatchObject({ status: "failed", detail: { commands } });
});

test("what goes with a host leaves the others alone", () => {
  tell("failed");
  // "ab" begins with "a", but "ab:w" does not begin with "a:", the prefix that is cleared.
  tell("failed", "ab");
  store.getState().clearServer("a");
  expect([...store.getState().snapshots.keys()]).toEqual(["ab:w"]);
});

/*
 * Runs one project on two hosts through the readiness check and then the removal, covering an
 * outdated host, an absent one and a refusal.
 */
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { getProjectRemoveReadiness, removeProjectFromHosts } from "./project-removal";

/**
 * Each host has its own id for the project, "one's" and "two's", so a mixed-up id would show.
 */
const targets = ["one", "two"].map((serverId) => ({ serverId, projectId: `${serverId}'s` }));
type RemoveProject = DaemonClient["removeProject"];
const agrees = () => ({
  isConnected: true,
  removeProject: vi.fn<RemoveProject>(async () => ({ removedWorkspaceIds: [] })),
});

test("a project goes from all its hosts or from none, unless one refuses", async () => {
  // The extra iconWorkingDir must not turn up in the targets, since toEqual would notice it.
  const project = { hosts: targets.map((target) => ({ ...target, iconWorkingDir: "/p" })) } as never;
  expect(getProjectRemoveReadiness(project, (id) => id === "one")).toEqual({
    kind: "needs_host_update",
    serverIds: ["two"],
  });
  expect(getProjectRemoveReadiness(project, () => true)).toEqual({ kind: "ready", targets });

  // Shared by the steps below, so its mock keeps count across them: the check for no calls has to
  // come before the refusal step, which does call it.
  const one = agrees();
  for (const absent of [null, { ...agrees(), isConnected: false }]) {
    expect(await removeProjectFromHosts(targets, (id) => (id === "one" ? one : absent))).toEqual({
      kind: "host_disconnected",
      serverIds: ["two"],
    });
  }
  expect(one.removeProject).not.toHaveBeenCalled();
  const refuses = { isConnected: true, removeProject: vi.fn<RemoveProject>().mockRejectedValue(new Error("no")) };
  expect(await removeProjectFromHosts(targets, (id) => (id === "one" ? one : refuses))).toEqual({
    kind: "failed",
    serverIds: ["two"],
  });
  expect(one.removeProject).toHaveBeenCalledWith("one's");
});

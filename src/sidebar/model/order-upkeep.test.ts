/*
 * Takes workspaces through the structure, the projects builder and the order upkeep, then checks
 * the places that the new ones get.
 */
import { expect, test } from "vitest";
import { createProject, createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { buildWorkspaceStructureProjects } from "@/replica/workspace/workspace-structure";
import { computeSidebarOrderUpdates } from "./order-upkeep";
import { createSidebarProjectsBuilder } from "./sidebar-projects";

test("new projects come last and new workspaces first, and what is gone keeps its place", () => {
  // The colon here and in "c:d" is on purpose: a key such as "local:1:c:d" cannot be split at its
  // colons, so the placement must carry both ids itself.
  const serverId = "local:1";
  const workspaces = ["a", "b", "c:d"].map((id) => createWorkspace({ id, name: id }));
  const structure = buildWorkspaceStructureProjects({
    sessions: [{ serverId, projects: [createProject()], workspaces }],
  });
  const { projects, workspacePlacements } = createSidebarProjectsBuilder()(structure);
  expect(workspacePlacements[2]).toMatchObject({ serverId, workspaceId: "c:d" });

  const viewKey = `host:${serverId}:p`;
  const order = {
    projectOrder: ["gone"],
    pinnedWorkspaceOrder: [],
    workspaceOrderByProject: { [viewKey]: ["local:1:gone", "local:1:b"] },
  };
  // "b" has its place already, so "a" and "c:d" go in front in their listed order.
  const updates = computeSidebarOrderUpdates(projects, order);
  expect(updates).toEqual({
    projectOrder: ["gone", viewKey],
    workspaceOrderByProject: { [viewKey]: ["local:1:a", "local:1:c:d", "local:1:gone", "local:1:b"] },
  });
  // Once the updates are applied nothing is missing, so a second run asks for no further write.
  expect(computeSidebarOrderUpdates(projects, { ...order, ...updates })).toBeNull();
});

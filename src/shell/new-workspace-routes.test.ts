/*
 * Checks which address the two "new" actions lead to, or null where they have none.
 */
import { expect, test } from "vitest";
import { resolveActiveWorktreeNewRoute, resolveGlobalNewWorkspaceRoute } from "./new-workspace-routes";

const git = { projectKind: "git", projectRootPath: "/p", projectId: "1" } as const;
const folder = { ...git, projectKind: "directory" } as const;
const fromProject = "/new?serverId=s&dir=%2Fp&projectId=1";

test("another worktree needs a repository", () => {
  expect(resolveActiveWorktreeNewRoute({ serverId: "s", workspace: git })).toBe(fromProject);
  expect(resolveActiveWorktreeNewRoute({ serverId: "s", workspace: folder })).toBeNull();
});

// Rows give only what differs from the defaults in `nothing`. A plain folder is passed on as the
// starting point only if the host has workspace multiplicity; otherwise just the host is kept.
test.each([
  [{ workspace: git }, fromProject],
  [{ workspace: folder }, "/new?serverId=s"],
  [{ workspace: folder, hasWorkspaceMultiplicity: true }, fromProject],
  [{ serverId: null }, "/new"],
  [{ workspace: git, hasHosts: false }, null],
])("a new workspace with %j starts at %s", (fields, route) => {
  const nothing = { serverId: "s", workspace: null, hasHosts: true, hasWorkspaceMultiplicity: false };
  expect(resolveGlobalNewWorkspaceRoute({ ...nothing, ...fields })).toBe(route);
});

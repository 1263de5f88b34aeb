/*
 * Puts one project on two hosts and checks how they merge: a custom name from one host holds for
 * the whole, and a host without workspaces still has its entry. A lookup with an unknown project
 * id must find nothing.
 */
import { expect, test } from "vitest";
import { createProject, createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { buildProjects, getProjectSummaryForHostProject } from "./project-summaries";

test("a project has the name that someone gave it, and its hosts in the order of theirs", () => {
  const project = createProject({ projectKey: "repo" });
  const { projects } = buildProjects({
    hosts: [
      { serverId: "1", serverName: "b", isOnline: false, workspaces: [], projects: [project] },
      {
        serverId: "2",
        serverName: "a",
        isOnline: true,
        workspaces: [createWorkspace({ projectRootPath: "", gitRuntime: { currentBranch: "HEAD" } })],
        projects: [{ ...project, projectCustomName: "X", projectDisplayName: "Y" }],
      },
    ],
  });
  // Host "b" is first in the input, yet "a" sorts ahead of it. The workspace's empty root path
  // gives way to the project's, and the branch "HEAD" becomes null.
  expect(projects).toMatchObject([
    {
      projectName: "Y",
      projectCustomName: "X",
      totalWorkspaceCount: 1,
      onlineHostCount: 1,
      hosts: [
        { serverName: "a", repoRoot: "/p", workspaces: [{ currentBranch: null, changeRequestNumber: null }] },
        { serverName: "b", isGit: true, workspaces: [] },
      ],
    },
  ]);
  expect(getProjectSummaryForHostProject(projects, "2", "other")).toBeUndefined();
});

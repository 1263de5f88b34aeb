import { expect, test } from "vitest";
import { createProject, createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { createSessionStore } from "@/session/session-store";
import { composeWorkspaceStructure, createWorkspaceStructureProjectsSelector } from "./workspace-structure";

function twoHosts() {
  const store = createSessionStore();
  const { initializeSession, setProjects, setWorkspaces } = store.getState();
  for (const [serverId, projectId] of [
    ["laptop", "1"],
    ["server", "2"],
  ] as const) {
    initializeSession(serverId, null);
    setProjects(serverId, [
      createProject({ projectId, projectKey: "repo" }),
      createProject({ projectId: `copy-${projectId}`, projectKey: serverId === "server" ? "repo" : null }),
    ]);
    setWorkspaces(serverId, new Map([["w", createWorkspace({ projectId })]]));
  }
  return store;
}

test("the same repository is one project on all hosts, and a host's second copy of it another", () => {
  const store = twoHosts();
  const select = createWorkspaceStructureProjectsSelector(["laptop", "server"]);
  const projects = select(store.getState());
  expect(projects.map(({ viewKey, workspaceKeys }) => [viewKey, workspaceKeys])).toEqual([
    ["key:repo", ["laptop:w", "server:w"]],
    ["host:laptop:copy-1", []],
    ["host:server:copy-2", []],
  ]);

  store.getState().setIsPlayingAudio("laptop", true);
  expect(select(store.getState())).toBe(projects);
});

const project = (viewKey: string) => ({
  viewKey,
  projectKey: null,
  projectName: viewKey,
  projectKind: "git" as const,
  iconWorkingDir: "/",
  hosts: [],
  workspaceKeys: ["1", "2"],
});

test("what the person has ordered trades places among itself, all else stays", () => {
  const { projects } = composeWorkspaceStructure({
    projects: ["A", "X", "B", "C"].map(project),
    projectOrder: ["C", "gone", "A"],
    workspaceOrderByScope: { A: ["2", "1"] },
  });
  expect(projects.map(({ viewKey }) => viewKey)).toEqual(["C", "X", "B", "A"]);
  expect(projects.map(({ workspaceKeys }) => workspaceKeys.join(""))).toEqual(["12", "12", "12", "21"]);
});

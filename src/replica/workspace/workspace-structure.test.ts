/*
 * Covers the two steps that lead to the sidebar's structure. Building merges the projects of
 * several hosts by their key and gives each a `viewKey`; composing then applies the order a person
 * has chosen. The first test goes through a real session store to see that the selector returns
 * its earlier result, while the others pass plain data straight in.
 */
import { expect, test } from "vitest";
import { createProject, createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { createSessionStore } from "@/session/session-store";
import {
  buildWorkspaceStructureProjects,
  composeWorkspaceStructure,
  createWorkspaceStructureProjectsSelector,
} from "./workspace-structure";

/**
 * Both hosts have a project with the key "repo". The server has a second one with that key, the
 * laptop a second one with no key at all.
 */
function twoHosts() {
  const store = createSessionStore();
  const { initializeSession, setProjects, setWorkspaces } = store.getState();
  for (const [serverId, projectId] of [
    ["laptop", "1"],
    ["server", "2"],
  ] as const) {
    initializeSession(serverId, null);
    setProjects(serverId, [
      createProject({ projectId, projectKey: "repo", projectCustomName: serverId === "server" ? "Dinner" : null }),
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
  // The merged project is called "Dinner" although the laptop comes first, as only the server has
  // a custom name for it. Both copies fall back to a key made of host and project id: one has no
  // project key, the other's is already taken on its host.
  expect(projects.map(({ viewKey, projectName, workspaceKeys }) => [viewKey, projectName, workspaceKeys])).toEqual([
    ["key:repo", "Dinner", ["laptop:w", "server:w"]],
    ["host:laptop:copy-1", "Project", []],
    ["host:server:copy-2", "Project", []],
  ]);

  // Changes the session but none of its projects or workspaces, so the very same array must come
  // back, not just an equal one.
  store.getState().setIsPlayingAudio("laptop", true);
  expect(select(store.getState())).toBe(projects);
});

test("two copies on one host keep their places, in whatever order the projects come", () => {
  const copies = ["/app", "/app-2"].map((path) =>
    createProject({ projectId: `id of ${path}`, projectKey: "repo", projectRootPath: path }),
  );
  const keysOf = (projects: typeof copies) =>
    buildWorkspaceStructureProjects({ sessions: [{ serverId: "h", workspaces: [], projects }] }).map(
      ({ viewKey, iconWorkingDir }) => [viewKey, iconWorkingDir],
    );
  expect(keysOf(copies)).toEqual([
    ["key:repo", "/app"],
    ["host:h:id of /app-2", "/app-2"],
  ]);
  // `toReversed` leaves `copies` as it is. "/app" must get the shared key even when it comes
  // second.
  expect(keysOf(copies.toReversed())).toEqual(keysOf(copies));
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
  // Of the ordered ones only C and A exist, and they hold places 0 and 3. C takes the first of
  // these and A the second; "gone" takes none, and X and B don't move.
  expect(projects.map(({ viewKey }) => viewKey)).toEqual(["C", "X", "B", "A"]);
  // Listed in the new project order, so A, the only one with an order for its workspaces, comes
  // last.
  expect(projects.map(({ workspaceKeys }) => workspaceKeys.join(""))).toEqual(["12", "12", "12", "21"]);
});

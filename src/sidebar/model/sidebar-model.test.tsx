import { act, render } from "@testing-library/react";
import { memo } from "react";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { createHostConnection } from "@/host-runtime/hosts/host-connection";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { getSidebarSectionsStore } from "@/replica/sidebar-sections/sidebar-sections-store";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { createFlowStore } from "@/session/create-flow/create-flow-store";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { createHostStoreOptions } from "../../../tests/fakes/host-store-options";
import { createProject, createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { SidebarModelProvider, useSidebarModel, type SidebarModel } from "./sidebar-model-provider";
import type { SidebarWorkspaceEntry } from "./workspace-entry";

vi.mock("expo-constants", () => ({ default: {} }));

const hostStore = getHostRuntimeStore(createHostStoreOptions());
// What the hosts hold is told by hand.
vi.spyOn(hostStore, "acquireDirectoryDemand").mockReturnValue(() => {});
const hosts = ["one", "two", "three"];
const PROJECTS = 10;
const { setWorkspaces, setProjects } = sessionStore.getState();

let model: SidebarModel;
let listDraws = 0;
let rowDraws = 0;

const Row = memo(function Row({ entry }: { entry: SidebarWorkspaceEntry }) {
  rowDraws += 1;
  return <p>{entry.name}</p>;
});

function List() {
  model = useSidebarModel();
  listDraws += 1;
  return [...model.workspaceEntriesByKey.values()].map((entry) => <Row key={entry.workspaceKey} entry={entry} />);
}
const list = <List />;
const Sidebar = ({ active }: { active: boolean }) => (
  <SidebarModelProvider active={active}>{list}</SidebarModelProvider>
);

function changeWorkspace(serverId: string, id: string, change: Partial<WorkspaceDescriptor>): void {
  act(() =>
    setWorkspaces(serverId, (workspaces) => new Map(workspaces).set(id, { ...workspaces.get(id)!, ...change })),
  );
}

beforeAll(async () => {
  for (const serverId of hosts) {
    const connection = createHostConnection({ type: "directTcp", endpoint: `${serverId}:1` });
    await hostStore.upsertHostConnection({ serverId, connection, label: serverId });
  }
  await hostStore.boot();
  // What the device holds of them, which is nothing, has been read.
  const areRead = () => hosts.every((id) => sessionStore.getState().sessions.get(id)?.hasWorkspaceDirectorySnapshot);
  await vi.waitFor(() => expect(areRead()).toBe(true));
});

beforeEach(() => {
  for (const serverId of hosts) {
    const projects = Array.from({ length: PROJECTS }, (_, n) =>
      createProject({ projectId: `p${n}`, projectKey: `repo-${n}`, projectDisplayName: `Project ${n}` }),
    );
    setProjects(serverId, projects);
    const workspaces = Array.from({ length: 167 }, (_, n) =>
      createWorkspace({ id: `w${n}`, name: `${serverId} ${n}`, projectId: `p${n % PROJECTS}` }),
    );
    setWorkspaces(serverId, new Map(workspaces.map((workspace) => [workspace.id, workspace])));
  }
  const { clearProjectFilters, clearLabelFilter, setGroupMode } = getSidebarViewStore().getState();
  clearProjectFilters();
  clearLabelFilter();
  setGroupMode("project");
});

test("of 501 workspaces on three hosts one event draws one row, and none while the sidebar is closed", async () => {
  const { rerender, unmount } = render(<Sidebar active />);
  await act(async () => {});
  expect([model.projects.length, model.workspaceEntriesByKey.size, rowDraws]).toEqual([PROJECTS, 501, 501]);

  const { projects, pinnedGroups, shortcutModel, workspaceEntriesByKey: before } = model;
  rowDraws = 0;
  changeWorkspace("two", "w7", { status: "failed" });
  const made = [...model.workspaceEntriesByKey].filter(([key, entry]) => entry !== before.get(key));
  expect([rowDraws, made.map(([key]) => key)]).toEqual([1, ["two:w7"]]);
  expect(model.pinnedGroups).toBe(pinnedGroups);
  expect(model.shortcutModel).toBe(shortcutModel);
  expect(model.projects).toBe(projects);

  rerender(<Sidebar active={false} />);
  listDraws = 0;
  for (let n = 0; n < 50; n += 1) changeWorkspace("two", `w${n}`, { status: "running" });
  expect(listDraws).toBe(0);
  changeWorkspace("three", "w0", { pinnedAt: "2026-01-01T00:00:00Z" });
  expect(model.shortcutModel.shortcutTargets[0]).toEqual({ serverId: "three", workspaceId: "w0" });

  rowDraws = 0;
  rerender(<Sidebar active />);
  expect(rowDraws).toBe(51);
  unmount();
});

test("filters thin out the list, and never leave it empty for what is gone", async () => {
  const { unmount } = render(<Sidebar active />);
  await act(async () => {});
  changeWorkspace("one", "w3", { labels: ["Urgent"] });
  const view = getSidebarViewStore().getState();
  const keys = () => model.projects.flatMap(({ workspaces }) => workspaces.map(({ workspaceKey }) => workspaceKey));

  act(() => view.toggleLabelFilter(" urgent"));
  expect(keys()).toEqual(["one:w3"]);
  act(() => view.toggleProjectFilter("key:repo-1"));
  expect([keys(), model.workspaceEntriesByKey.size, model.allProjects.length]).toEqual([[], 0, PROJECTS]);
  act(() => {
    view.clearLabelFilter();
    view.clearProjectFilters();
    view.toggleProjectFilter("gone");
    view.toggleHostFilter("gone too");
  });
  expect([keys().length, model.resolvedProjectFilters]).toEqual([501, []]);
  act(() => view.toggleHostFilter("two"));
  expect(keys()).toHaveLength(167);
  act(view.clearHostFilters);
  unmount();
});

test("grouped by status, the numbers follow what is drawn, and an agent that is being made counts as at work", async () => {
  const { unmount } = render(<Sidebar active={false} />);
  await act(async () => {});
  act(() => getSidebarViewStore().getState().setGroupMode("status"));
  changeWorkspace("one", "w1", { status: "failed" });
  const flow = { draftId: "d", serverId: "two", workspaceId: "w2", agentId: null, clientMessageId: "m", text: "" };
  act(() => createFlowStore.getState().setPending({ ...flow, timestamp: 5 }));
  expect(model.workspaceGroups.map(({ key, rows }) => [key, rows.length])).toEqual([
    ["failed", 1],
    ["running", 1],
    ["done", 499],
  ]);
  act(() => getSidebarSectionsStore().getState().toggleWorkspaceGroupCollapsed("failed"));
  expect(model.shortcutModel.shortcutTargets[0]).toEqual({ serverId: "two", workspaceId: "w2" });
  act(() => createFlowStore.getState().clearAll());
  unmount();
});

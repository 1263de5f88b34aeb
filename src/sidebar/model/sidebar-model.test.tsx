/*
 * Renders the provider around a small list and checks which numbers, groups and filters it gives
 * and how many rows are drawn for one change. The hosts are registered and booted once; before
 * each test the session store gets fresh projects and workspaces, and grouping, label and project
 * filters are reset. A test then changes a store inside `act` and reads the model that `List` last
 * handed to a mock. The stores are shared by all tests, so host filters and pending flows outlive
 * a test unless it clears them itself.
 */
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
import { SidebarModelProvider, useSidebarEntries, useSidebarModel } from "./sidebar-model-provider";
import type { SidebarWorkspaceEntry } from "./workspace-entry";

vi.mock("expo-constants", () => ({ default: {} }));

const hostStore = getHostRuntimeStore(createHostStoreOptions());
// What the hosts hold is told by hand.
vi.spyOn(hostStore, "acquireDirectoryDemand").mockReturnValue(() => {});
const hosts = ["one", "two", "three"];
const PROJECTS = 10;
const { setWorkspaces, setProjects } = sessionStore.getState();

/**
 * Selecting the whole map makes `List` draw again on a change to any entry, so `drawList` sees
 * them all. Real rows would select just their own.
 */
const useAll = () => ({ ...useSidebarModel(), workspaceEntriesByKey: useSidebarEntries((entries) => entries) });
const drawList = vi.fn<(model: ReturnType<typeof useAll>) => void>();
const drawRow = vi.fn<(workspaceKey: string) => void>();
/**
 * The model of the latest draw. After `drawList.mockClear()` there is none until `List` draws
 * again, and this throws.
 */
const getModel = () => drawList.mock.lastCall![0];

/**
 * `memo` compares `entry` by identity, so `drawRow` counts the entries that were replaced by new
 * objects, not the draws of the list.
 */
const Row = memo(function Row({ entry }: { entry: SidebarWorkspaceEntry }) {
  drawRow(entry.workspaceKey);
  return <p>{entry.name}</p>;
});

function List() {
  const model = useAll();
  drawList(model);
  return [...model.workspaceEntriesByKey.values()].map((entry) => <Row key={entry.workspaceKey} entry={entry} />);
}
/**
 * One element for all renders: when `Sidebar` is rendered again, React skips `List` unless a
 * context or store it reads has changed. Made inside `Sidebar`, it would be drawn each time.
 */
const list = <List />;
const Sidebar = ({ active }: { active: boolean }) => (
  <SidebarModelProvider active={active}>{list}</SidebarModelProvider>
);

/**
 * Copies the map and the one descriptor, so the other workspaces stay the same objects. The id
 * must already be in the map, else the result holds nothing but `change`. `act` lets effects
 * finish, so `getModel` can be read right after.
 */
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
  // `waitFor` tries again for as long as its callback throws. The tests start filling the store
  // once each of the three sessions has its first snapshot.
  await vi.waitFor(() => {
    const { sessions } = sessionStore.getState();
    if (!hosts.every((id) => sessions.get(id)?.hasWorkspaceDirectorySnapshot))
      throw new Error("What the device holds of the hosts, which is nothing, has not been read yet.");
  });
});

beforeEach(() => {
  for (const serverId of hosts) {
    // The same project keys on each host, so that the sidebar joins them: three times ten projects
    // are shown as ten.
    const projects = Array.from({ length: PROJECTS }, (_, n) =>
      createProject({ projectId: `p${n}`, projectKey: `repo-${n}`, projectDisplayName: `Project ${n}` }),
    );
    setProjects(serverId, projects);
    // 167 on each of three hosts make 501. The remainder gives the project: w3, w13 and w23 are
    // all in p3.
    const workspaces = Array.from({ length: 167 }, (_, n) =>
      createWorkspace({ id: `w${n}`, name: `${serverId} ${n}`, projectId: `p${n % PROJECTS}` }),
    );
    // New descriptors under the same ids, so pins, labels and states from an earlier test are
    // gone.
    setWorkspaces(serverId, new Map(workspaces.map((workspace) => [workspace.id, workspace])));
  }
  const { clearProjectFilters, clearLabelFilter, setGroupMode } = getSidebarViewStore().getState();
  clearProjectFilters();
  clearLabelFilter();
  setGroupMode("project");
});

test("of 501 workspaces on three hosts one event draws one row, and none while the sidebar is closed", async () => {
  const { rerender, unmount } = render(<Sidebar active />);
  // Lets promises that are already settled run their callbacks, such as the one that waits for the
  // stored order, before the first model is read.
  await act(async () => {});
  const before = getModel();
  expect([before.projects.length, before.workspaceEntriesByKey.size]).toEqual([PROJECTS, 501]);

  drawRow.mockClear();
  changeWorkspace("two", "w7", { status: "failed" });
  // The exact list of calls: a second row drawn, or the same one twice, would fail here.
  expect(drawRow.mock.calls).toEqual([["two:w7"]]);
  const { workspaceEntriesByKey: entries, ...rest } = getModel();
  expect([...entries].filter(([key, entry]) => entry !== before.workspaceEntriesByKey.get(key))).toHaveLength(1);
  // By identity, not by content: equal but new objects would draw again whatever depends on them.
  for (const [field, value] of Object.entries(rest)) expect(value).toBe(before[field as keyof typeof rest]);

  rerender(<Sidebar active={false} />);
  drawList.mockClear();
  // w7 was failed and becomes running like the others, so 50 entries are out of date when the
  // sidebar opens again. Grouped by project and without a label filter, a closed sidebar does not
  // read them.
  for (let n = 0; n < 50; n += 1) changeWorkspace("two", `w${n}`, { status: "running" });
  expect(drawList).not.toHaveBeenCalled();
  // A pin moves a workspace to the front of the numbers, so it must come through even while the
  // sidebar is closed.
  changeWorkspace("three", "w0", { pinnedAt: "2026-01-01T00:00:00Z" });
  expect(getModel().shortcutModel.shortcutTargets[0]).toEqual({ serverId: "three", workspaceId: "w0" });

  drawRow.mockClear();
  rerender(<Sidebar active />);
  // The 50 that began running on host two and the one pinned on host three; the other 450 kept
  // their entries through the pause.
  expect(drawRow).toHaveBeenCalledTimes(51);
  unmount();
});

test("filters thin out the list, and never leave it empty for what is gone", async () => {
  const { unmount } = render(<Sidebar active />);
  await act(async () => {});
  changeWorkspace("one", "w3", { labels: ["Urgent"] });
  const view = getSidebarViewStore().getState();
  const keys = () =>
    getModel().projects.flatMap(({ workspaces }) => workspaces.map(({ workspaceKey }) => workspaceKey));

  // Neither the leading space nor the small letter keeps this from matching "Urgent".
  act(() => view.toggleLabelFilter(" urgent"));
  expect(keys()).toEqual(["one:w3"]);
  // w3 is in project 3, so no workspace passes both filters. The list may be empty here, since
  // both filters name something that exists; `allProjects` still has all ten.
  act(() => view.toggleProjectFilter("key:repo-1"));
  expect([keys(), getModel().workspaceEntriesByKey.size, getModel().allProjects.length]).toEqual([[], 0, PROJECTS]);
  act(() => {
    view.clearLabelFilter();
    view.clearProjectFilters();
    view.toggleProjectFilter("gone");
    view.toggleHostFilter("gone too");
  });
  // The unknown project is left out of the filters in force, and the unknown host is taken out of
  // the store itself.
  expect([keys().length, getModel().resolvedProjectFilters]).toEqual([501, []]);
  expect(getSidebarViewStore().getState().hostFilters).toEqual([]);
  act(() => view.toggleHostFilter("two"));
  expect(keys()).toHaveLength(167);
  // `beforeEach` does not reset the host filters, so the next test would see one host.
  act(view.clearHostFilters);
  unmount();
});

test("grouped by status, the numbers follow what is drawn, and an agent that is being made counts as at work", async () => {
  const { unmount } = render(<Sidebar active={false} />);
  await act(async () => {});
  // Grouping by status decides which workspace has which number, so the entries are read although
  // the sidebar is closed.
  act(() => getSidebarViewStore().getState().setGroupMode("status"));
  changeWorkspace("one", "w1", { status: "failed" });
  // The flow names w2 on host two, which moves from done to running: 501 less one failed and one
  // running leaves 499.
  const flow = { draftId: "d", serverId: "two", workspaceId: "w2", agentId: null, clientMessageId: "m", text: "" };
  act(() => createFlowStore.getState().setPending({ ...flow, timestamp: 5 }));
  expect(getModel().workspaceGroups.map(({ key, rows }) => [key, rows.length])).toEqual([
    ["failed", 1],
    ["running", 1],
    ["done", 499],
  ]);
  // A folded group gets no numbers, so number 1 passes to the first row of the next group.
  act(() => getSidebarSectionsStore().getState().toggleWorkspaceGroupCollapsed("failed"));
  expect(getModel().shortcutModel.shortcutTargets[0]).toEqual({ serverId: "two", workspaceId: "w2" });

  // Being sent does not end the start: the workspace stays at work until its host tells of a newer
  // state.
  act(() => createFlowStore.getState().markLifecycle({ draftId: "d", lifecycle: "sent" }));
  expect(getModel().workspaceGroups.map(({ key }) => key)).toContain("running");
  // It has ended, and nobody has looked at it.
  changeWorkspace("two", "w2", { statusEnteredAt: new Date(9) });
  // The host's state dates from 9, after the flow's 5, so the flow no longer makes it running,
  // though it is still in the store.
  expect(getModel().workspaceGroups.map(({ key }) => key)).not.toContain("running");
  act(() => createFlowStore.getState().clearAll());
  unmount();
});

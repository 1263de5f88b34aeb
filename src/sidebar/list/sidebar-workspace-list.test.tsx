/*
 * Renders the sidebar's list with a fake app around it and a real session store behind it, and
 * checks what is drawn, in which order, and what survives a change. One host is connected once for
 * all tests, and its projects and workspaces are written anew before each. Tests then change
 * single descriptors, the route or the view settings and look at the screen. The stores and the
 * route are shared by the whole run, so a setting made in one test is still there in the next.
 */
import { act, fireEvent, render, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { createHostConnection } from "@/host-runtime/hosts/host-connection";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useWorkspaceLabels } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { FakeApp } from "../../../tests/fakes/app";
import { createHostStoreOptions } from "../../../tests/fakes/host-store-options";
import { createProject, createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { SidebarListArea } from "../frame/sidebar-list-area";
import { LabelManagerHost } from "../labels/label-manager-host";
import { SidebarRenameHost } from "../menus/sidebar-rename-host";
import { SidebarModelProvider } from "../model/sidebar-model-provider";
// Menus and dialogs are sheets here. Their code is large, and would come in the middle of a test: on a very busy machine
// later than any test waits for it.
import "@/ui/menu/menu-sheet-surface";
import "@/ui/sheets/compact-sheet";

vi.mock("expo-constants", () => ({ default: {} }));
/**
 * Hoisted, because the mock factories below are moved above the imports and could not reach an
 * ordinary constant of this module.
 */
const route = vi.hoisted(() => {
  const listeners = new Set<() => void>();
  return {
    pathname: "/",
    listeners,
    // Returns its own undo, as useSyncExternalStore expects of a subscription.
    subscribe: (listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
});
vi.mock("expo-router", async () => {
  const { useSyncExternalStore } = await import("react");
  // The snapshot is a plain string, so a notice without a new path draws nothing.
  const usePathname = () => useSyncExternalStore(route.subscribe, () => route.pathname);
  return { router: { push: vi.fn<() => void>() }, usePathname, useGlobalSearchParams: () => ({}) };
});
// Every row and every project's own row asks for it whenever it is drawn.
const drawn = vi.hoisted(() => vi.fn<() => void>());
vi.mock("@/ui/attention/use-keyboard-within", () => ({
  useKeyboardWithin() {
    // Counts renders, not mounts: a hook runs again each time its component is drawn.
    drawn();
    return false;
  },
}));

const hostStore = getHostRuntimeStore(createHostStoreOptions());
// Whoever asks for the directory gets a release that does nothing, so the descriptors written by
// the tests are what the list shows.
vi.spyOn(hostStore, "acquireDirectoryDemand").mockReturnValue(() => {});
const { setWorkspaces, setProjects } = sessionStore.getState();
const PROJECTS = 20;
const WORKSPACES = 100;
/**
 * Cast to never because that fits any prop type, which spares the test the actions it does not
 * use.
 */
const actions = { onBeforeNavigate: undefined } as never;

function Providers({ children }: { children: ReactNode }) {
  return (
    <FakeApp>
      <SidebarModelProvider>{children}</SidebarModelProvider>
    </FakeApp>
  );
}

/**
 * The dialogs' hosts stand beside the list, not within it. When the list goes, false keeps its
 * place among the children, so React leaves the two hosts mounted with their state.
 */
function SidebarAndDialogs({ hasSidebar = true }) {
  return (
    <>
      {hasSidebar && <SidebarListArea actions={actions} />}
      <SidebarRenameHost />
      <LabelManagerHost />
    </>
  );
}

/**
 * Clears the earlier calls first, so the result belongs to this step alone. The step must finish
 * its drawing before it returns, which is why the helpers below wrap their updates in act.
 */
function count(step: () => void): number {
  drawn.mockClear();
  step();
  return drawn.mock.calls.length;
}

/**
 * Makes a new map and one new descriptor, while all others keep their identity. That is what lets
 * a test see whether untouched rows stay undrawn. The id must exist already, or the entry would
 * hold nothing but the changes.
 */
const change = (id: string, changes: Partial<WorkspaceDescriptor>) =>
  act(() => setWorkspaces("s", (all) => new Map(all).set(id, { ...all.get(id)!, ...changes })));

/**
 * The path has to change before the listeners hear of it, since they compare the snapshot at that
 * moment.
 */
function go(pathname: string): void {
  route.pathname = pathname;
  act(() => route.listeners.forEach((listener) => listener()));
}

// The session must exist before descriptors can be written into it, so this waits until the booted
// host has its directory snapshot.
beforeAll(async () => {
  const connection = createHostConnection({ type: "directTcp", endpoint: "s:1" });
  await hostStore.upsertHostConnection({ serverId: "s", connection, label: "s" });
  await hostStore.boot();
  await vi.waitUntil(() => sessionStore.getState().sessions.get("s")?.hasWorkspaceDirectorySnapshot);
});

// Spreads 100 workspaces over 20 projects, five to each: w7 goes to p7, and so do w27, w47, w67
// and w87. The way of grouping is not reset here, so tests that depend on it after the first set
// it themselves.
beforeEach(() => {
  const projects = Array.from({ length: PROJECTS }, (_, n) =>
    createProject({ projectId: `p${n}`, projectKey: `repo-${n}`, projectDisplayName: `Project ${n}` }),
  );
  const workspaces = Array.from({ length: WORKSPACES }, (_, n) =>
    createWorkspace({ id: `w${n}`, name: `workspace ${n}`, projectId: `p${n % PROJECTS}` }),
  );
  setProjects("s", projects);
  setWorkspaces("s", new Map(workspaces.map((workspace) => [workspace.id, workspace])));
});

test("of many rows only those are drawn in which something changes", async () => {
  render(<SidebarListArea actions={actions} />, { wrapper: Providers });
  // An empty async act lets pending promises and effects settle before anything is counted or
  // looked for.
  await act(async () => {});
  expect(screen.getAllByTestId(/^sidebar-workspace-row-/)).toHaveLength(WORKSPACES);

  // One row of a hundred: not even the row of its project is drawn again.
  expect(count(() => change("w7", { status: "failed" }))).toBe(1);
  expect(screen.getByRole("button", { name: "workspace 7, Failed" })).toBeDefined();
  // Not counted. It only makes w7 the selected row, so that the next step has one to leave.
  go("/h/s/workspace/w7");
  // The row that was left and the one that is selected now, each with its project's.
  expect(count(() => go("/h/s/workspace/w8"))).toBe(4);
  expect(
    screen.getAllByTestId(/^sidebar-workspace-row-/).filter((row) => row.hasAttribute("aria-current")),
  ).toHaveLength(1);
  // At most 29 of the 120 rows that count: nine workspaces that get a number, and the 20 projects.
  expect(count(() => act(() => keyboardShortcutsStore.setState({ showShortcutBadges: true })))).toBeLessThanOrEqual(
    9 + PROJECTS,
  );

  // What can be pressed in a row stands beside its button: screen readers reach nothing within one.
  const request = { number: 5, url: "https://example.org/pull/5", title: "", state: "open", isMerged: false };
  const pullRequest = { ...request, checksStatus: "failure", baseRefName: "main", headRefName: "w9" } as const;
  change("w9", { githubRuntime: { pullRequest } });
  expect(screen.getByRole("link", { name: "Pull request #5" }).closest("button")).toBeNull();
  expect(screen.getByRole("button", { name: "workspace 9, Pull request #5, Checks failed" })).toBeDefined();
  expect(document.querySelector("button button")).toBeNull();
});

test("who needs the person comes first when the list is grouped by status, and nobody hides behind a long group", async () => {
  render(<SidebarListArea actions={actions} />, { wrapper: Providers });
  await act(async () => {});
  // Moves w0 to w11 into one project, where w20, w40, w60 and w80 already are. That makes sixteen
  // there, which must not matter once the list goes by status.
  for (let n = 0; n < 12; n += 1) change(`w${n}`, { projectId: "p0", name: `workspace ${n}` });
  change("w50", { status: "needs_input" });
  act(() => getSidebarViewStore().getState().setGroupMode("status"));
  // The lookahead keeps the headers and drops the containers of rows and the toggles, whose test
  // ids begin the same way.
  const groups = screen
    .getAllByTestId(/^sidebar-status-group-(?!rows|show)/)
    .map((header) => header.getAttribute("aria-label"));
  expect(groups).toEqual(["Needs input group", "Done group"]);
  // One row that needs input and ten of the 99 that are done. The toggle below brings the other
  // 89.
  expect(screen.getAllByTestId(/^sidebar-workspace-row-/)).toHaveLength(11);
  fireEvent.click(screen.getByTestId("sidebar-status-group-show-more-done"));
  expect(screen.getAllByTestId(/^sidebar-workspace-row-/)).toHaveLength(WORKSPACES);
});

test("a workspace that comes into another group takes neither its menu away nor a name that is being typed", async () => {
  getSidebarViewStore().getState().setGroupMode("status");
  change("w50", { status: "running" });
  render(<SidebarAndDialogs />, { wrapper: Providers });
  await act(async () => {});
  fireEvent.contextMenu(screen.getByTestId("sidebar-workspace-row-s:w50"));
  await screen.findByTestId("sidebar-workspace-menu-rename-s:w50");
  // The status changes while the menu is open. Under a new group React would mount a new row and
  // drop the old one with its menu, so the row has to be held where it is.
  change("w50", { status: "failed" });
  fireEvent.click(screen.getByTestId("sidebar-workspace-menu-rename-s:w50"));
  const field = "sidebar-workspace-rename-modal-s:w50-input";
  fireEvent.change(await screen.findByTestId(field), { target: { value: "Vouchers" } });
  // A second move, this time while the dialog is open and has text in it.
  change("w50", { status: "attention" });
  // The field gets the focus a moment after it has appeared.
  await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByTestId(field)));
  expect(screen.getByTestId<HTMLInputElement>(field).value).toBe("Vouchers");
  fireEvent.click(screen.getByRole("button", { name: "Cancel" }));
  // With the dialog closed the list has caught up, and shows the group of the last status, not of
  // the one in between.
  expect(screen.getByTestId("sidebar-status-group-rows-attention").textContent).toContain("workspace 50");
});

test.each([
  {
    dialog: "a workspace's new name",
    field: "sidebar-workspace-rename-modal-s:w50-input",
    open: async () => {
      fireEvent.contextMenu(screen.getByTestId("sidebar-workspace-row-s:w50"));
      fireEvent.click(await screen.findByTestId("sidebar-workspace-menu-rename-s:w50"));
    },
  },
  {
    dialog: "a search among the labels",
    field: "workspace-label-manager-search",
    // Three steps deep: the display menu, its label filter, and from there the manager with the
    // search field.
    open: async () => {
      fireEvent.click(screen.getByTestId("sidebar-display-preferences-menu"));
      fireEvent.click(await screen.findByTestId("sidebar-display-label-filter"));
      fireEvent.click(await screen.findByTestId("sidebar-label-manage"));
    },
  },
])("$dialog stays when a phone is turned and its drawer goes", async ({ field, open }) => {
  // The tests before this one leave the list grouped by status.
  getSidebarViewStore().getState().setGroupMode("project");
  const labels = [{ name: "Bug", color: "red" as const }];
  useWorkspaceLabels.getState().setHost({ serverId: "s", status: "online", error: null, labels });
  const { rerender } = render(<SidebarAndDialogs />, { wrapper: Providers });
  await act(async () => {});
  await open();
  fireEvent.change(await screen.findByTestId(field), { target: { value: "Vouch" } });
  // Same root, without the list. The text must still be in the field, and Escape must still reach
  // the dialog.
  rerender(<SidebarAndDialogs hasSidebar={false} />);
  expect(screen.getByTestId<HTMLInputElement>(field).value).toBe("Vouch");
  fireEvent.keyDown(window, { key: "Escape" });
  expect(screen.queryByTestId(field)).toBeNull();
});

test("nobody says that there are no projects before their host has been reached", async () => {
  getSidebarViewStore().getState().setGroupMode("project");
  setProjects("s", []);
  setWorkspaces("s", new Map());
  render(<SidebarListArea actions={actions} />, { wrapper: Providers });
  await screen.findByTestId("sidebar-away-state");
  // Only the flag changes and the lists stay empty, so it alone decides between a host that is
  // away and one without projects.
  act(() => sessionStore.getState().setHasHydratedWorkspaces("s", true));
  expect(screen.getByText("No projects yet")).toBeDefined();
});

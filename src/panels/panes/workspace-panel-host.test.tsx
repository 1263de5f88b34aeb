/*
 * Renders the panel host with a small file panel and checks which tabs stay mounted, that new
 * callbacks do not redraw a panel, and that faulty registrations throw. The panel reports its
 * unsaved state from an effect, which is how the host learns what it must keep. The tests share
 * the registration, the drawn mock and the notSaved set.
 */
import { act, render, screen } from "@testing-library/react";
import { useEffect } from "react";
import { Text } from "react-native";
import { expect, test, vi } from "vitest";
import "@/ui/register-themes";
import { File } from "@/ui/icons";
import { definePanel, getPanelRegistration, registerPanel } from "../registry/panel-registry";
import { buildWorkspacePaneContentModel } from "./pane-content-model";
import { usePaneContext, usePaneFocus, usePaneTarget } from "./pane-context";
import type { WorkspacePaneTabDescriptor } from "./pane-state";
import { getPanelInstanceAttributes, setPanelInstanceAttributes } from "./panel-instance-attributes";
import { WorkspacePanelHost } from "./workspace-panel-host";

const workspace = { serverId: "s", workspaceId: "w" };
const drawn = vi.fn<(path: string) => void>();
/**
 * Paths that count as unsaved. The panel reads this in an effect that runs on mount, so a path has
 * to be added before its tab is first shown.
 */
const notSaved = new Set<string>();

function FilePanel() {
  const { path } = usePaneTarget("file");
  const { tabId, closeCurrentTab } = usePaneContext();
  const { isInteractive } = usePaneFocus();
  useEffect(() => {
    const instance = { ...workspace, tabId };
    setPanelInstanceAttributes(instance, { modified: notSaved.has(path) });
    // Unmounting withdraws the report, so a closed tab leaves no entry behind in the store.
    return () => setPanelInstanceAttributes(instance, { modified: false });
  }, [tabId, path]);
  // Called while rendering, not in an effect, so that it counts every draw.
  drawn(path);
  return (
    <Text testID="panel" onPress={closeCurrentTab}>
      {path + (isInteractive ? "!" : "")}
    </Text>
  );
}
const same = () => "File";
const presentation = { label: same, subtitle: same, tooltip: same, icon: File };
// Has to happen before a pane is rendered, because building the content model looks the component
// up by kind.
registerPanel(definePanel("file", { component: FilePanel, presentation }));

const fileTab = (path: string): WorkspacePaneTabDescriptor => ({
  key: path,
  tabId: path,
  kind: "file",
  target: { kind: "file", path },
});

const none = () => {};

function pane(activeTabId: string, { paths = ["a", "b", "c", "d", "e"], close = none } = {}) {
  return (
    <WorkspacePanelHost
      {...workspace}
      paneId="main"
      tabs={paths.map(fileTab)}
      activeTabId={activeTabId}
      isWorkspaceFocused
      isPaneFocused
      buildPaneContentModel={({ tab }) =>
        buildWorkspacePaneContentModel({
          ...workspace,
          tab,
          host: "main",
          fileNavigationRevision: 0,
          openTab: none,
          openPreferredTarget: none,
          closeCurrentTab: close,
          retargetCurrentTab: none,
          setCurrentTabState: none,
          openFileInWorkspace: none,
          openImportSheet: none,
        })
      }
    />
  );
}
const getShown = () => screen.getAllByTestId("panel").map((panel) => panel.textContent);

test("a pane keeps the tabs that were used last, and all with unsaved changes", () => {
  const { rerender } = render(pane("a"));
  for (const active of "bcd") rerender(pane(active));
  // Going from a to d leaves the last three, listed in tab order and not by last use. The mark "!"
  // stands on the active one, the only one that is interactive.
  expect(getShown()).toEqual(["b", "c", "d!"]);

  notSaved.add("e");
  // After e come a, b and c, so by last use alone e would have given way to a. Being unsaved it
  // stays, and a is dropped instead.
  for (const active of "eabc") rerender(pane(active));
  expect(getShown()).toEqual(["b", "c!", "e"]);
  expect(getPanelInstanceAttributes({ ...workspace, tabId: "e" }).modified).toBe(true);
  // With e no longer among the tabs, being unsaved does not keep it mounted. Tab a is open but was
  // not mounted before, so only c is shown.
  rerender(pane("c", { paths: ["c", "a"] }));
  expect(getShown()).toEqual(["c!"]);
  expect(getPanelInstanceAttributes({ ...workspace, tabId: "e" }).modified).toBe(false);
  notSaved.clear();
});

test("a panel is drawn once, and does what the workspace last gave it to do", () => {
  const [first, last] = [vi.fn<() => void>(), vi.fn<() => void>()];
  const { rerender } = render(pane("a", { close: first }));
  // Forgets the first draw, so that only what the second render causes is counted.
  drawn.mockClear();
  rerender(pane("a", { close: last }));
  expect(drawn).not.toHaveBeenCalled();
  act(() => screen.getByTestId("panel").click());
  // The panel still holds the function from its first draw, yet the click reaches the callback
  // that was given last.
  expect([first.mock.calls.length, last.mock.calls.length]).toEqual([0, 1]);
});

test("a kind without a panel, and a panel without a title, are faults of the app", () => {
  expect(() => getPanelRegistration("setup")).toThrow("No panel registration for kind: setup");
  expect(() => definePanel("setup", { component: FilePanel })).toThrow("Panel setup requires a presentation");
});

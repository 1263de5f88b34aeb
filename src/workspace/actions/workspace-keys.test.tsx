/*
 * Runs the key for both sidebars against the real panel store, with the dependencies that this key
 * never touches left empty.
 */
import { expect, test } from "vitest";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { createWorkspaceKeys } from "./workspace-keys";

const checkout = { serverId: "h", cwd: "/w", isGit: true };

test("in a compact window the key for both sidebars closes the one that lies there, be it the list or the explorer", () => {
  const keys = createWorkspaceKeys({
    workspaceKey: "h:w",
    tabActions: {},
    opener: {},
    getView: () => ({ isCompact: true, checkout }),
  } as unknown as Parameters<typeof createWorkspaceKeys>[0]);
  const panels = getPanelStore().getState();
  // Either panel is opened in turn, and the state is read anew after each key, as `panels` is an
  // earlier snapshot.
  for (const open of [panels.showMobileAgentList, () => panels.openCompactFileExplorer(checkout)]) {
    open();
    keys.handle({ id: "sidebar.toggle.both", scope: "sidebar" });
    expect(getPanelStore().getState().mobilePanel.target).toBe("agent");
  }
});

import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { sessionStore } from "@/session/session-store";
import { openWorkspacePath } from "./open-workspace-path";

const readState = () => sessionStore.getState().sessions.get("host")!.fileExplorer.get("workspace:w")!;

test("a folder opens in the explorer of a compact window, with all that leads to it", async () => {
  const listDirectory = vi.fn<DaemonClient["listDirectory"]>(async (_, path = ".") => ({ path, entries: [] }));
  sessionStore.getState().initializeSession("host", { listDirectory } as Partial<DaemonClient> as DaemonClient);
  openWorkspacePath({
    target: { path: "/w/src/ui/" },
    disposition: "preferred",
    serverId: "host",
    workspaceId: "w",
    cwd: "/w",
    isGit: true,
    isCompact: true,
    onOpenWorkspaceFile: undefined,
  });
  expect(getPanelStore().getState()).toMatchObject({
    mobilePanel: { target: "file-explorer" },
    explorerTab: "files",
    expandedPathsByWorkspace: { "workspace:w": [".", "src", "src/ui"] },
  });
  await vi.waitFor(() => expect([...readState().directories.keys()]).toEqual([".", "src", "src/ui"]));
  expect(readState()).toMatchObject({ selectedEntryPath: "src/ui", currentPath: ".", history: ["."] });
});

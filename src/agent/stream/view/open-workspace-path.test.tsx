/*
 * Checks where a path named by an agent ends up: a folder in the explorer's state, a file in the
 * `onOpenWorkspaceFile` mock, a folder out of reach in an error toast. The stores are the real
 * ones, while the daemon client and the callbacks are mocks. Each test starts from the session
 * "host" with the workspace "w" at "/w", and `open` then acts on that.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createWorkspace } from "../../../../tests/fakes/workspace-descriptors";
import type { DaemonClient } from "@/client/daemon-client";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { sessionStore } from "@/session/session-store";
import type { ToastApi } from "@/ui/overlays/toast-host";
import { openWorkspacePath, type OpenWorkspaceFile } from "./open-workspace-path";

const listDirectory = vi.fn<DaemonClient["listDirectory"]>(async (_, path = ".") => ({ path, entries: [] }));
const onOpenWorkspaceFile = vi.fn<OpenWorkspaceFile>();
const error = vi.fn<ToastApi["error"]>();

// `vi.clearAllMocks` forgets calls but leaves `listDirectory` its implementation, so listings
// still get an answer in each test.
beforeEach(() => {
  vi.clearAllMocks();
  const { initializeSession, setWorkspaces } = sessionStore.getState();
  initializeSession("host", { listDirectory } as Partial<DaemonClient> as DaemonClient);
  setWorkspaces("host", new Map([["w", createWorkspace({ id: "w", workspaceDirectory: "/w" })]]));
});

function open(path: string, cwd = "/w") {
  openWorkspacePath({
    target: { path },
    disposition: "preferred",
    serverId: "host",
    workspaceId: "w",
    cwd,
    isGit: true,
    isCompact: true,
    onOpenWorkspaceFile,
    toast: { error } as Partial<ToastApi> as ToastApi,
  });
}

const readState = () => sessionStore.getState().sessions.get("host")!.fileExplorer.get("workspace:w")!;

test("a folder opens in the explorer of a compact window, with all that leads to it", async () => {
  // The slash at the end must not count: "/w/src/ui/" becomes "src/ui" under "/w".
  open("/w/src/ui/");
  expect(getPanelStore().getState()).toMatchObject({
    mobilePanel: { target: "file-explorer" },
    explorerTab: "files",
    expandedPathsByWorkspace: { "workspace:w": [".", "src", "src/ui"] },
  });
  // Folders are expanded at once, but their listings come from an async call, hence the wait.
  await vi.waitFor(() => expect([...readState().directories.keys()]).toEqual([".", "src", "src/ui"]));
  expect(readState()).toMatchObject({ selectedEntryPath: "src/ui", currentPath: ".", history: ["."] });
});

test("a folder outside of the workspace, which the explorer can't show, says so", () => {
  open("/tmp/out/");
  expect(error).toHaveBeenCalledExactlyOnceWith("/tmp/out lies outside this workspace");
  expect(listDirectory).not.toHaveBeenCalled();
});

// Relative paths start from the agent's folder, not the workspace's: "./src/a.ts" in
// "/w/packages/web" is "/w/packages/web/src/a.ts", and without "/w" that is
// "packages/web/src/a.ts". What lies in a copy such as "/copies/1" keeps its absolute path.
test.each([
  ["src/a.ts", "/w", "src/a.ts"],
  ["./src/a.ts", "/w/packages/web", "packages/web/src/a.ts"],
  ["/w/packages/web/src/a.ts", "/w/packages/web", "packages/web/src/a.ts"],
  ["src/a.ts", "/copies/1", "/copies/1/src/a.ts"],
  ["~/a.ts", "/copies/1", "~/a.ts"],
])("%s of an agent in %s is the workspace's %s", (path, cwd, opened) => {
  open(path, cwd);
  expect(onOpenWorkspaceFile.mock.calls[0]?.[0].location).toEqual({ path: opened });
});

import { expect, test } from "vitest";
import { sessionStore } from "@/session/session-store";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { createWorkspace } from "../../../tests/fakes/workspace-descriptors";
import { createTabOpener, showCreatedTerminal } from "./open-tabs";

test("a terminal takes the place of the new tab it was asked for in, but not of what was chosen there since", () => {
  const { openTab, replaceTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const tabId = openTab({ workspaceKey: "h:w", target: { kind: "new_tab" }, intent: "new" })!;
  const getTarget = () => getWorkspaceTabs("h:w").find((tab) => tab.tabId === tabId)?.target;

  replaceTab("h:w", tabId, { kind: "draft", draftId: "d" });
  showCreatedTerminal("h:w", "late", { kind: "replace", tabId });
  expect(getTarget()).toEqual({ kind: "draft", draftId: "d" });

  replaceTab("h:w", tabId, { kind: "new_tab" });
  showCreatedTerminal("h:w", "t", { kind: "replace", tabId });
  expect(getTarget()).toEqual({ kind: "terminal", terminalId: "t" });
});

test("a file has one tab, whether its place is told from the root or from the workspace", () => {
  const { initializeSession, setWorkspaces } = sessionStore.getState();
  initializeSession("s", null);
  setWorkspaces("s", new Map([["w", createWorkspace({ id: "w", workspaceDirectory: "/work/shop" })]]));
  const opener = createTabOpener({
    place: { serverId: "s", workspaceId: "w" },
    getForm: () => ({ isCompact: false, preferences: {} as never }),
    createTerminal() {},
    browsers: null,
    onFileOpened() {},
  });
  const pane = opener.forTab("conversation", undefined);
  for (const path of ["/work/shop/src/cart.ts", "src/cart.ts", "/work/shop-2/src/cart.ts"])
    pane.openFileInWorkspace({ location: { path }, disposition: "tab" });
  const tabs = getWorkspaceLayoutStore().getState().getWorkspaceTabs("s:w");
  expect(tabs.flatMap(({ target }) => (target.kind === "file" ? target.path : []))).toEqual([
    "src/cart.ts",
    "/work/shop-2/src/cart.ts",
  ]);
});

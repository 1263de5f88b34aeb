import { expect, test } from "vitest";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { showCreatedTerminal } from "./open-tabs";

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

import { expect, test, vi } from "vitest";
import { confirmDialog } from "@/device/confirm-dialog";
import { i18n } from "@/i18n/i18n";
import { setPanelInstanceAttributes } from "@/panels/panes/panel-instance-attributes";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { createTabCloser } from "./close-tabs";

vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: vi.fn<() => Promise<boolean>>() }));

const doNothing = () => {};

test("while it is asked whether changes may be lost, nothing is saved, be it one tab or several", async () => {
  const place = { serverId: "h", workspaceId: "w" };
  const { openTab, getWorkspaceTabs } = getWorkspaceLayoutStore().getState();
  const open = (path: string) => openTab({ workspaceKey: "h:w", target: { kind: "file", path }, intent: "new" })!;
  const [tabId, other] = [open("a.ts"), open("b.ts")];
  const saves: string[] = [];
  const suspendPendingSave = () => {
    saves.push("held");
    return () => saves.push("goes on");
  };
  setPanelInstanceAttributes({ ...place, tabId }, { modified: true, suspendPendingSave });

  const closer = createTabCloser({
    place,
    t: i18n.t,
    getClient: () => null,
    showError: doNothing,
    killTerminal: doNothing,
    forgetTerminals: doNothing,
    refetchTerminals: doNothing,
    removeBrowser: doNothing,
    onClosingChange: doNothing,
  });
  const closeOthers = () => closer.closeAround(other, getWorkspaceTabs("h:w"), "others");
  vi.mocked(confirmDialog).mockResolvedValue(false);
  await closer.closeTab(tabId);
  await closeOthers();
  expect(saves).toEqual(["held", "goes on", "held", "goes on"]);
  vi.mocked(confirmDialog).mockResolvedValue(true);
  await closeOthers();
  expect(saves.slice(4)).toEqual(["held"]);
  expect(getWorkspaceTabs("h:w").some((tab) => tab.tabId === tabId)).toBe(false);
});

/*
 * Runs `useWorkspaceArchive` inside `FakeApp` with the confirm dialog mocked, so each test gives
 * the answer itself. Tabs, drafts and panel attributes are put into the session's stores
 * beforehand, under the server and workspace ids that the hook is given. The tests then look at
 * how often the question is asked, what it says, and what happens around it.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { confirmDialog } from "@/device/confirm-dialog";
import { setPanelInstanceAttributes } from "@/panels/panes/panel-instance-attributes";
import { getDraftStore } from "@/session/drafts/draft-store";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { FakeApp } from "../../../tests/fakes/app";
import { useWorkspaceArchive } from "./use-workspace-archive";

vi.mock("@/device/confirm-dialog", () => ({ confirmDialog: vi.fn<() => Promise<boolean>>() }));

test("whoever presses twice is asked once, and again after a no", async () => {
  // Stays open until `resolve` is called, so the second press falls into the time when the
  // question is still on screen.
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const ask = vi.mocked(confirmDialog).mockReturnValue(promise);
  const risk = { isDirty: true, aheadOfOrigin: 0, diffStat: null };
  const workspace = { serverId: "h", workspaceId: "w", workspaceKind: "worktree" as const, name: "w", ...risk };
  const onArchiveStarted = vi.fn<() => void>();
  const { result } = renderHook(() => useWorkspaceArchive({ ...workspace, onArchiveStarted }), { wrapper: FakeApp });
  result.current.archive();
  result.current.archive();
  expect(ask).toHaveBeenCalledOnce();
  // Answers no and lets the hook finish with that. The mock hands out this same promise again, so
  // the third press gets its no straight away.
  await act(async () => resolve(false));
  result.current.archive();
  expect(ask).toHaveBeenCalledTimes(2);
  expect(onArchiveStarted).not.toHaveBeenCalled();
});

test("what is typed in its tabs does not go with a workspace unasked", async () => {
  // The mock is shared by the file; the reset drops the two calls of the first test, which would
  // spoil the count below.
  const ask = vi.mocked(confirmDialog).mockReset().mockResolvedValue(false);
  const onArchiveStarted = vi.fn<() => void>();
  // Nothing is at risk in git, so the reason to ask has to come from the tabs.
  const risk = { isDirty: false, aheadOfOrigin: 0, diffStat: null };
  const workspace = { serverId: "h", workspaceId: "w", workspaceKind: "directory" as const, name: "w", ...risk };
  const { result } = renderHook(() => useWorkspaceArchive({ ...workspace, onArchiveStarted }), { wrapper: FakeApp });
  const { openTab } = getWorkspaceLayoutStore().getState();
  // Two draft tabs are opened but just one gets a text, so the message must speak of 1 tab: an
  // untouched draft does not count as unsaved.
  for (const draftId of ["begun", "empty"])
    openTab({ workspaceKey: "h:w", target: { kind: "draft", draftId }, intent: "new" });
  // The key must be the one that `isUnsavedTab` builds for server `h` and draft `begun`, or the
  // text would not be found.
  getDraftStore().getState().editDraftText({ draftKey: "draft:h:begun", text: "Mend the" });
  await act(async () => result.current.archive());
  expect(ask).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message: expect.stringContaining("1 tab") }));
  expect(onArchiveStarted).not.toHaveBeenCalled();
});

test("a file that is to be thrown away is not saved meanwhile, and is once the workspace stays", async () => {
  const risk = { isDirty: false, aheadOfOrigin: 0, diffStat: null };
  const place = { serverId: "away", workspaceId: "w" };
  const workspace = { ...place, workspaceKind: "directory" as const, name: "w", ...risk };
  const { result } = renderHook(() => useWorkspaceArchive({ ...workspace, onArchiveStarted() {} }), {
    wrapper: FakeApp,
  });
  const { openTab } = getWorkspaceLayoutStore().getState();
  const tabId = openTab({ workspaceKey: "away:w", target: { kind: "file", path: "a.ts" }, intent: "new" })!;
  // One list for the dialog and the save, because the order between them is what is tested.
  const events: string[] = [];
  // Returns the function that lets the save go on, so each "held" can be matched with its "goes
  // on".
  const suspendPendingSave = () => {
    events.push("held");
    return () => events.push("goes on");
  };
  // `modified` is what makes a file tab count as unsaved; no draft is involved here.
  setPanelInstanceAttributes({ ...place, tabId }, { modified: true, suspendPendingSave });
  // First a no, then a yes. Both rounds use the same tab, so the second also shows that the save
  // can be held again after it was let go.
  for (const isConfirmed of [false, true]) {
    vi.mocked(confirmDialog).mockImplementation(async () => {
      events.push("asked");
      return isConfirmed;
    });
    await act(async () => result.current.archive());
  }
  // The second time, the host was away.
  expect(events).toEqual(["held", "asked", "goes on", "held", "asked", "goes on"]);
});

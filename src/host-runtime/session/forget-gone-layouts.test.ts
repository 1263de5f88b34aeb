/*
 * Checks which tab layouts survive once a host has told of its workspaces. Five layouts are
 * opened, each with one draft tab, and each but one has its own reason to stay. The cleanup runs
 * twice: before the host has any workspace, and after it has one.
 */
import { expect, test, vi } from "vitest";
import { rememberLastWorkspace } from "@/replica/opening-workspaces/last-workspace";
import { getDraftStore } from "@/session/drafts/draft-store";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { forgetGoneLayouts } from "./forget-gone-layouts";

vi.mock("@/device/app-visibility", () => ({ subscribeAppVisible: () => () => {} }));
vi.mock("@/device/other-tabs", () => ({ subscribeStoredByOtherTabs: () => () => {} }));
// `vi.mock` is hoisted above the imports, so the factory has to import the memory store by itself.
vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store");
  return { keyValueStore: createMemoryStore() };
});

test("of workspaces that a host no longer has, only what leads to a half written message stays", async () => {
  const { initializeSession, setWorkspaces } = sessionStore.getState();
  // One id is the beginning of the other: "host:2:open" could also be read as workspace "2:open"
  // of "host".
  for (const serverId of ["host", "host:2"]) initializeSession(serverId, null);
  const layouts = getWorkspaceLayoutStore();
  // Tabs are opened only after the stored layouts have been read.
  await layouts.kept?.ready;
  const keys = ["host:open", "host:gone", "host:written", "host:shown", "host:2:open"];
  for (const workspaceKey of keys) {
    const target = { kind: "draft", draftId: workspaceKey } as const;
    layouts.getState().openTab({ workspaceKey, target, intent: "new" });
  }
  const draftKey = buildDraftStoreKey({ serverId: "host", agentId: "", draftId: "host:written" });
  // Only this draft gets text. The tabs of the other workspaces hold drafts with nothing written.
  getDraftStore().getState().editDraftText({ draftKey, text: "Please" });
  rememberLastWorkspace({ serverId: "host", workspaceId: "shown" });

  // The session has no workspaces yet, so the function returns before it purges.
  await forgetGoneLayouts("host");
  expect(Object.keys(layouts.getState().layoutByWorkspace)).toEqual(keys);
  setWorkspaces("host", new Map([["open", { id: "open" } as WorkspaceDescriptor]]));
  await forgetGoneLayouts("host");
  // "open" is on the host's list, "shown" was looked at last, "written" holds text and
  // "host:2:open" belongs to the other host. Nothing speaks for "gone".
  expect(Object.keys(layouts.getState().layoutByWorkspace)).toEqual(keys.filter((key) => key !== "host:gone"));
});

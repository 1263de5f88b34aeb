/*
 * Checks that a mode chosen by the person reaches the creation request while the host's modes are
 * still unknown. The fake client records the request and then throws, which ends the launch before
 * any workspace has to be opened.
 */
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import type { HostProjectCandidate } from "@/host-runtime/across-hosts/host-projects";
import type { DraftComposerState } from "@/providers/form/use-agent-input-draft";
import { runCreateChatAgent } from "./create-chat-agent";
import { createSlot } from "./launches";

const createWorkspace = vi.fn<DaemonClient["createWorkspace"]>(async () => {
  throw new Error("Enough");
});
// Vitest hoists this above the imports. That works because `createWorkspace` is read only when
// `getClient` is called, and by then it is initialized.
vi.mock("@/host-runtime/store/get-host-runtime-store", () => ({
  getHostRuntimeStore: () => ({
    getClient: () => ({
      isConnected: true,
      getLastServerInfoMessage: () => ({ features: { workspaceMultiplicity: true } }),
      createWorkspace,
    }),
  }),
}));

const place = { serverId: "s", projectId: "p", iconWorkingDir: "/other" };
const project = { hosts: [place] } as unknown as HostProjectCandidate;

test("an agent gets the chosen mode though the host has not told yet what there is in a folder chosen just now", async () => {
  // No modes are known and models are loading, but a provider is selected, so the launch is not
  // refused for loading defaults.
  const form = {
    selectedProvider: "a",
    selectedMode: "plan",
    modeOptions: [],
    providerDefinitions: [],
    isModelLoading: true,
  };
  const launching = runCreateChatAgent({
    choice: { serverId: "s", project, isolation: "local", startingRef: null },
    slot: createSlot("d"),
    attempt: { signal: new AbortController().signal, isStillOnScreen: () => true, onNavigated() {} },
    draftKey: "new-workspace",
    message: { text: "Look around", attachments: [], cwd: "/other" },
    form: form as unknown as DraftComposerState,
    forkSetup: null,
    supportsForgeSearch: true,
    clearDraft() {},
  });
  // Awaited first, so the request has been made before it is read. The text "Enough" proves that
  // the launch got as far as the fake and did not fail earlier.
  await expect(launching).rejects.toThrow("Enough");
  expect(createWorkspace.mock.lastCall?.[0].agent?.config).toEqual({ provider: "a", cwd: "/other", modeId: "plan" });
});

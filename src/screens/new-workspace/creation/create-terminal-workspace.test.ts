/*
 * Runs the terminal launch against a stubbed host client whose creation request loses its answer,
 * once with an aborted signal and once with a live one. Both launches share the stub and its call
 * records, so the order matters: the first must leave no input behind for the last check to hold.
 */
import { expect, test, vi } from "vitest";
import { DaemonConnectionError } from "@/client/errors";
import { sessionStore } from "@/session/session-store";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { runCreateTerminalWorkspace } from "./create-terminal-workspace";

const client = {
  isConnected: true,
  createTerminal: vi.fn<() => Promise<never>>(),
  listTerminals: async () => ({ terminals: [{ id: "t", name: "Terminal" }] }),
  sendTerminalInput: vi.fn<(terminalId: string, input: unknown) => void>(),
};
vi.mock("@/host-runtime/store/get-host-runtime-store", () => ({
  // Vitest hoists the mock above `client`, so the stub may be read only when `getClient` is
  // called.
  getHostRuntimeStore: () => ({ getClient: () => client }),
}));

test("a command whose terminal's answer was lost is typed once the host is back, unless nobody waits any more", async () => {
  const { initializeSession, updateSessionClient } = sessionStore.getState();
  initializeSession("s", null);
  updateSessionClient("s", client as never);
  client.createTerminal.mockRejectedValue(new DaemonConnectionError("Lost"));
  const workspace = { id: "w", workspaceDirectory: "/w" } as WorkspaceDescriptor;
  // Each launch gets a fresh slot that is already "made", so `ensureWorkspace` returns at once and
  // no `terminalIds` carry over.
  const launch = (signal: AbortSignal) =>
    runCreateTerminalWorkspace({
      choice: { serverId: "s", project: null, isolation: "local", startingRef: null },
      slot: { draftId: "d", worktreeSlug: "", state: { name: "made", workspace } },
      attempt: { signal, isStillOnScreen: () => false, onNavigated() {} },
      profile: null,
      prompt: "make ",
    });
  await expect(launch(AbortSignal.abort())).rejects.toThrow("Lost");
  expect(client.sendTerminalInput).not.toHaveBeenCalled();
  await launch(new AbortController().signal);
  // The id "t" can only have come from the list; "make " is trimmed before the return is added.
  expect(client.sendTerminalInput.mock.calls).toEqual([["t", { type: "input", data: "make\r" }]]);
});

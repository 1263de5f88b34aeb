import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { getDraftStore } from "@/session/drafts/draft-store";
import { sessionStore } from "@/session/session-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { FakeApp } from "../../../tests/fakes/app";
import { noteInDoubt } from "./answers-in-doubt";
import { EMPTY_FORM } from "./filled-form";
import { getFilledFormsStore } from "./filled-forms-store";
import { useUnaskedAnswers } from "./use-unasked-answers";

vi.mock("@/device/key-value-store", async () => {
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store.ts");
  return { keyValueStore: createMemoryStore() };
});

const none = new Map();
function Panel({ agentId }: { agentId: string }) {
  useUnaskedAnswers({ serverId: "s", agentId, permissions: none });
  return null;
}

/** Gives what lets the host say how the agent's question "r" was answered. */
function showPanel(agentId: string) {
  type Listener = (message: { payload: object }) => void;
  const listeners: Listener[] = [];
  const on = (_: string, listener: Listener) => (listeners.push(listener), () => {});
  const { clearSession, initializeSession, setAgents, setHasHydratedAgents } = sessionStore.getState();
  clearSession("s");
  initializeSession("s", { on } as unknown as DaemonClient);
  setAgents("s", new Map([[agentId, normalizeAgentSnapshot({ ...createAgentSnapshot(), id: agentId }, "s")]]));
  setHasHydratedAgents("s", true);
  const toast = { show: vi.fn<() => void>(), copied: vi.fn<() => void>(), error: vi.fn<() => void>() };
  render(
    <FakeApp toast={toast}>
      <Panel agentId={agentId} />
    </FakeApp>,
  );
  const resolve = (resolution: AgentPermissionResponse) => {
    for (const tell of listeners) tell({ payload: { agentId, requestId: "r", resolution } });
  };
  return { toast, resolve };
}

const answer = (Soup: string) => ({ behavior: "allow" as const, updatedInput: { answers: { Soup } } });
test.each<[string, AgentPermissionResponse | undefined, string | undefined, number]>([
  ["answered on another device", answer("Ben"), "Mara", 1],
  ["answered with the same words in another tab", answer("Mara"), undefined, 0],
  ["withdrawn with its turn", undefined, "Mara", 0],
])("what is typed for a question that is %s is not lost", async (id, resolution, left, notices) => {
  getFilledFormsStore()
    .getState()
    .fill(`${id}:r`, { ...EMPTY_FORM, texts: { 0: "Mara" } });
  const { toast, resolve } = showPanel(id);
  if (resolution) resolve(resolution);
  await vi.waitFor(() => expect(getFilledFormsStore().getState().forms).toEqual({}));
  const draftKey = buildDraftStoreKey({ serverId: "s", agentId: id });
  expect(getDraftStore().getState().getDraftInput(draftKey)?.text).toBe(left);
  await vi.waitFor(() => expect(toast.show).toHaveBeenCalledTimes(notices));
});

test("who has changed an answer that the host had left without a word hears when it counts all the same", () => {
  const lost = new DaemonConnectionError("Gone");
  noteInDoubt("a:r", { response: { behavior: "allow" }, words: "Accept" }, lost);
  noteInDoubt("a:r", { response: { behavior: "deny" }, words: "Deny" }, lost);
  const { toast, resolve } = showPanel("a");
  resolve({ behavior: "deny" });
  expect(toast.error).not.toHaveBeenCalled();
  resolve({ behavior: "allow" });
  expect(toast.error).toHaveBeenCalledWith("The agent already had your earlier answer: Accept");
});

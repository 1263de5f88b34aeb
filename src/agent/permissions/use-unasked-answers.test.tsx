import { render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import type { AgentPermissionResponse } from "@/protocol/agent-permissions";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { getDraftStore } from "@/session/drafts/draft-store";
import { sessionStore } from "@/session/session-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { FakeApp } from "../../../tests/fakes/app";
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

const answer = (Soup: string) => ({ behavior: "allow" as const, updatedInput: { answers: { Soup } } });
test.each<[string, AgentPermissionResponse | undefined, string | undefined, number]>([
  ["answered on another device", answer("Ben"), "Mara", 1],
  ["answered with the same words in another tab", answer("Mara"), undefined, 0],
  ["withdrawn with its turn", undefined, "Mara", 0],
])("what is typed for a question that is %s is not lost", async (id, resolution, left, notices) => {
  type Listener = (message: { payload: object }) => void;
  const listeners: Listener[] = [];
  const on = (_: string, listener: Listener) => (listeners.push(listener), () => {});
  const { clearSession, initializeSession, setAgents, setHasHydratedAgents } = sessionStore.getState();
  clearSession("s");
  initializeSession("s", { on } as unknown as DaemonClient);
  setAgents("s", new Map([[id, normalizeAgentSnapshot({ ...createAgentSnapshot(), id }, "s")]]));
  setHasHydratedAgents("s", true);
  getFilledFormsStore()
    .getState()
    .fill(`${id}:r`, { ...EMPTY_FORM, texts: { 0: "Mara" } });
  const toast = { show: vi.fn<() => void>(), copied: vi.fn<() => void>(), error: vi.fn<() => void>() };
  render(
    <FakeApp toast={toast}>
      <Panel agentId={id} />
    </FakeApp>,
  );
  if (resolution) for (const tell of listeners) tell({ payload: { agentId: id, requestId: "r", resolution } });
  await vi.waitFor(() => expect(getFilledFormsStore().getState().forms).toEqual({}));
  const draftKey = buildDraftStoreKey({ serverId: "s", agentId: id });
  expect(getDraftStore().getState().getDraftInput(draftKey)?.text).toBe(left);
  await vi.waitFor(() => expect(toast.show).toHaveBeenCalledTimes(notices));
});

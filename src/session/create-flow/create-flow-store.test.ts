/*
 * Follows one draft's flow through the store, from the first attempt to its removal. The steps
 * build on each other: each expectation depends on the lifecycle and the agent id left by the
 * calls before it.
 */
import { expect, test } from "vitest";
import { createCreateFlowStore, isActiveCreateFlowForDraft, type NewCreateFlow } from "./create-flow-store.ts";

const flow: NewCreateFlow = {
  draftId: "d",
  serverId: "s",
  agentId: null,
  clientMessageId: "d:initial-message",
  text: "Hi",
  timestamp: 0,
};

test("a draft makes one agent at a time, and may try again after a failure", () => {
  const { getState } = createCreateFlowStore();
  const { trySetPending, markLifecycle, updateAgentId, clearByAgent, rekeyDraft } = getState();
  const pending = () => getState().pendingByDraftId.get("d");
  expect([trySetPending(flow), trySetPending(flow)]).toEqual([true, false]);
  expect(isActiveCreateFlowForDraft({ draftId: " d ", serverId: "s", pending: pending() })).toBe(true);
  markLifecycle({ draftId: "d", lifecycle: "abandoned", errorMessage: "No" });
  // Marking again without a message must keep the first one.
  markLifecycle({ draftId: "d", lifecycle: "abandoned" });
  expect(pending()?.errorMessage).toBe("No");
  expect(trySetPending(flow)).toBe(true);
  expect(pending()).toEqual({ ...flow, lifecycle: "active" });

  updateAgentId({ draftId: "d", agentId: "a" });
  // The flow is still active here, so this must leave it in place; the same call removes it at the
  // end, once it is sent.
  clearByAgent({ serverId: "s", agentId: "a" });
  markLifecycle({ draftId: "d", lifecycle: "sent" });
  expect([trySetPending(flow), pending()?.agentId]).toEqual([false, "a"]);
  const before = getState();
  for (const draftId of ["d", "x"]) rekeyDraft({ fromDraftId: draftId, toDraftId: draftId });
  // The very same state object: a rekey that moves nothing must not wake subscribers.
  expect(getState()).toBe(before);
  rekeyDraft({ fromDraftId: "d", toDraftId: "e" });
  expect([...getState().pendingByDraftId.values()]).toMatchObject([{ draftId: "e" }]);
  clearByAgent({ serverId: "s", agentId: "a" });
  expect(getState().pendingByDraftId.size).toBe(0);
});

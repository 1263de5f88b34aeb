import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { sessionStore } from "@/session/session-store";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import { useSendFailure } from "./use-send-failure";

test("why a message was not sent is still said when the one behind it has arrived", () => {
  const { initializeSession, changeAgentTimeline } = sessionStore.getState();
  initializeSession("s", null);
  const { result } = renderHook(() => useSendFailure({ serverId: "s", agentId: "a" }));
  const failFirst = result.current.beginSending("First");
  result.current.beginSending("Second");
  act(() => {
    failFirst();
    result.current.setSendError("Too large");
  });
  const record = createTimelineRecord([{ type: "user_message", messageId: "m", text: "Second" }]);
  act(() => changeAgentTimeline("s", "a", { record, submissions: [], synchronized: true }));
  expect(result.current.sendError).toBe("Too large");
});

test("another model than the one that was refused is a new try", () => {
  const { result, rerender } = renderHook(useSendFailure, {
    initialProps: { serverId: "s", agentId: "draft", model: "null/" },
  });
  act(() => result.current.setSendError("Select model"));
  expect(result.current.sendError).toBe("Select model");
  rerender({ serverId: "s", agentId: "draft", model: "claude/opus" });
  expect(result.current.sendError).toBeNull();
});

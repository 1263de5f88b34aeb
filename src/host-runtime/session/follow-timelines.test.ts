import { expect, test, vi } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import { sessionStore } from "@/session/session-store";
import { followTimelines } from "./follow-timelines";

test("a thousand words that stream in within half a second are written every 48 ms", async () => {
  vi.useFakeTimers();
  const { client, line } = createConnectedClient();
  const { initializeSession, changeAgentTimeline } = sessionStore.getState();
  initializeSession("host", client);
  changeAgentTimeline("host", "a", { record: createTimelineRecord([]), submissions: [] });
  const owner = followTimelines({
    serverId: "host",
    client,
    directory: { setAgentRouteDemand() {}, fetchTimeline: () => new Promise(() => {}), applyAgentTurnLiveness() {} },
    replica: { prepare: async () => {}, timelineUpdated() {} },
  });
  owner.setActive(true);
  owner.setConnected(true);
  line.answer("agent.timeline.set_subscription.response", { subscriptionId: "s", agentIds: ["a"] });
  owner.replaceVisibleAgentIds("screen", ["a"]);
  await vi.advanceTimersByTimeAsync(100);

  const written = vi.fn<() => void>();
  sessionStore.subscribe(written);
  const enqueue = vi.spyOn(owner, "enqueueStreamEvent");
  for (let seq = 1; seq <= 1000; seq += 1) {
    const item = { type: "assistant_message", text: `${seq} `, messageId: "m" };
    const event = { type: "timeline", provider: "claude", item };
    const timestamp = "2026-01-01T00:00:00Z";
    line.say({
      type: "agent_stream",
      payload: { subscriptionId: "s", agentId: "a", event, seq, epoch: "e", timestamp },
    });
    if (seq % 2 === 0) vi.advanceTimersByTime(1);
  }
  vi.advanceTimersByTime(48);
  expect(enqueue).toHaveBeenCalledTimes(1000);
  const [head] = sessionStore.getState().sessions.get("host")!.agentStreamHead.get("a")!;
  expect(head).toMatchObject({ text: expect.stringMatching(/^1 2 .* 1000 $/) });
  expect(written).toHaveBeenCalledTimes(11);
  owner.dispose();
  vi.useRealTimers();
});

/*
 * Plays a host over a fake line and checks what the follower makes of it in the session store.
 * Both tests go through `follow`, which puts agent "a" on screen over a connected client and hands
 * back the owner and the line; after that, messages are pushed in by `line.say`. The first test
 * has the timeline replaced while a request fails, the second counts store writes during a fast
 * stream. Time is faked, so nothing moves on until a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TimelinePageOptions } from "@/client/operations/timelines";
import type { TimelineFetchPlan } from "@/session/timeline/timeline-fetch-plans";
import { createConnectedClient } from "../../../tests/fakes/daemon-line";
import { PlayedTimeline } from "../../../tests/fakes/played-timeline";
import { createTimelineRecord } from "../../../tests/fakes/timeline-record";
import { sessionStore } from "@/session/session-store";
import { followTimelines, type FollowedHost } from "./follow-timelines";

/**
 * Reads the store anew at each call. The assertion holds only after `follow` has initialized the
 * session "host".
 */
const session = () => sessionStore.getState().sessions.get("host")!;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Shows the agent "a" of a host that is connected. */
async function follow(fetchTimeline: FollowedHost["directory"]["fetchTimeline"]) {
  const { client, line } = createConnectedClient();
  sessionStore.getState().initializeSession("host", client);
  sessionStore.getState().changeAgentTimeline("host", "a", { record: createTimelineRecord([]), submissions: [] });
  const owner = followTimelines({
    serverId: "host",
    client,
    directory: { setAgentRouteDemand() {}, fetchTimeline, applyAgentTurnLiveness() {} },
    replica: { prepare: async () => {}, timelineUpdated() {} },
  });
  owner.setActive(true);
  owner.setConnected(true);
  // Given before the agent is shown, so that the subscription is known as "s", the id which the
  // messages of both tests carry.
  line.answer("agent.timeline.set_subscription.response", { subscriptionId: "s", agentIds: ["a"] });
  owner.replaceVisibleAgentIds("screen", ["a"]);
  // The async variant also lets promises settle between timers, so the subscription and the first
  // page request can get through before a test goes on.
  await vi.advanceTimersByTimeAsync(100);
  return { owner, line };
}

test("a timeline that begins anew is asked for until the host has answered", async () => {
  // Swallows the one warning that the failing refresh below is expected to log.
  vi.spyOn(console, "warn").mockReturnValueOnce();
  const host = new PlayedTimeline();
  host.append({ type: "user_message", text: "Go" });
  const fetchTimeline = vi.fn<typeof answer>(answer);
  async function answer(agentId: string, request: TimelinePageOptions) {
    return host.answer(agentId, request as TimelineFetchPlan);
  }
  const { owner, line } = await follow(fetchTimeline);
  host.rewind(1);
  // Set only after `follow` has made its first request, so that the failure strikes the request
  // which the replacement causes. Later calls fall back to `answer`.
  fetchTimeline.mockRejectedValueOnce(new Error("Busy"));
  const payload = { subscriptionId: "s", agentId: "a", epoch: host.epoch };
  line.say({ type: "agent.timeline.replacement", payload });
  await vi.advanceTimersByTimeAsync(100);
  // The new epoch can only come from a page that was fetched after the failure, so this shows that
  // the request was repeated.
  expect(session().agentTimelineCursor.get("a")?.epoch).toBe(host.epoch);
  owner.dispose();
});

test("a thousand words that stream in within half a second are written every 48 ms", async () => {
  // The page never arrives, so no write for it can be mixed up with those counted below.
  const { owner, line } = await follow(() => new Promise(() => {}));

  const written = vi.fn<() => void>();
  // Subscribed after the setup, whose own writes would otherwise count.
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
    // Two events share a millisecond, so 1000 of them take 500 ms.
    if (seq % 2 === 0) vi.advanceTimersByTime(1);
  }
  vi.advanceTimersByTime(48);
  expect(enqueue).toHaveBeenCalledTimes(1000);
  const [head] = session().agentStreamHead.get("a")!;
  expect(head).toMatchObject({ text: expect.stringMatching(/^1 2 .* 1000 $/) });
  // The 500 ms hold ten whole spans of 48 ms, the last ending at 480. What came after that is
  // written at 528, within the 48 ms added at the end: 10 + 1 = 11.
  expect(written).toHaveBeenCalledTimes(11);
  owner.dispose();
});

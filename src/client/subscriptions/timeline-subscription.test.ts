/*
 * Runs timeline subscriptions through a connected client on fake lines, once across a reconnection
 * and once into a refusal. Fake timers let the tests step over the wait before the client opens
 * its next line.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createConnectedClient } from "../../../tests/fakes/daemon-line.ts";
import type { TimelineEvent } from "./timeline-subscription.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const responseType = "agent.timeline.set_subscription.response";
const stream = (subscriptionId: string) => ({
  type: "agent_stream",
  payload: {
    subscriptionId,
    agentId: "a",
    timestamp: "now",
    event: { type: "turn_started", provider: "claude" },
  },
});

test("an agent's events, and word of every interruption, until it is released", async () => {
  const { client, lines, line, logger } = createConnectedClient();
  line.answer(responseType, { subscriptionId: "1", agentIds: ["a"] });
  const heard: string[] = [];
  const timeline = client.subscribeAgentTimeline("a", (event) => {
    heard.push(event.type);
    // Only the first event makes the listener throw. The later ones must still arrive, and the
    // error must reach the log once.
    if (heard.length === 1) throw new Error("mine");
  });
  await timeline.ready;
  line.say(stream("1"));
  line.say(stream("1"));

  line.drop();
  vi.advanceTimersByTime(1500);
  const next = lines[1]!;
  // Set up before `introduce`, because the subscription is started again as soon as the new line
  // is ready.
  next.answer(responseType, { subscriptionId: "2", agentIds: ["a"] });
  next.introduce();
  next.say(stream("2"));
  expect(timeline.subscriptionId).toBe("2");
  timeline();
  next.say(stream("2"));
  // The first snapshot adds no event, the second one adds the restored event, and the message
  // after the release is missing.
  expect(heard).toEqual(["agent_stream", "agent_stream", "agent.timeline.subscription_restored", "agent_stream"]);
  expect(logger.error.mock.calls).toMatchObject([[{}, "Timeline observation failed"]]);
});

test("a refusal is told once, and not tried again", async () => {
  const { client, lines, line } = createConnectedClient();
  line.answer("rpc_error", { error: "No" });
  const listener = vi.fn<(event: TimelineEvent) => void>();
  await expect(client.subscribeAgentTimeline("a", listener).ready).rejects.toThrow("No");
  line.drop();
  vi.advanceTimersByTime(1500);
  lines[1]!.introduce();
  // The failure arrives twice, through the `error` listener and through `ready`, but the first one
  // releases the subscription and the second is then ignored.
  expect(listener.mock.calls).toEqual([[{ type: "agent.timeline.error", payload: { agentId: "a", error: "No" } }]]);
  expect(lines[1]!.sent()).toEqual([]);
});

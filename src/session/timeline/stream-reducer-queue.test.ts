/*
 * Drives the session's queue of live events against a real store, with fake timers and a mocked
 * request for missing events. Each test first gives an agent a held timeline ending at 10, then
 * enqueues numbered events and folds them in by the timer, by `flushAgent` or by `dispose`. What
 * it checks is the text in the two lanes, the range held afterwards and how often the store was
 * written.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { AgentTimelineItem } from "../../protocol/timeline-items.ts";
import { createSessionStore, type SessionStore } from "../session-store.ts";
import type { LiveTimelineEvent } from "./sequencing-gate.ts";
import { createSessionAgentStreamReducerQueue } from "./session-stream-queue.ts";
import type { StreamItem } from "./stream-item.ts";
import { createUserMessage } from "./user-message.ts";

let store: SessionStore;
const recoverTimelineGap = vi.fn<(agentId: string, cursor: { endSeq: number }) => void>();
const session = () => store.getState().sessions["s"]!;
/**
 * Items are joined with "|", so "11 14 " without a bar shows that the second event extended the
 * same item.
 */
const textOf = (lane: "agentStreamTail" | "agentStreamHead") =>
  (session()[lane].get("a") ?? []).map((item) => ("text" in item ? item.text : item.kind)).join("|");

// The mock is shared by the tests, so its calls must be cleared for the exact call counts to hold.
beforeEach(() => {
  vi.useFakeTimers();
  recoverTimelineGap.mockClear();
  store = createSessionStore();
  store.getState().initializeSession("s", null);
});
afterEach(() => vi.useRealTimers());

/**
 * With the range ending at 10 in epoch "e", event 11 is the next in turn, 10 is already held and
 * 12 would leave a gap.
 */
function hold(agentId: string, items: StreamItem[], head: StreamItem[] = [], newer = false): void {
  const range = { epoch: "e", startSeq: 1, endSeq: 10 };
  const page = { items, head, range, older: "none", newer, synchronized: true } as const;
  store.getState().applyAgentTimelineResponseState("s", agentId, { ...page, acknowledgedClientMessageIds: [] });
}
function event(item: AgentTimelineItem, seq: number, epoch = "e"): LiveTimelineEvent {
  return { event: { type: "timeline", provider: "codex", item }, seq, epoch, timestamp: new Date(seq) };
}
const say = (seq: number, epoch?: string) => event({ type: "assistant_message", text: `${seq} ` }, seq, epoch);
const createQueue = () => createSessionAgentStreamReducerQueue({ serverId: "s", store, recoverTimelineGap });

test("whatever comes between two frames is one write of the items and one of the range, for each agent", () => {
  for (const agentId of ["a", "b"]) hold(agentId, []);
  const queue = createQueue();
  const written = vi.fn<() => void>();
  // Subscribing after `hold` keeps the setup's own writes out of the count.
  store.subscribe(written);
  for (let seq = 11; seq <= 110; seq += 1) for (const agentId of ["a", "b"]) queue.enqueue(agentId, say(seq));
  expect([vi.getTimerCount(), written.mock.calls.length]).toEqual([1, 0]);
  vi.advanceTimersByTime(48);
  // Two agents with two writes each make 4, although 200 events were queued.
  expect(written).toHaveBeenCalledTimes(4);
  expect(session().agentTimelineCursor.get("b")).toEqual({ epoch: "e", startSeq: 1, endSeq: 110 });
  expect(vi.getTimerCount()).toBe(0);
});

test("what came before is dropped; what came too early waits for the page that it asks for", () => {
  hold("a", []);
  const queue = createQueue();
  // 10 is already held, 11 follows on, 14 lacks 12 and 13, and the second 11 is a repeat by the
  // time its turn comes.
  for (const seq of [10, 11, 14, 11]) queue.enqueue("a", say(seq));
  queue.flushAgent("a");
  expect(textOf("agentStreamHead")).toBe("11 ");
  expect(recoverTimelineGap.mock.calls).toEqual([["a", { epoch: "e", endSeq: 11 }]]);
  // Moving the end to 13 stands for the fetched page; the waiting 14 is then next, without being
  // enqueued again.
  store.getState().setAgentTimelineCursor("s", new Map([["a", { epoch: "e", startSeq: 1, endSeq: 13 }]]));
  queue.flushAgent("a");
  expect(textOf("agentStreamHead")).toBe("11 14 ");
  expect(recoverTimelineGap).toHaveBeenCalledOnce();
});

test("a new timeline takes the place of the old one, and keeps the prompts that are being sent", () => {
  const prompt = createUserMessage({ clientMessageId: "p", text: "Go", timestamp: new Date(0) });
  const old: StreamItem = { kind: "thought", id: "t", text: "old", status: "ready", timestamp: new Date(0) };
  hold("a", [old], [old, prompt]);
  const queue = createQueue();
  // Event 2 of epoch "f" cannot start that timeline, so the old one stays until event 1 comes.
  queue.enqueue("a", say(2, "f"));
  queue.flushAgent("a");
  expect(textOf("agentStreamTail")).toBe("old");
  queue.enqueue("a", say(1, "f"));
  queue.flushAgent("a");
  expect([textOf("agentStreamTail"), textOf("agentStreamHead")]).toEqual(["Go", "1 "]);
  expect(session().agentTimelineCursor.get("a")).toEqual({ epoch: "f", startSeq: 1, endSeq: 1 });
});

test("live events cannot follow on from a timeline of which newer entries are missing", () => {
  hold("a", [], [], true);
  const before = session();
  const queue = createQueue();
  queue.enqueue("a", say(11));
  queue.dispose({ flush: true });
  // `toBe` compares identity: even a write that left equal contents would fail here, though 11
  // directly follows the held 10.
  expect(session()).toBe(before);
});

/*
 * Runs an owner and the session store against a played host, on a clock that the tests move by
 * hand. `follow` sets up host and owner for agent "a" in session "s"; a test then lets the host
 * say more, connects, fetches or streams, and reads the outcome from the store. The store is
 * shared, so the session is made anew before each test and cleared after it. Where text may be in
 * either lane, tail and head are joined.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PlayedTimeline } from "../../../tests/fakes/played-timeline.ts";
import { sessionStore } from "../session-store.ts";
import { createViewedTimelineOwner } from "./create-viewed-timeline-owner.ts";
import { planTimelineCatchUpAfter, planTimelineTailFetch } from "./timeline-fetch-plans.ts";
import type { TimelinePage } from "./timeline-page.ts";

const { initializeSession, clearSession, changeAgentTimeline } = sessionStore.getState();
const session = () => sessionStore.getState().sessions.get("s")!;
const textOf = (lane: "agentStreamTail" | "agentStreamHead") =>
  (session()[lane].get("a") ?? []).map((item) => ("text" in item ? item.text : "")).join("");
const timestamp = new Date(0);
/**
 * A number gets an id of its own by default, so each is a separate message; a shared id makes the
 * words pieces of one.
 */
const say = (text: string, messageId = text) => ({ type: "assistant_message" as const, text, messageId });

beforeEach(() => {
  vi.useFakeTimers();
  initializeSession("s", null);
});
afterEach(() => {
  clearSession("s");
  vi.useRealTimers();
});

/** A host whose agent has said so many numbers, and the app that follows it. */
function follow(count: number, changePage = (page: TimelinePage) => page) {
  const host = new PlayedTimeline();
  // Takes the total to reach, not how many to add: after `follow(2)`, `talk(100)` appends 98 rows.
  const talk = (to: number) => {
    while (host.rows.length < to) host.append(say(`${host.rows.length + 1} `));
  };
  talk(count);
  const replica = { prepare: async () => {}, timelineUpdated: vi.fn<(agentId: string) => void>() };
  // Counts the requests and lets a test step in while one is being made. What it returns is
  // dropped, since the page itself comes from `host.answer`.
  const requestPage = vi.fn<(agentId: string) => Promise<TimelinePage>>();
  const owner = createViewedTimelineOwner({
    serverId: "s",
    replica,
    replaceDemandedAgentIds() {},
    requestPage: async (agentId, plan) => {
      void requestPage(agentId);
      return changePage(host.answer(agentId, plan));
    },
    observe: () => ({ ready: Promise.resolve(), release: async () => {} }),
    reportError() {},
    onCatchUpEnded() {},
  });
  owner.replaceVisibleAgentIds("screen", ["a"]);
  // Reaches the owner alone and adds no row to the host. Where a page has to bring the same words,
  // `talk` must come first.
  const stream = (seq: number, messageId = `${seq} `) => {
    const event = { type: "timeline" as const, provider: "codex", item: say(`${seq} `, messageId) };
    owner.enqueueStreamEvent("a", { event, seq, epoch: host.epoch, timestamp });
  };
  return { host, talk, owner, replica, requestPage, stream };
}

test("after a long absence the newest page takes the place of all that was held", async () => {
  const { owner, talk } = follow(2);
  owner.setConnected(true);
  await vi.waitFor(() => expect(textOf("agentStreamTail")).toBe("1 2 "));
  owner.setConnected(false);
  talk(100);
  owner.setConnected(true);
  // The page begins at 61, far from the 2 held before, so keeping "1 2 " would hide a gap.
  await vi.waitFor(() => expect(textOf("agentStreamTail")).toMatch(/^61 62 .* 100 $/));
  owner.dispose();
});

test("messages that were missing further up say nothing of the newest", async () => {
  const { owner, host } = follow(100);
  await owner.fetchPage("a", planTimelineTailFetch());
  // The page after 20 fills in below the newest one. It does not reach 100, yet nothing newer is
  // missing, so the flag has to stay false.
  const after = planTimelineCatchUpAfter({ epoch: host.epoch, seq: 20 });
  await owner.fetchPage("a", { ...after, mergeWindow: true });
  expect([textOf("agentStreamTail"), session().agentTimelineHasNewer.get("a")]).toEqual([
    expect.stringMatching(/^21 22 .* 100 $/),
    false,
  ]);
  owner.dispose();
});

test("what waits for an agent is not held back once its newest page is there", async () => {
  const { owner, talk } = follow(2);
  await owner.fetchPage("a", planTimelineTailFetch());
  // The record outlives the cleared session and is put into the new one, so the owner connects
  // with 1 and 2 held while the host is at 100.
  const record = session().agentTimelineRecords.get("a");
  clearSession("s");
  initializeSession("s", null);
  changeAgentTimeline("s", "a", { record, submissions: [] }); // As the device paints it at the next start.
  talk(100);
  owner.setConnected(true);
  // Moving the clock by 0 lets pending promises settle without letting a later timer fire.
  await vi.advanceTimersByTimeAsync(0);
  expect([owner.getAgentTimelineStatus("a"), session().initializingAgents.get("a")]).toEqual(["ready", false]);
  owner.dispose();
});

test("nor is it held back when its tab closes before that page has come", async () => {
  const { owner, requestPage } = follow(2);
  // Runs within the request, before the page is handed back, so the tab closes while the catch-up
  // is under way.
  requestPage.mockImplementation(() => {
    expect(session().initializingAgents.get("a")).toBe(true);
    owner.replaceVisibleAgentIds("screen", []);
    owner.replaceOpenTabAgentIds([]);
    return new Promise(() => {});
  });
  owner.setConnected(true);
  await vi.advanceTimersByTimeAsync(0);
  // The one call shows that a fetch had begun, so the false is a wait that ended and not one that
  // never started.
  expect([requestPage.mock.calls.length, session().initializingAgents.get("a")]).toEqual([1, false]);
  owner.dispose();
});

test("a thousand words at once are one change of the store, and none is lost at the end", async () => {
  const { owner, stream } = follow(100);
  await owner.fetchPage("a", planTimelineTailFetch());
  const changed = vi.fn<() => void>();
  const stop = sessionStore.subscribe(changed);
  // All share the id "m" and follow on from 100 without a gap, so they grow one open text in the
  // head.
  for (let seq = 101; seq <= 1100; seq += 1) stream(seq, "m");
  expect(changed).not.toHaveBeenCalled();
  vi.advanceTimersByTime(48);
  expect(changed).toHaveBeenCalledOnce();
  // No time passes between this and `dispose`, so 1101 reaches the store only if disposal flushes
  // the queue.
  stream(1101, "m");
  owner.dispose();
  expect(textOf("agentStreamHead")).toMatch(/^101 102 .* 1101 $/);
  stop();
});

test("what a host without numbers says before the first page is there once", async () => {
  const { owner } = follow(2);
  const event = { type: "timeline" as const, provider: "codex", item: say("2 ") };
  owner.enqueueStreamEvent("a", { event, timestamp });
  owner.setConnected(true);
  // Long enough for a flush of the queue as well as for the page: an event that was kept would
  // show "2 " twice.
  await vi.advanceTimersByTimeAsync(100);
  expect(textOf("agentStreamTail") + textOf("agentStreamHead")).toBe("1 2 ");
  owner.dispose();
});

test("what came too early waits for the page that it asks for, also when that was asked for before", async () => {
  const { owner, talk, stream, requestPage } = follow(2);
  owner.setConnected(true);
  await vi.advanceTimersByTimeAsync(0);
  talk(5);
  // 2 is held already, 3 comes next, and 5 has to wait because 4 was never streamed.
  for (const seq of [2, 3, 5]) stream(seq);
  expect(textOf("agentStreamTail")).toBe("1 2 ");
  // Drops the request of the first catch-up, so that the count below is of those the gap causes.
  requestPage.mockClear();
  await vi.advanceTimersByTimeAsync(48);
  expect(textOf("agentStreamTail") + textOf("agentStreamHead")).toBe("1 2 3 4 5 ");
  expect(requestPage).toHaveBeenCalledOnce();
  owner.dispose();
});

/*
 * Tests the subagent store together with the functions that fetch into it, on the one shared
 * `providerSubagentStore`. Updates and pages are built by small helpers for host "s", parent "p"
 * and subagent "c", and a mocked client answers the fetches. The tests follow lists, streamed
 * words, gaps, long absences, failing hosts and shared requests, mostly by reading the store's
 * state afterwards.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "../../client/daemon-client.ts";
import type { ProviderSubagentDescriptor } from "../../protocol/timeline-messages.ts";
import { PlayedTimeline } from "../../../tests/fakes/played-timeline.ts";
import type { TimelineFetchPlan } from "../timeline/timeline-fetch-plans.ts";
import { observeProviderSubagentTimeline, refreshProviderSubagents } from "./fetch-provider-subagents.ts";
import { providerSubagentKey, providerSubagentStore } from "./provider-subagent-store.ts";
import type { ProviderSubagentPage } from "./subagent-timeline.ts";

// `true` replaces the whole state instead of merging, so nothing of an earlier test remains. The
// actions are part of the initial state and survive.
beforeEach(() => providerSubagentStore.setState(providerSubagentStore.getInitialState(), true));

/**
 * These can be taken out once: they work through the store's own `set` and `get`, not through the
 * state object they came from.
 */
const { replaceList, applyUpdate, hideFromTrack, replaceTimeline } = providerSubagentStore.getInitialState();
const key = providerSubagentKey("s", "p", "c");
const hidden = () => [...providerSubagentStore.getState().hiddenFromTrack];
const timeline = () => providerSubagentStore.getState().timelines.get(key)!;

function subagent(fields: Partial<ProviderSubagentDescriptor> = {}): ProviderSubagentDescriptor {
  const time = "2026-01-01T00:00:00Z";
  const texts = { title: null, description: null, toolCallId: null };
  const ids = { id: "c", parentAgentId: "p", provider: "claude" };
  return { ...ids, ...texts, status: "running", createdAt: time, updatedAt: time, ...fields };
}

/**
 * Streams one word as a live update. `seq` is its place in the conversation, so a skipped number
 * makes a gap.
 */
function say(text: string, seq: number, epoch = "e"): void {
  const item = { type: "assistant_message" as const, text };
  const ids = { parentAgentId: "p", subagentId: "c", provider: "claude" };
  applyUpdate("s", { kind: "timeline", ...ids, item, timestamp: "2026-01-01T00:00:00Z", seq, epoch });
}

/**
 * A page with rows 1 to `upTo`, whose texts are their own numbers: `page(3)` reads "1 2 3 ".
 * `page(0)` has no rows and serves as a frame for `fields`.
 */
function page(upTo: number, fields: Partial<ProviderSubagentPage> = {}): ProviderSubagentPage {
  const rows = Array.from({ length: upTo }, (_, index) => ({
    item: { type: "assistant_message" as const, text: `${index + 1} ` },
    timestamp: "2026-01-01T00:00:00Z",
    seq: index + 1,
  }));
  return {
    requestId: "r",
    parentAgentId: "p",
    subagentId: "c",
    provider: "claude",
    direction: "tail",
    epoch: "e",
    reset: false,
    staleCursor: false,
    gap: false,
    window: { minSeq: 1, maxSeq: upTo, nextSeq: upTo + 1 },
    hasOlder: false,
    hasNewer: false,
    rows,
    error: null,
    ...fields,
  };
}

test("a parent's list replaces its own subagents alone, and what runs is in sight", () => {
  const [neighbour, gone] = [subagent({ parentAgentId: "p2" }), subagent({ id: "gone" })];
  replaceList("s", "p2", [neighbour]);
  replaceList("s", "p", [gone, subagent({ status: "completed" })]);
  // "gone" still runs and stays in sight, "c" has completed and is hidden, and the unknown id is
  // hidden as well.
  hideFromTrack("s", "p", ["gone", "c", "never seen"]);
  expect(hidden()).toEqual([key, providerSubagentKey("s", "p", "never seen")]);
  // This list leaves "gone" out, which removes it, and has "c" running again, which ends its
  // hiding. The neighbour under "p2" must stay.
  replaceList("s", "p", [subagent()]);
  expect([...providerSubagentStore.getState().descriptors.values()]).toEqual([neighbour, subagent()]);
  expect(hidden()).not.toContain(key);
});

test("words stream until the subagent ends, and what came before is no news", () => {
  applyUpdate("s", { kind: "upsert", subagent: subagent() });
  say("Hel", 1);
  say("lo", 2);
  expect(timeline()).toMatchObject({ tail: [], head: [{ text: "Hello" }], lastSeq: 2 });
  const published = vi.fn<() => void>();
  const stop = providerSubagentStore.subscribe(published);
  // Three things that must not reach subscribers: a word already held, a word of another epoch and
  // a page without a provider.
  say("lo", 2);
  say("other", 3, "another epoch");
  replaceTimeline("s", page(3, { provider: null }));
  expect(published).not.toHaveBeenCalled();
  stop();
  // The end of the subagent moves the streamed text from `head` to `tail`.
  applyUpdate("s", { kind: "upsert", subagent: subagent({ status: "completed" }) });
  expect(timeline()).toMatchObject({ tail: [{ text: "Hello" }], head: [] });
  // A word that comes late is settled on arrival, so `head` stays empty.
  say("!", 3);
  expect(timeline().head).toEqual([]);
});

test("a gap is fetched while somebody looks, and one fetch at a time", async () => {
  let upTo = 2;
  const fetchPage = vi.fn<DaemonClient["fetchProviderSubagentTimeline"]>(async () => page(upTo));
  const observed = {
    serverId: "s",
    parentAgentId: "p",
    subagentId: "c",
    limit: 40,
    reportError: vi.fn<(error: unknown) => void>(),
  };
  const stop = observeProviderSubagentTimeline({ ...observed, client: { fetchProviderSubagentTimeline: fetchPage } });
  await vi.waitFor(() => expect(timeline()).toMatchObject({ lastSeq: 2, needsRefresh: false }));
  upTo = 5;
  // Words 3 and 4 are missing between 2 and 5. The word is counted in `lastSeq`, but the timeline
  // asks for a refresh.
  say("5 ", 5);
  expect(timeline()).toMatchObject({ lastSeq: 5, needsRefresh: true });
  await vi.waitFor(() => expect(timeline()).toMatchObject({ cursor: { endSeq: 5 }, needsRefresh: false }));
  // One fetch when observing began and one for the gap.
  expect(fetchPage).toHaveBeenCalledTimes(2);
  const text = [...timeline().tail, ...timeline().head].map((item) => "text" in item && item.text).join("");
  expect(text).toBe("1 2 3 4 5 ");

  upTo = 9;
  // The gap starts a fetch at once, but `stop` comes before its answer, so the page is discarded
  // and the cursor stays at 5.
  say("9 ", 9);
  stop();
  await new Promise(setImmediate);
  expect(timeline().cursor?.endSeq).toBe(5);
  expect(observed.reportError).not.toHaveBeenCalled();
});

test("of a long conversation what was missed is made up for, and after a long absence its end is there", async () => {
  const host = new PlayedTimeline();
  const fetchPage = vi.fn<DaemonClient["fetchProviderSubagentTimeline"]>(async (_parent, _id, plan) => {
    const { entries, ...rest } = host.answer("c", plan as TimelineFetchPlan);
    // The fake host's entries may span several numbers; a row's `seq` is the last of them.
    return page(0, { ...rest, projection: "projected", rows: entries.map((row) => ({ ...row, seq: row.seqEnd })) });
  });
  const client = { fetchProviderSubagentTimeline: fetchPage };
  // With a limit of 40, the first look gets 61 to 100. The 20 rows missed by the second fit into
  // one page, so the start stays at 61. By the third 180 are missing, more than a page, so the
  // newest 40, 261 to 300, take the place of what was held.
  for (const [endSeq, startSeq] of [
    [100, 61],
    [120, 61],
    [300, 261],
  ]) {
    // The host goes on while nobody observes, since `stop` was called at the end of the round
    // before.
    while (host.rows.length < endSeq!) host.append({ type: "error", message: "" });
    const observed = { client, serverId: "s", parentAgentId: "p", subagentId: "c", limit: 40, reportError() {} };
    const stop = observeProviderSubagentTimeline(observed);
    await vi.waitFor(() => expect(timeline().cursor).toMatchObject({ startSeq, endSeq }));
    stop();
  }
});

test("what contradicts a page is fetched anew, and a host without an answer is not asked for every word", async () => {
  vi.useFakeTimers();
  // Five separate words are held before anybody observes.
  for (const seq of [1, 2, 3, 4, 5]) say(`${seq} `, seq);
  // The host has these words in two texts, of which the second one has gone on.
  const [first, second] = [page(3), page(8)].map(({ rows }) => ({
    ...rows.at(-1)!,
    seqStart: rows.length === 3 ? 1 : 4,
  }));
  // Asked for what comes after the held words, the host gives just the second text, which spans 4
  // to 8 and so overlaps words 4 and 5. Any other direction gets both texts.
  const fetchPage = vi.fn<DaemonClient["fetchProviderSubagentTimeline"]>(async (_parent, _id, { direction } = {}) =>
    page(8, { direction: direction!, rows: direction === "after" ? [second!] : [first!, second!] }),
  );
  const client = { fetchProviderSubagentTimeline: fetchPage };
  const reportError = vi.fn<(error: unknown) => void>();
  const observed = { client, serverId: "s", parentAgentId: "p", subagentId: "c", limit: 40, reportError };
  const stop = observeProviderSubagentTimeline(observed);
  await vi.advanceTimersByTimeAsync(0);
  // The host's two texts have replaced the five streamed words.
  expect(timeline().tail).toMatchObject([{ text: "3 " }, { text: "8 " }]);

  fetchPage.mockClear();
  fetchPage.mockRejectedValue(new Error("Unknown subagent"));
  // Word 9 never comes, so each of these 30 words finds the timeline in need of a refresh. They
  // arrive over three seconds.
  for (let seq = 10; seq < 40; seq += 1) {
    say("word ", seq);
    await vi.advanceTimersByTimeAsync(100);
  }
  // The first word fetches at once. After a failure the waiting retry holds back further fetches,
  // which leaves room for two more in this time.
  expect(fetchPage.mock.calls.length).toBe(3);
  expect(reportError).toHaveBeenCalledTimes(3);
  stop();
  // `stop` must also clear the retry that is still waiting.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});

test("who asks for the same list at the same time shares the answer", async () => {
  const answer = { requestId: "r", parentAgentId: "p", subagents: [subagent()], error: null };
  const client = { listProviderSubagents: vi.fn<DaemonClient["listProviderSubagents"]>(async () => answer) };
  // The second call finds the first one under way and joins it.
  await Promise.all([refreshProviderSubagents(client, "s", "p"), refreshProviderSubagents(client, "s", "p")]);
  expect(client.listProviderSubagents).toHaveBeenCalledTimes(1);
  expect(providerSubagentStore.getState().descriptors.has(key)).toBe(true);
  // Sharing ends with the answer: a later call asks the host again.
  await refreshProviderSubagents(client, "s", "p");
  expect(client.listProviderSubagents).toHaveBeenCalledTimes(2);
});

import { expect, test, vi } from "vitest";
import { createDeferred } from "../../base/deferred.ts";
import type { TimelineFetchPlan } from "./timeline-fetch-plans.ts";
import { createViewedTimelineSync, type ViewedTimelinePorts } from "./viewed-timelines.ts";

type Page = Awaited<ReturnType<ViewedTimelinePorts["fetchPage"]>>;
const newest: Page = { hasNewer: false, endCursor: null };
const more = (seq: number): Page => ({ hasNewer: true, endCursor: { epoch: "e", seq } });

/**
 * Advancing by zero lets settled promises run what follows them, but fires no retry timer, the
 * shortest of which waits 1000 ms.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
const describePlan = ({ direction, cursor }: TimelineFetchPlan) => `${direction}${cursor ? ` ${cursor.seq}` : ""}`;

/** A connected host with `agents` on screen. */
async function follow(agents: string[], ports: Partial<ViewedTimelinePorts> = {}) {
  // Retries are set with setTimeout, so the fake clock has to be in place before the sync sets
  // any.
  vi.useFakeTimers();
  const pages: string[] = [];
  const tails: string[] = [];
  const all: ViewedTimelinePorts = {
    observe: () => ({ ready: Promise.resolve(), release: async () => {} }),
    readCursor: () => undefined,
    isBehind: () => false,
    fetchPage: async () => newest,
    fetchLatestTail: async (agentId) => tails.push(agentId),
    reportError: () => {},
    prepare: async () => {},
    replaceDemandedAgentIds: vi.fn<ViewedTimelinePorts["replaceDemandedAgentIds"]>(),
    onCatchUpEnded: vi.fn<ViewedTimelinePorts["onCatchUpEnded"]>(),
    beforeDisposal() {},
    ...ports,
  };
  const fetchPage = all.fetchPage.bind(all);
  const sync = createViewedTimelineSync({
    ...all,
    // Notes each request before passing it on, so pages also shows those whose answer fails or is
    // still held back.
    fetchPage: (agentId, plan) => {
      pages.push(`${agentId} ${describePlan(plan)}`);
      return fetchPage(agentId, plan);
    },
  });
  // Nothing is observed while the host is disconnected, so this order opens one subscription, on
  // setConnected.
  sync.replaceVisibleAgentIds("screen", agents);
  sync.setConnected(true);
  await settle();
  return { sync, pages, tails, ports: all };
}

test("a timeline is fetched once the daemon follows it, and its loss is fetched to the last page", async () => {
  const acknowledged = createDeferred();
  const fetchPage = vi.fn<ViewedTimelinePorts["fetchPage"]>(async () => newest);
  const observe = () => ({ ready: acknowledged.promise, release: async () => {} });
  const { sync, pages } = await follow(["a"], { fetchPage, observe });
  expect([sync.getAgentTimelineStatus("a"), pages]).toEqual(["pending", []]);
  acknowledged.resolve();
  await settle();
  expect([sync.getAgentTimelineStatus("a"), pages]).toEqual(["ready", ["a tail"]]);

  fetchPage.mockResolvedValueOnce(more(50)).mockResolvedValueOnce(more(90));
  // A cursor passed in makes this a chase and not a jump to the tail: the ends 50 and 90 each lead
  // to one more request, and the page without hasNewer stops it.
  sync.recoverGap("a", { epoch: "e", endSeq: 10 });
  await settle();
  expect(pages.slice(1)).toEqual(["a after 10", "a after 50", "a after 90"]);
});

test("a timeline is followed without a break while another one joins it", async () => {
  const acknowledged = createDeferred();
  const release = vi.fn<() => Promise<void>>(async () => {});
  const observe = vi.fn<ViewedTimelinePorts["observe"]>(() => ({ ready: acknowledged.promise, release }));
  observe.mockReturnValueOnce({ ready: Promise.resolve(), release });
  const { sync } = await follow(["a"], { observe });
  sync.replaceVisibleAgentIds("screen", ["a", "b"]);
  await settle();
  // Both observations share one release mock. It stays at 0 until the second is confirmed; then
  // the first is let go.
  expect([observe.mock.calls.length, release.mock.calls.length]).toEqual([2, 0]);
  acknowledged.resolve();
  await settle();
  expect(release).toHaveBeenCalledOnce();
});

test("after a long absence the newest page takes the place of a chase through all the others", async () => {
  const page = createDeferred<Page>();
  const { sync, pages, tails } = await follow(["a"], {
    readCursor: () => ({ epoch: "e", endSeq: 7 }),
    fetchPage: () => page.promise,
  });
  // The agent goes on speaking, which does not follow on from the page.
  sync.recoverGap("a", { epoch: "e", endSeq: 47 });
  // The run began by itself from the held cursor 7, so jumpsToTail is set and hasNewer leads to
  // fetchLatestTail, not to "after 47".
  page.resolve(more(47));
  await settle();
  expect([pages, tails, sync.getAgentTimelineStatus("a")]).toEqual([["a after 7"], ["a"], "ready"]);
});

test("what lies in a tab waits for what is on screen, and is let go with its tab", async () => {
  const { sync, pages } = await follow(["b"]);
  sync.replaceVisibleAgentIds("screen", ["a", "b"]);
  await settle();
  expect(pages).toEqual(["b tail", "a tail"]);
  sync.setConnected(false);
  expect(sync.getAgentTimelineStatus("b")).toBe("pending");

  const first = createDeferred<Page>();
  const busy = await follow(["a"], { fetchPage: (id) => (id === "a" ? first.promise : Promise.resolve(newest)) });
  // "c" goes from on screen to merely open before any promise settles. When its turn comes, the
  // unfinished run of "a" holds it back, and the end of that run starts it.
  busy.sync.replaceVisibleAgentIds("other", ["c"]);
  busy.sync.replaceVisibleAgentIds("other", []);
  await settle();
  expect(busy.pages).toEqual(["a tail"]);
  first.resolve(newest);
  await settle();
  expect(busy.pages).toEqual(["a tail", "c tail"]);
  busy.sync.replaceOpenTabAgentIds(["a"]);
  expect(busy.ports.replaceDemandedAgentIds).toHaveBeenLastCalledWith(["a"]);
  expect(busy.ports.onCatchUpEnded).toHaveBeenLastCalledWith("c");
});

test("failures are tried again ever more slowly, and at once when a person asks", async () => {
  const fetchPage = vi.fn<ViewedTimelinePorts["fetchPage"]>(() => Promise.reject(new Error("no line")));
  const { sync } = await follow(["a"], { fetchPage });
  expect([sync.getAgentTimelineStatus("a"), sync.getAgentTimelineError("a")]).toEqual(["error", "no line"]);
  // The wait doubles from 1000 up to 16 000, then stays at 30 000 where doubling would give 32
  // 000.
  for (const delay of [1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]) {
    const before = fetchPage.mock.calls.length;
    await vi.advanceTimersByTimeAsync(delay - 1);
    sync.recoverGap("a", undefined); // Words that stream in meanwhile hasten nothing.
    expect(fetchPage).toHaveBeenCalledTimes(before);
    await vi.advanceTimersByTimeAsync(1);
    expect(fetchPage).toHaveBeenCalledTimes(before + 1);
  }
  fetchPage.mockResolvedValue(newest);
  sync.retryVisibleAgentTimeline("a");
  // The mark is set within the call, so it can be read before the new fetch has settled.
  expect(sync.getAgentTimelineStatus("a")).toBe("retrying");
  await settle();
  expect(sync.getAgentTimelineStatus("a")).toBe("ready");
});

test("a subscription that fails marks its agents and is opened again, and what comes late changes nothing", async () => {
  const observe = vi.fn<ViewedTimelinePorts["observe"]>(() => ({
    ready: Promise.reject(new Error("refused")),
    release: async () => {},
  }));
  const fetchPage = vi.fn<ViewedTimelinePorts["fetchPage"]>(async () => newest);
  const { sync, pages } = await follow(["a"], { observe, fetchPage });
  expect([sync.getAgentTimelineError("a"), pages]).toEqual(["refused", []]);
  observe.mockReturnValue({ ready: Promise.resolve(), release: async () => {} });
  await vi.advanceTimersByTimeAsync(1000);
  expect(pages).toEqual(["a tail"]);

  // One that was up to date has missed what came meanwhile.
  observe.mockReturnValueOnce({ ready: Promise.reject(new Error("refused")), release: async () => {} });
  // observe is called within this statement, so the rejection made above gets its handler in time.
  // The failure covers both agents and drops the finished run of "a", which is why "a" is fetched
  // again.
  sync.replaceVisibleAgentIds("screen", ["a", "b"]);
  await settle();
  expect(sync.getAgentTimelineStatus("a")).toBe("error");
  // 1000 again and not 2000: the success in between cleared the membership delay.
  await vi.advanceTimersByTimeAsync(1000);
  expect([pages.slice(1), sync.getAgentTimelineStatus("a")]).toEqual([["a tail", "b tail"], "ready"]);

  const late = createDeferred<Page>();
  fetchPage.mockReturnValue(late.promise);
  sync.recoverGap("a", undefined);
  const listener = vi.fn<() => void>();
  sync.subscribe(listener);
  sync.dispose();
  late.resolve(newest);
  await settle();
  // The one call comes from dispose. The late page finds its run gone, so nothing is marked
  // complete or reported.
  expect(listener).toHaveBeenCalledOnce();
});

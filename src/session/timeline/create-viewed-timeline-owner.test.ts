import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createInitDeferred, getInitKey } from "../initialization-waits.ts";
import { sessionStore } from "../session-store.ts";
import { createViewedTimelineOwner, type ViewedTimelineClientPorts } from "./create-viewed-timeline-owner.ts";
import type { TimelinePage } from "./timeline-page.ts";

const { initializeSession, clearSession, setInitializingAgents, setAgentStreamTail } = sessionStore.getState();
const session = () => sessionStore.getState().sessions["s"]!;
const textOf = (lane: "agentStreamTail" | "agentStreamHead") =>
  (session()[lane].get("a") ?? []).map((item) => ("text" in item ? item.text : "")).join("");

beforeEach(() => {
  vi.useFakeTimers();
  initializeSession("s", null);
});
afterEach(() => {
  clearSession("s");
  vi.useRealTimers();
});

const timestamp = "2026-01-01T00:00:00Z";
const say = (text: string) => ({ type: "assistant_message" as const, text, messageId: text });

/** The host's timeline has 100 entries, each with its number as its text. */
function page(startSeq: number, endSeq: number, fields: Partial<TimelinePage> = {}): TimelinePage {
  const seqs = Array.from({ length: endSeq - startSeq + 1 }, (_, index) => startSeq + index);
  return {
    requestId: "r",
    agentId: "a",
    agent: null,
    projection: "projected",
    direction: "tail",
    epoch: "e",
    reset: false,
    staleCursor: false,
    gap: false,
    window: { minSeq: 1, maxSeq: 100, nextSeq: 101 },
    hasOlder: startSeq > 1,
    hasNewer: endSeq < 100,
    startCursor: { epoch: "e", seq: startSeq },
    endCursor: { epoch: "e", seq: endSeq },
    entries: seqs.map((seq) => ({
      provider: "claude",
      item: say(`${seq} `),
      timestamp,
      seqStart: seq,
      seqEnd: seq,
      sourceSeqRanges: [],
      collapsed: [],
    })),
    error: null,
    ...fields,
  };
}

function createOwner(ports: Partial<ViewedTimelineClientPorts> = {}) {
  const replica = {
    prepare: async () => {},
    readRange: () => undefined,
    timelineUpdated: vi.fn<(agentId: string) => void>(),
  };
  const owner = createViewedTimelineOwner({
    serverId: "s",
    replica,
    replaceDemandedAgentIds() {},
    drainQueuedAgentMessage() {},
    ports: {
      observe: () => ({ ready: Promise.resolve(), release: async () => {} }),
      readCursor: () => undefined,
      fetchPage: async () => page(99, 100),
      fetchLatestTail: async () => {},
      reportError() {},
      schedule: () => () => {},
      onCatchUpEnded() {},
      ...ports,
    },
  });
  return { owner, replica };
}

test("after a long absence the newest page takes the place of all that was held", async () => {
  const apply = async (fetched: TimelinePage) => {
    owner.applyTimelineResponse(fetched);
    return fetched;
  };
  const { owner } = createOwner({
    readCursor: () => ({ epoch: "e", endSeq: 97 }),
    fetchPage: () => apply(page(98, 98, { direction: "after" })),
    fetchLatestTail: () => apply(page(99, 100)),
  });
  owner.applyTimelineResponse(page(96, 97));
  owner.setConnected(true);
  owner.replaceVisibleAgentIds("screen", ["a"]);
  await vi.waitFor(() => expect(owner.getAgentTimelineStatus("a")).toBe("ready"));
  expect(textOf("agentStreamTail")).toBe("99 100 ");
  // Only that one: the next such page adds to what is there.
  const window = { minSeq: 1, maxSeq: 101, nextSeq: 102 };
  owner.applyTimelineResponse(page(101, 101, { window }));
  expect(textOf("agentStreamTail")).toBe("99 100 101 ");
  owner.dispose();
});

test("a refused page ends the wait and leaves what is held", async () => {
  const { owner, replica } = createOwner();
  const held = page(1, 1).entries.map(() => ({
    kind: "assistant_message" as const,
    id: "1",
    text: "1",
    timestamp: new Date(),
  }));
  setAgentStreamTail("s", new Map([["a", held]]));
  setInitializingAgents("s", new Map([["a", true]]));
  const wait = createInitDeferred(getInitKey("s", "a"), "tail");
  owner.applyTimelineResponse(page(1, 0, { error: "No such agent", startCursor: null, endCursor: null }));
  await expect(wait.promise).rejects.toThrow("No such agent");
  expect([textOf("agentStreamTail"), session().initializingAgents.get("a")]).toEqual(["1", false]);
  expect(replica.timelineUpdated).not.toHaveBeenCalled();
  owner.dispose();
});

test("a thousand words at once are a few changes of the store, and none is lost at the end", () => {
  const { owner, replica } = createOwner();
  owner.applyTimelineResponse(page(99, 100));
  const changed = vi.fn<() => void>();
  const stop = sessionStore.subscribe(changed);
  const stream = (from: number, to: number) => {
    for (let seq = from; seq <= to; seq += 1) {
      const event = { type: "timeline" as const, provider: "claude", item: { ...say("x"), messageId: "m" } };
      owner.enqueueStreamEvent("a", { event, seq, epoch: "e", timestamp: new Date(timestamp) });
    }
  };
  stream(101, 1100);
  expect(changed).not.toHaveBeenCalled();
  vi.advanceTimersByTime(48);
  expect(changed.mock.calls.length).toBeLessThanOrEqual(2);
  expect(textOf("agentStreamHead")).toHaveLength(1000);
  stream(1101, 1101);
  owner.dispose();
  expect(textOf("agentStreamHead")).toHaveLength(1001);
  expect(replica.timelineUpdated).toHaveBeenCalledTimes(3);
  stop();
});

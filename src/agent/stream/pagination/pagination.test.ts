/*
 * Checks how a view reaches back into a conversation, with plain values and hand-run frames
 * instead of a mounted view. Pagination states go through evaluation, settling and abandoning; the
 * scheduler counts quiet frames; the window functions decide which held rows show. Several checks
 * compare by identity, as a state or window that still fits comes back as the very same object.
 */
import { expect, test } from "vitest";
import type { StreamItem } from "@/session/timeline/stream-item";
import {
  abandonHistoryStartPaginationRequest,
  evaluateHistoryStartPagination,
  settleHistoryStartPagination,
  type HistoryStartPaginationState,
} from "./history-start-pagination";
import { createHistoryStartSettleScheduler } from "./history-start-settle-scheduler";
import { placeHistoryWindow, widenHistoryWindow, type HistoryWindow } from "./history-window";

const near = {
  distanceFromHistoryStart: 96,
  hasOlderHistory: true,
  isLoadingOlderHistory: false,
  isReady: true,
  progressKey: "1",
};
/**
 * One past the limit: 96 still counts as near the beginning, 97 no longer does.
 */
const far = { ...near, distanceFromHistoryStart: 97 };
const asked: HistoryStartPaginationState = { status: "loading", requestedProgressKey: "1", requestObserved: false };
/**
 * Given the same idle input, `asked` stays loading while this one latches: idle means that the
 * request has ended only once it was seen loading.
 */
const seen: HistoryStartPaginationState = { ...asked, requestObserved: true };
const settling: HistoryStartPaginationState = { status: "settling", loadedProgressKey: "2" };

test.each<[string, HistoryStartPaginationState, Partial<typeof near>, string, boolean]>([
  ["before the reader's first gesture", { status: "dormant" }, near, "dormant", false],
  ["far from the beginning", { status: "ready" }, far, "ready", false],
  ["near it", { status: "ready" }, near, "loading", true],
  ["near it, while others load", { status: "ready" }, { isLoadingOlderHistory: true }, "ready", false],
  ["near it, before it is measured", { status: "ready" }, { isReady: false }, "ready", false],
  ["after a request that came to nothing", { status: "latched" }, near, "latched", false],
  ["and further away", { status: "latched" }, far, "ready", false],
  [
    "when a page has come, even while others load",
    seen,
    { progressKey: "2", isLoadingOlderHistory: true },
    "settling",
    false,
  ],
  ["when the request has ended without one", seen, near, "latched", false],
  ["before the request is under way", asked, near, "loading", false],
])("%s", (_, state, input, status, shouldLoad) => {
  const step = evaluateHistoryStartPagination(state, { ...near, ...input });
  expect([step.state.status, step.shouldLoad]).toEqual([status, shouldLoad]);
  expect(step.state === state).toBe(status === state.status);
});

test("once rows have settled, the next page is asked for only by who is still near", () => {
  expect(settleHistoryStartPagination(settling, near).shouldLoad).toBe(true);
  expect(settleHistoryStartPagination(settling, { ...near, hasOlderHistory: false }).state.status).toBe("latched");
  expect(settleHistoryStartPagination(settling, far).state.status).toBe("ready");
  expect(abandonHistoryStartPaginationRequest(asked, "1").status).toBe("latched");
  expect(abandonHistoryStartPaginationRequest(asked, "0")).toBe(asked);
});

test("rows have settled after two quiet frames, however long something loads in between", () => {
  const frames: (() => void)[] = [];
  let isLoading = false;
  let settled = 0;
  const scheduler = createHistoryStartSettleScheduler({
    settleFrames: 2,
    // `push` returns the new length, so the handle is 1 here and never null, which the scheduler
    // takes for no frame waiting.
    requestFrame: (callback) => frames.push(callback),
    cancelFrame: () => frames.splice(0),
    isSettling: () => true,
    isLoading: () => isLoading,
    onSettle: () => (settled += 1),
  });
  scheduler.schedule();
  scheduler.schedule();
  expect(frames).toHaveLength(1);
  // The count starts at 2: it falls to 1, is held there while something loads, falls to 0, and the
  // fourth frame finds 0 and settles. A step queues at most one frame, so `pop` takes the only
  // one.
  const counts = [false, true, false, false].map((next) => {
    isLoading = next;
    frames.pop()!();
    return settled;
  });
  expect(counts).toEqual([0, 0, 0, 1]);
});

/** Rows with prompts at some places. */
function rows(count: number, prompts: readonly number[], first = 0): StreamItem[] {
  // Prompts are given by place, not by id: `rows(10, [0], -10)` has ids and seqs from -10 to -1,
  // with its prompt at -10.
  return Array.from({ length: count }, (_, index) => {
    const row = { id: `${first + index}`, timestamp: new Date(0), text: "" };
    const timelineCursor = { epoch: "e", seq: first + index };
    if (prompts.includes(index)) return { kind: "user_message", ...row, timelineCursor };
    return { kind: "thought", status: "ready", ...row, timelineCursor };
  });
}

test("the newest turns show first, then what is held by the lot, and what comes meanwhile stays hidden", () => {
  const items = rows(50, [0, 10, 25, 40]);
  const { start, window } = placeHistoryWindow(undefined, items);
  expect(start).toBe(25);
  expect(placeHistoryWindow(window, items).window).toBe(window);
  expect(widenHistoryWindow(items, 25, "26")).toBeUndefined();
  expect(placeHistoryWindow(widenHistoryWindow(items, 25, "12"), items).start).toBe(10);

  // Widened to the first held row, the window remembers row 0 and is not null, so ten older rows
  // put in front stay hidden and the start moves to 10.
  const wider = widenHistoryWindow(items, 25);
  expect(placeHistoryWindow(wider, items).start).toBe(0);
  const older = [...rows(10, [0], -10), ...items];
  expect(placeHistoryWindow(wider, older).start).toBe(10);
  // A page that made the first row longer has given it another id.
  const renamed = older.with(10, { ...older[10]!, id: "renamed" });
  // The remembered id is gone, so the row is found by its end, `user_message:e:0`, and the new id
  // is remembered instead.
  expect(placeHistoryWindow(wider, renamed)).toMatchObject({ start: 10, window: { id: "renamed" } });
});

test("where all is shown from the start, it stays so", () => {
  let window: HistoryWindow;
  ({ window } = placeHistoryWindow(window, []));
  ({ window } = placeHistoryWindow(window, rows(15, [0])));
  // The fifteen rows were shown whole, which made the window null, so the start stays 0 although a
  // prompt at 100 could begin a shorter window.
  expect(placeHistoryWindow(window, rows(200, [0, 100])).start).toBe(0);
});

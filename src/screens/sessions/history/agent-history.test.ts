/*
 * Checks how the history of agents is read page by page from several hosts and joined into one
 * list under headings by day. The fake hosts note each question, so the tests can tell who was
 * asked and with which cursor. The test of a restarted host drives a real infinite query, because
 * recovery depends on how cursors pass from one page to the next. Merging and headings are checked
 * on bare rows.
 */
import { InfiniteQueryObserver, QueryClient } from "@tanstack/react-query";
import { expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonRpcError } from "@/client/errors";
import { buildHistoryEntries } from "../list/history-entries";
import {
  collectAgentHistoryHostErrors,
  fetchAgentHistoryBatch,
  getNextAgentHistoryPageParam,
  mergeAgentHistory,
  type AgentHistoryRow,
  type HistoryCursors,
} from "./agent-history";
import { loadMoreHistory, shouldAskAgain } from "./load-more-history";

type Answer = Awaited<ReturnType<DaemonClient["fetchAgentHistory"]>>;

/** A host with this many pages of one agent each; without any it fails. */
function createHost(serverId: string, pages: number, updatedAt = "2026-03-01T12:00:00Z") {
  // Notes the cursor of each question, or else its search text, or else "first".
  const asked: unknown[] = [];
  // The cursors this host still knows. "0" stands for the first page, and each answer adds the one
  // after it.
  const cursors = new Set(["0"]);
  const client: Pick<DaemonClient, "fetchAgentHistory"> = {
    async fetchAgentHistory({ page, search } = {}) {
      asked.push(page?.cursor ?? search ?? "first");
      const cursor = page?.cursor ?? "0";
      // A cursor the host has forgotten is refused with an error of its own kind, unlike the plain
      // one below for a host that just fails.
      if (!cursors.has(cursor)) throw new DaemonRpcError({ requestId: "", error: "This list is too old." });
      const at = Number(cursor);
      if (at >= pages) throw new Error("Gone");
      const agent = { id: `${at}`, updatedAt, createdAt: updatedAt, pendingPermissions: [], labels: {}, cwd: "/" };
      // With two pages, cursor "0" gives `hasMore` and "1" as the next cursor, and cursor "1"
      // gives neither.
      const hasMore = at + 1 < pages;
      cursors.add(String(at + 1));
      const pageInfo = { hasMore, nextCursor: hasMore ? String(at + 1) : null, prevCursor: null };
      return { entries: [{ agent }], pageInfo, searchTruncated: at === 0 } as unknown as Answer;
    },
  };
  /** As after a restart. */
  const forget = () => cursors.forEach((cursor) => cursor !== "0" && cursors.delete(cursor));
  return { serverId, serverLabel: serverId.toUpperCase(), client, asked, forget };
}

test("each page asks only the hosts that have more, and one that fails is named and left alone", async () => {
  // The agent of "b" is a day newer, so it has to come before that of "a" although its host is
  // listed later.
  const [long, short, broken] = [createHost("a", 2), createHost("b", 1, "2026-03-02T12:00:00Z"), createHost("c", 0)];
  const hosts = [long, short, broken];
  const first = await fetchAgentHistoryBatch({ hosts });
  expect(first.agents.map(({ serverLabel }) => serverLabel)).toEqual(["B", "A"]);
  // The hosts report a cut-off search on each first page, but without a search text this must not
  // be passed on.
  expect(first.isSearchTruncated).toBeUndefined();
  const next = getNextAgentHistoryPageParam(first);
  // "b" has no more pages and "c" has failed, so neither has a cursor, and the second batch asks
  // only "a".
  expect(next).toEqual({ a: "1" });
  const second = await fetchAgentHistoryBatch({ hosts, cursorByServerId: next });
  expect(getNextAgentHistoryPageParam(second)).toBeNull();
  expect(hosts.map(({ asked }) => asked)).toEqual([["first", "1"], ["first"], ["first"]]);
  const unreachableHosts = [{ serverId: "d", serverName: "D" }];
  // The first page is passed twice, yet "c" is named once. Hosts that can't be reached come first.
  expect(collectAgentHistoryHostErrors({ pages: [first, second, first], unreachableHosts })).toEqual([
    { serverId: "d", serverName: "D" },
    { serverId: "c", serverName: "C" },
  ]);

  expect((await fetchAgentHistoryBatch({ hosts: [short], search: "x" })).isSearchTruncated).toBe(true);
  // If no host answers, the batch is rejected, so a failure can't pass for an empty history.
  await expect(fetchAgentHistoryBatch({ hosts: [broken] })).rejects.toThrow("No connected hosts");
});

test("a host that has begun anew is read again from its first page, and goes on at the first press", async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  const [restarted, steady] = [createHost("a", 3), createHost("b", 3)];
  // Alone, the restarted host's refusal leaves the batch with no answer at all; beside a steady
  // host the batch still has one. The recovery has to work both ways.
  for (const hosts of [[restarted], [restarted, steady]]) {
    const observer = new InfiniteQueryObserver(new QueryClient(), {
      queryKey: [hosts.length],
      queryFn: ({ pageParam }) => fetchAgentHistoryBatch({ hosts, cursorByServerId: pageParam }),
      initialPageParam: null as HistoryCursors | null,
      getNextPageParam: getNextAgentHistoryPageParam,
      retry: shouldAskAgain,
      retryDelay: 0,
    });
    await observer.refetch();
    // The first page has handed out cursor "1", which the host no longer knows from here on.
    restarted.forget();
    // Called once, as for a single press.
    await loadMoreHistory(observer);
    const agents = mergeAgentHistory(observer.getCurrentResult().data?.pages ?? [], new Map());
    // Agent "0" stands there only once, and "1" is there after that one press.
    expect(agents.filter(({ serverId }) => serverId === "a").map(({ id }) => id)).toEqual(["0", "1"]);
  }
});

const row = (id: string, lastActivityAt: Date) =>
  ({ id, serverId: "s", serverLabel: "Old", lastActivityAt }) as AgentHistoryRow;

// Agent "1" is on the first page at 1 ms and on the second at 3 ms. The later record is kept,
// which also moves it ahead of "2" at 2 ms.
test("an agent that was at work between two pages stands in the list once", () => {
  const [before, after] = [row("1", new Date(1)), row("1", new Date(3))];
  const merged = mergeAgentHistory([{ agents: [row("2", new Date(2)), before] }, { agents: [after] }], new Map());
  expect(merged.map(({ id, lastActivityAt }) => [id, lastActivityAt.getTime()])).toEqual([
    ["1", 3],
    ["2", 2],
  ]);
  // The label given for a host replaces the one stored in the row, so a new name shows on pages
  // already fetched.
  expect(mergeAgentHistory([{ agents: [before] }], new Map([["s", "New"]]))[0]?.serverLabel).toBe("New");
});

test("each day has its heading, and none stands over nothing", () => {
  // Months count from 0, so this is 26 October, half past midnight in local time.
  const now = new Date(2026, 9, 26, 0, 30);
  // Each id says how many days ago the row is. The numbers lie on both sides of each limit: 7 is
  // still this week and 8 is not, 30 is still this month and 31 is older. The row at -1 lies in
  // the future and goes under today.
  const days = [-1, 0, 1, 2, 7, 8, 30, 31].map((ago) => row(`${ago}`, new Date(2026, 9, 26 - ago, 0, 1)));
  const shown = buildHistoryEntries(days, now).map((entry) =>
    entry.type === "header" ? entry.section : entry.agent.id,
  );
  expect(shown.join(" ")).toBe("today -1 0 yesterday 1 thisWeek 2 7 thisMonth 8 30 older 31");
});

/*
 * Counts how often `RepositoryRequests` reads an open request without checks, while a faked
 * `performance` clock moves on in rounds of 15 seconds. A second commit then has to start the same
 * pattern again.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ForgeConnection, RequestDetails } from "./forge-module.ts";
import { RepositoryRequests } from "./repository-requests.ts";

beforeEach(() => void vi.useFakeTimers({ toFake: ["performance"] }));
afterEach(() => void vi.useRealTimers());

function describe(headCommit: string): RequestDetails {
  const place = { project: "mara/supper", number: 1, headRefName: "bread" };
  const found = { ...place, state: "open" as const, headCommit, version: headCommit };
  return { found, status: { checksStatus: "none" }, isChanging: false, isWaitingToMerge: false } as RequestDetails;
}

test("after a push the first check is looked for at each round, though not for long where there is none", async () => {
  const readRequest = vi.fn<ForgeConnection["readRequest"]>();
  const findRequests = vi.fn<ForgeConnection["findRequests"]>();
  const forge = { findRequests, readRequest } as Partial<ForgeConnection> as ForgeConnection;
  const requests = new RepositoryRequests(forge, "mara/supper", () => {});
  for (const commit of ["first", "second"]) {
    readRequest.mockResolvedValue(describe(commit));
    findRequests.mockResolvedValue([describe(commit).found]);
    // Zero makes it ask now, so the new commit is in the list before the rounds begin.
    await requests.find("bread", { list: 0, changing: 0 });
    const readsByMinute: number[] = [];
    for (let minute = 0; minute < 5; minute += 1) {
      readRequest.mockClear();
      for (let round = 0; round < 4; round += 1) {
        const [found] = await requests.find("bread", { list: 60_000, changing: 10_000 });
        await requests.describe(found!, { list: 60_000, changing: 10_000 });
        vi.advanceTimersByTime(15_000);
      }
      readsByMinute.push(readRequest.mock.calls.length);
    }
    // Reads fall at 0, 15 and so on to 105 seconds, four in each of two minutes. The one at 120 is
    // no longer within two minutes of the commit's first sighting, so its answer counts as settled
    // and is kept.
    expect(readsByMinute).toEqual([4, 4, 1, 0, 0]);
  }
});

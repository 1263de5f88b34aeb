/*
 * Checks that ages and waiting times follow `steadyTime`, not the date. Both `Date` and
 * `performance` are faked, so a test can turn the date back while steady time runs on.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ForgeConnection, ForgeModule } from "./forge-module.ts";
import { ForgeSites } from "./forge-sites.ts";
import { RepositoryRequests } from "./repository-requests.ts";
import { SiteLine } from "./site-line.ts";

const hour = 60 * 60_000;
beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2035, 0), toFake: ["Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

test("what was heard while the host's clock was years ahead gets old all the same", async () => {
  const forge = { findRequests: vi.fn<ForgeConnection["findRequests"]>(async () => []) };
  const module = {
    forges: ["github"],
    findAccess: vi.fn<ForgeModule["findAccess"]>(async () => "unauthenticated"),
    connect: () => forge,
  };
  const requests = new RepositoryRequests(forge as unknown as ForgeConnection, "mara/supper", () => {});
  const sites = new ForgeSites([module as unknown as ForgeModule]);
  const ask = async () => {
    await requests.find("main", { list: hour, changing: hour });
    await sites.find("https://github.com/mara/supper.git");
  };
  await ask();
  // The date falls back nine years, then two hours pass. By the date, the first answers would lie
  // in the future and never seem older than an hour, and the second round would ask nobody.
  vi.setSystemTime(Date.UTC(2026, 0));
  vi.advanceTimersByTime(2 * hour);
  await ask();
  expect(forge.findRequests).toHaveBeenCalledTimes(2);
  expect(module.findAccess).toHaveBeenCalledTimes(2);
});

test("a site that wants peace for years is asked again after an hour", async () => {
  const line = new SiteLine("GitHub");
  // 10,000 hours are cut to one, hence "in 60 minutes". Exactly one hour later the line is open
  // again.
  line.leaveInPeace(10_000 * hour);
  await expect(line.run(async () => "there")).rejects.toThrow("in 60 minutes");
  vi.advanceTimersByTime(hour);
  expect(await line.run(async () => "there")).toBe("there");
});

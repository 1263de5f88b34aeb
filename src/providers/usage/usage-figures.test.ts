/*
 * Checks the texts, bars and tones made from usage reports, and the lookup of a provider's report.
 * The clock is frozen, so durations come out the same on each run.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ProviderUsageBalance, ProviderUsageWindow } from "@/protocol/provider-usage";
import { describeBalance, describeSource, describeWindow, matchProvider } from "./usage-figures";

const hour = 3_600_000;
/**
 * Reads the clock when called, so it has to run inside a test. The table below is built before
 * beforeEach sets the fake time, which is why its rows carry hours and not finished timestamps.
 */
const inHours = (hours: number) => new Date(Date.now() + hours * hour).toISOString();
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-01-01T00:00:00Z") }));
afterEach(() => void vi.useRealTimers());

// With 25 remaining, 100 - 25 gives 75, a warning. The 95 would derive "danger", but its own tone
// "ok" wins; 50 hours are cut to 2d.
test.each<[Partial<ProviderUsageWindow> & { inHours?: number }, string, string | undefined, number, string]>([
  [{ remainingPct: 25 }, "75%", undefined, 75, "warning"],
  [{ usedPct: 95, tone: "ok", inHours: 50 }, "95%", "resets 2d", 95, "ok"],
  [{ usedPct: 130 }, "100%", undefined, 100, "danger"],
  [{ usedPct: 90, inHours: 0 }, "90%", "resetting now", 90, "warning"],
  [{ resetsAt: "soon" }, "—", undefined, 0, "default"],
])("a window with %o reads %s", ({ inHours: hours, ...window }, value, suffix, pct, tone) => {
  const resetsAt = hours === undefined ? window.resetsAt : inHours(hours);
  const figure = describeWindow({ id: "w", label: "Week", ...window, resetsAt });
  expect([figure.value, figure.suffix?.text, figure.bar]).toEqual([value, suffix, { pct, tone }]);
});

test("a plan that runs out says when, in place of its reset", () => {
  const window = { id: "w", label: "Week", usedPct: 80, resetsAt: inHours(90), runsOutAt: inHours(3) };
  // The risk text needs both runsOutAt and shortfallPct. Without the shortfall, the same window
  // falls back to its reset, where 90 hours become 3d.
  expect(describeWindow({ ...window, shortfallPct: 5 }).suffix).toEqual({ text: "runs out 3h", isRisk: true });
  expect(describeWindow(window).suffix).toEqual({ text: "resets 3d", isRisk: false });
});

// Used is derived where it is missing: 1000 - 250 = 750, so 75%. A limit of 0 counts as no limit
// and gives no bar.
test.each<[Partial<ProviderUsageBalance>, string, number | undefined]>([
  [{ limit: 100, used: 30, unit: "usd" }, "$30.00 / $100.00", 30],
  [{ limit: 1000, remaining: 250, unit: "tokens" }, "750 / 1k", 75],
  [{ limit: 10, used: 20 }, "20 / 10", 100],
  [{ remaining: 12.5 }, "12.5 left", undefined],
  [{ limit: 0, used: 5 }, "5", undefined],
  [{ limit: 10 }, "— / 10", undefined],
  [{}, "—", undefined],
])("a balance with %o reads %s", (balance, value, pct) => {
  const figure = describeBalance({ id: "b", label: "Credit", unit: "credits", ...balance });
  expect([figure.value, figure.bar?.pct]).toEqual([value, pct]);
});

test("a report is found whatever its provider's letters, and says how old it is", () => {
  const usage = { providerId: "Claude", displayName: "Claude", status: "available", planLabel: null } as const;
  const report = { ...usage, windows: [], sourceLabel: "Account", fetchedAt: inHours(-2) };
  // The lookup ignores case, and a null id finds nothing.
  expect([matchProvider([report], "claude"), matchProvider([report], null)]).toEqual([report, undefined]);
  expect(describeSource(report)).toBe("Account · Updated 2h ago");
});

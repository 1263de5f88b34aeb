/*
 * Checks how a schedule turns into the state and text of its row, how the lists of several hosts
 * become one result, and how a creation ends when its answer is lost. The tests of state and text
 * work on one sample schedule, changed case by case, and on a fixed moment. The tests that fetch
 * put hand-made clients into the session store under a host id, and the code they call finds them
 * there. The last test also fills the cache of the shared query client, so what it stores before
 * each call decides the outcome.
 */
import { afterEach, expect, test, vi } from "vitest";
import { queryClient } from "@/base/query-client";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import type { HostConnectionStatus, HostRuntimeSnapshot } from "@/host-runtime/connection/host-runtime-snapshot";
import { i18n } from "@/i18n/i18n";
import { sessionStore } from "@/session/session-store";
import { fetchAggregatedSchedules, schedulesQueryKey, type AggregatedSchedule } from "./fetch-schedules";
import { agentKey, resolveSchedule, type ScheduleDisplayState } from "./resolve-schedule";
import { createSchedule } from "./schedule-changes";
import { buildMeta, describeFailure, describeNextRun } from "./schedule-row-text";

// Runs after a failed test as well, so a frozen clock can't leak into the tests after it.
afterEach(() => vi.useRealTimers());

const now = Date.parse("2026-03-01T12:00:00Z");
/**
 * A negative count gives a time ahead: minutesAgo(-60) is 13:00 where `now` is 12:00 UTC.
 */
const minutesAgo = (count: number) => new Date(now - count * 60_000).toISOString();
const config = { provider: "a", cwd: "/home/me/supper" };

/**
 * Unchanged, this is an active schedule that ran two hours ago and runs again in one. `change` is
 * spread last, so a field given there wins even when it is null.
 */
function describeSchedule(change: Partial<AggregatedSchedule> = {}): AggregatedSchedule {
  return {
    id: "1",
    name: null,
    prompt: "P",
    cadence: { type: "every", everyMs: 7_200_000 },
    target: { type: "new-agent", config },
    status: "active",
    createdAt: minutesAgo(3 * 24 * 60),
    updatedAt: minutesAgo(0),
    nextRunAt: minutesAgo(-60),
    lastRunAt: minutesAgo(120),
    pausedAt: null,
    expiresAt: null,
    maxRuns: null,
    serverId: "s",
    serverName: "Work laptop",
    ...change,
  };
}

/**
 * Without `as const` the type would widen to string and no longer fit the union of targets.
 */
const toAgent = (agentId: string) => ({ target: { type: "agent" as const, agentId } });
/**
 * An expiry at exactly `now` has already passed and outweighs "paused", while a date that can't be
 * read counts as no expiry. A missing agent outweighs "completed" only on a host whose agents are
 * loaded; on the host "late" the same schedule is just "finished".
 */
const cases: [Partial<AggregatedSchedule>, ScheduleDisplayState, string][] = [
  [{}, "active", "~/supper"],
  [{ status: "paused", expiresAt: minutesAgo(0) }, "expired", "~/supper"],
  [{ status: "paused", expiresAt: "some day" }, "paused", "~/supper"],
  [{ ...toAgent("gone"), status: "completed" }, "targetGone", "Agent unavailable"],
  [{ ...toAgent("gone"), status: "completed", serverId: "late" }, "finished", "Agent unavailable"],
  [toAgent("named"), "active", "Ask"],
  [toAgent("blank"), "active", "Untitled agent"],
];

test.each(cases)("%j is %s", (change, state, label) => {
  // The titles carry blanks on purpose: " Ask " is shown trimmed, and one of blanks alone counts
  // as no title.
  const agentsByKey = new Map([
    [agentKey("s", "named"), { title: " Ask ", provider: "a" }],
    [agentKey("s", "blank"), { title: " ", provider: "a" }],
  ]);
  const schedule = describeSchedule(change);
  // Only the agents of "s" count as loaded. Elsewhere a missing agent may just not have been
  // reported yet, so it must not be called gone.
  const agentDataLoaded = schedule.serverId === "s";
  // With no project names given, the label falls back to the shortened directory, "~/supper" for
  // "/home/me/supper".
  const surroundings = { now, agentsByKey, projectNameByCwd: new Map(), agentDataLoaded, t: i18n.t };
  const resolved = resolveSchedule(schedule, surroundings);
  expect(resolved).toMatchObject({ state, target: { label } });
  // Of the five states in the cases only these two are runnable; "expired", "targetGone" and
  // "finished" are ended.
  expect(resolved.bucket).toBe(["active", "paused"].includes(state) ? "runnable" : "ended");
});

// The unit is chosen before rounding, so 59.9 minutes stay "60m" and don't become "1h". Halves go
// up: 1.5 minutes give 2m, 90 minutes are 1.5 hours and give 2h, 36 hours are 1.5 days and give
// 2d. Less than a minute, or a time already past, is "soon".
test.each([
  [0.5, "Next run soon"],
  [-5, "Next run soon"],
  [1, "Next run in 1m"],
  [1.5, "Next run in 2m"],
  [59.9, "Next run in 60m"],
  [90, "Next run in 2h"],
  [36 * 60, "Next run in 2d"],
])("the next run in %d minutes", (wait, text) => {
  // `describeNextRun` is given no moment to compare with, so the clock itself has to stand still
  // at `now`.
  vi.useFakeTimers({ now });
  expect(describeNextRun(minutesAgo(-wait), i18n.t)).toBe(text);
});

test("a row says when it runs, and on which host where there are several", () => {
  vi.useFakeTimers({ now });
  const all = "Work laptop · Every 2 hours · Created 3d ago · Last run 2h ago · Next run in 1h";
  expect(buildMeta(i18n.t, describeSchedule(), "active", "Work laptop")).toBe(all);
  const fresh = describeSchedule({ lastRunAt: null });
  // The last argument, true for a single host, drops the host's name. A paused row leaves out the
  // next run although `nextRunAt` is set.
  expect(buildMeta(i18n.t, fresh, "paused", "Work laptop", true)).toBe("Every 2 hours · Created 3d ago · Never run");
  // No time and an unreadable one both give null, not a text with a broken number in it.
  expect([describeNextRun(null, i18n.t), describeNextRun("never", i18n.t)]).toEqual([null, null]);
});

// Only the first line with words in it is told: the leading line break is skipped and the hint
// left out. A failure without a message still gets its plain sentence, and a run that hasn't
// failed gives null.
test.each([
  ["failed", "\nfatal: no such branch\nhint: look again", "Last run failed: fatal: no such branch"],
  ["failed", null, "Last run failed"],
  ["running", null, null],
  ["succeeded", null, null],
] as const)("of a run that %s with %j it is told: %s", (status, error, text) => {
  const times = { scheduledFor: minutesAgo(1), startedAt: minutesAgo(1), endedAt: null };
  expect(describeFailure({ id: "r", ...times, status, agentId: null, output: null, error }, i18n.t)).toBe(text);
});

test("hosts that can't answer are named beside the schedules of the others, one that hangs in time", async () => {
  // A host's own answer doesn't say which host it is from. Both fields are taken off here and
  // expected again in the result, where the fetch has added them.
  const { serverId: _, serverName, ...schedule } = describeSchedule();
  const patiences: (number | undefined)[] = [];
  // A host can fail in two ways: "late" rejects the call, any other error comes back as text
  // within a normal answer. Both must end up in `hostErrors`.
  const answer = (schedules: object[], error: string | null = null) => ({
    scheduleList: async (_requestId: undefined, patience?: number) => {
      patiences.push(patience);
      if (error === "late") throw new Error("The host did not answer in time.");
      return { schedules, error };
    },
  });
  const clients = { good: answer([schedule]), hung: answer([], "late"), broken: answer([], "The disk is full.") };
  for (const [serverId, client] of Object.entries(clients)) {
    sessionStore.getState().initializeSession(serverId, client as unknown as DaemonClient);
  }
  // The hosts are listed in the order of the keys, and the expected `hostErrors` keep that order.
  const fetchFrom = (statuses: Record<string, HostConnectionStatus>) =>
    fetchAggregatedSchedules({
      hosts: Object.keys(statuses).map((serverId) => ({ serverId, serverName })),
      runtime: { getSnapshot: (serverId) => ({ connectionStatus: statuses[serverId] }) as HostRuntimeSnapshot },
    });
  vi.spyOn(console, "warn").mockReturnValue();
  // An offline host is named as failing without being asked. One that is still connecting is
  // neither asked nor named, and doesn't hold up the others.
  expect(
    await fetchFrom({ good: "online", hung: "online", broken: "online", away: "offline", next: "connecting" }),
  ).toEqual({
    status: "loaded",
    data: [{ ...schedule, serverId: "good", serverName }],
    hostErrors: ["hung", "broken", "away"].map((serverId) => ({ serverId, serverName })),
  });
  // Number(undefined) is NaN, and so is the maximum then, which fails the comparison. A call made
  // without a time limit is therefore caught here too.
  expect(Math.max(...patiences.map(Number))).toBeLessThan(10_000);
  // With no host online and one still on its way, the result is "connecting", not an empty list.
  expect(await fetchFrom({ away: "offline", next: "connecting" })).toEqual({ status: "connecting" });
  expect(await fetchFrom({})).toEqual({ status: "loaded", data: [], hostErrors: [] });
  // The ids are sorted, so the order of the hosts doesn't lead to a second cache entry.
  expect(schedulesQueryKey(["b", "a"])).toEqual(["schedules", "a|b"]);
});

test("a schedule whose answer was lost is made if the host has a new one like it", async () => {
  const old = describeSchedule();
  // This is the list known before the creation. It holds id "1", so finding that one on the host
  // proves nothing new was made.
  queryClient.setQueryData(schedulesQueryKey(["s"]), { status: "loaded", data: [old], hostErrors: [] });
  // `scheduleList` reads this object at each call, so the schedule pushed below shows up in the
  // next answer.
  const host = { isConnected: true, schedules: [old] };
  const client = {
    ...host,
    // Each creation loses its answer, so `createSchedule` can succeed only by finding the schedule
    // in the host's list.
    scheduleCreate: () => Promise.reject(new DaemonConnectionError("The line is gone")),
    scheduleList: async () => ({ schedules: host.schedules, error: null }),
  };
  sessionStore.getState().initializeSession("s", client as unknown as DaemonClient);
  const create = () =>
    createSchedule("s", { prompt: "P", cadence: old.cadence, target: { type: "new-agent", config } });
  // The host lists only the known "1", so the first error has to come through.
  await expect(create()).rejects.toThrow("The line is gone");
  // Another host has one of the same id.
  const elsewhere = { status: "loaded", data: [{ ...old, id: "2", serverId: "other" }], hostErrors: [] };
  // Known ids have to be kept apart by host. If this "2" counted for "s" as well, the new "2"
  // there would be taken for an old one.
  queryClient.setQueryData(schedulesQueryKey(["other"]), elsewhere);
  host.schedules.push({ ...old, id: "2" });
  // That this resolves is the check itself; a rejection would fail the test.
  await create();
});

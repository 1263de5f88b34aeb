import { mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { createDeferred } from "../../../src/base/deferred.ts";
import type { ScheduleCadence } from "../../../src/protocol/schedule-records.ts";
import { Schedules, type NewSchedule, type Obstacle, type RunEnd, type ScheduleRunner } from "./schedules.ts";

const minute = 60_000;
const succeeded: RunEnd = { status: "succeeded", output: "Done", error: null };
const target = { type: "new-agent" as const, config: { provider: "scripted", cwd: "/" } };

let home: string;
let begun: { prompt: string; time: string }[];
let obstacle: Obstacle | null;
let ended: Promise<RunEnd>;
let onFree: () => void;

const runner: ScheduleRunner = {
  findObstacle: () => obstacle,
  async begin({ prompt }) {
    begun.push({ prompt, time: new Date().toISOString() });
    return { agentId: null, workspaceId: null, ended };
  },
  followAgents(call) {
    onFree = call;
    return () => {};
  },
};

async function open(): Promise<Schedules> {
  const schedules = await Schedules.open(home);
  schedules.start(runner);
  return schedules;
}

const create = (schedules: Schedules, wanted: NewSchedule) => schedules.create(wanted).summary;

/** Everything but timers goes on by itself. */
async function passToNextTimer(): Promise<void> {
  vi.advanceTimersToNextTimer();
  for (let turn = 0; turn < 6; turn++) await Promise.resolve();
}

async function passTo(time: string): Promise<void> {
  setTimeout(() => {}, Date.parse(time) - Date.now());
  while (Date.now() < Date.parse(time)) await passToNextTimer();
}

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), "schedules-"));
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"], now: new Date("2026-01-01T00:00:00Z") });
  begun = [];
  obstacle = null;
  ended = Promise.resolve(succeeded);
});
afterEach(async () => {
  vi.useRealTimers();
  await rm(home, { recursive: true });
});

test("through a year in three time zones, every due time brings one run, when it was said to be", async () => {
  const plans = [
    { timezone: "Europe/Berlin", expression: "30 2 * * *", isDue: (time: string) => time.endsWith("02:30") },
    // Half an hour is what its clocks change by.
    {
      timezone: "Australia/Lord_Howe",
      expression: "*/30 1-2 * * *",
      isDue: (time: string) => /0[12]:[03]0$/.test(time),
    },
    {
      timezone: "America/New_York",
      expression: "5/10 9 * * 1-5",
      isDue: (time: string) => /^(?!S).*09:05$/.test(time),
    },
  ];
  const schedules = await open();
  const saidTimes = new Map<string, string[]>();
  for (const { isDue: _, ...cadence } of plans) {
    schedules.create({ prompt: cadence.timezone, cadence: { type: "cron", ...cadence }, target });
    saidTimes.set(cadence.timezone, []);
  }
  const end = Date.parse("2027-01-01T00:00:00Z");
  while (Date.now() < end) {
    for (const { prompt, nextRunAt } of schedules.summaries) {
      const said = saidTimes.get(prompt)!;
      if (nextRunAt !== said.at(-1)) said.push(nextRunAt!);
    }
    // The machine sleeps until the minute before the next one: to see every minute pass would take seconds.
    const next = Math.min(...schedules.summaries.map(({ nextRunAt }) => Date.parse(nextRunAt!)));
    vi.setSystemTime(Math.max(Date.now(), Math.min(next - minute, end)));
    await passToNextTimer();
  }
  for (const { timezone, isDue } of plans) {
    const clock = new Intl.DateTimeFormat("en-GB", {
      timeZone: timezone,
      weekday: "short",
      month: "short",
      day: "numeric",
      hour: "2-digit",
      minute: "2-digit",
    });
    // What the clock on the wall shows twice in autumn counts once.
    const seen = new Set<string>();
    const expected = [];
    for (let time = Date.parse("2026-01-01T00:05:00Z"); time < end; time += 5 * minute) {
      const shown = clock.format(time);
      if (!seen.has(shown) && isDue(shown)) expected.push(new Date(time).toISOString());
      seen.add(shown);
    }
    // In spring the clock skips 02:30 in Berlin, and 02:00 on Lord Howe Island, where the next run is due at the end of
    // that gap anyway.
    if (timezone === "Europe/Berlin") expected.push("2026-03-29T01:00:00.000Z");
    const times = begun.filter(({ prompt }) => prompt === timezone).map(({ time }) => time);
    expect(times).toEqual(expected.toSorted());
    expect(saidTimes.get(timezone)!.slice(0, times.length)).toEqual(times);
  }
}, 60_000);

test.each<[string, ScheduleCadence, string]>([
  ["an unknown zone", { type: "cron", expression: "0 9 * * *", timezone: "Europe/Atlantis" }, "Atlantis"],
  ["a malformed expression", { type: "cron", expression: "61 * * * *" }, "Invalid cron minute value"],
  ["the 31st of February", { type: "cron", expression: "0 9 31 2 *" }, "never"],
  ["every second", { type: "every", everyMs: 1000 }, "once a minute"],
])("%s is refused, also as a change", async (_, cadence, message) => {
  const schedules = await open();
  expect(() => schedules.create({ prompt: "a", cadence, target })).toThrow(message);
  expect(schedules.summaries).toEqual([]);
  const { id } = create(schedules, { prompt: "a", cadence: { type: "every", everyMs: minute }, target });
  expect(() => schedules.update(id, { cadence })).toThrow(message);
});

const everyTenMinutes = { cadence: { type: "every" as const, everyMs: 10 * minute }, target };

test("times missed while the daemon was away bring one run, and a run that it cut off has failed", async () => {
  const schedules = await open();
  ended = new Promise(() => {});
  const { id } = create(schedules, { prompt: "a", ...everyTenMinutes });
  await passTo("2026-01-01T00:11:00Z");
  await schedules.close();
  vi.setSystemTime("2026-01-03T12:34:00Z");
  ended = Promise.resolve(succeeded);
  const later = await open();
  await passTo("2026-01-03T12:35:00Z");
  expect(begun.map(({ time }) => time)).toEqual(["2026-01-01T00:10:00.000Z", "2026-01-03T12:34:00.000Z"]);
  expect(later.get(id).stored).toMatchObject({
    nextRunAt: "2026-01-03T12:40:00.000Z",
    runs: [
      { status: "failed", error: expect.stringContaining("restarted") },
      { status: "succeeded", output: "Done", scheduledFor: "2026-01-01T00:20:00.000Z" },
    ],
  });
});

test("schedules go on whose clock was years ahead for a minute, also one that had expired by it", async () => {
  const schedules = await open();
  const expiresAt = "2027-01-01T00:00:00Z";
  const ids = [{}, { expiresAt }].map((limit) => create(schedules, { prompt: "a", ...everyTenMinutes, ...limit }).id);
  await passTo("2026-01-01T00:15:00Z");
  vi.setSystemTime("2030-01-01T00:00:00Z");
  await passTo("2030-01-01T00:01:00Z");
  vi.setSystemTime("2026-01-01T00:17:00Z");
  await passTo("2026-01-01T00:29:00Z");
  for (const id of ids) {
    const { status, runs } = schedules.get(id).stored;
    expect([status, runs.at(-1)?.startedAt]).toEqual(["active", expect.stringContaining("2026-01-01T00:2")]);
  }
});

test("what came due while the machine slept runs within a minute of its waking", async () => {
  const schedules = await open();
  const cadence = { type: "cron" as const, expression: "0 3 * * *", timezone: "UTC" };
  create(schedules, { prompt: "a", cadence, target });
  await passTo("2026-01-01T01:30:20Z");
  vi.setSystemTime("2026-01-01T07:12:00Z"); // Its timers have stood still meanwhile.
  await passTo("2026-01-01T07:13:00Z");
  expect(begun).toHaveLength(1);
});

test("limits count every run, and a higher one goes on", async () => {
  const schedules = await open();
  const { id } = create(schedules, { prompt: "a", ...everyTenMinutes, maxRuns: 2 });
  await schedules.runOnce(id);
  await passTo("2026-01-01T01:00:00Z");
  expect(schedules.get(id).stored).toMatchObject({ status: "completed", nextRunAt: null, runs: [{}, {}] });
  await expect(schedules.runOnce(id)).rejects.toThrow("all of its runs");
  expect(schedules.update(id, { maxRuns: 3 }).summary).toMatchObject({
    status: "active",
    nextRunAt: expect.any(String),
  });
  await passTo("2026-01-01T02:00:00Z");
  expect(schedules.update(id, { maxRuns: null, expiresAt: "2026-01-01T02:15:00Z" }).summary.status).toBe("active");
  await passTo("2026-01-01T03:00:00Z");
  expect(schedules.get(id).stored).toMatchObject({ status: "completed", runs: [{}, {}, {}, {}] });
});

test("of many runs the latest are kept and all count, also in files from before they were counted", async () => {
  const schedules = await open();
  const { id } = create(schedules, { prompt: "a", cadence: { type: "every", everyMs: minute }, target, maxRuns: 205 });
  await passTo("2026-01-01T00:03:00Z");
  await schedules.close();
  const path = join(home, "schedules", `${id}.jsonl`);
  await writeFile(path, (await readFile(path, "utf8")).replaceAll(/,"runCount":\d+/g, ""));
  const later = await open();
  await passTo("2026-01-01T03:20:00Z");
  await later.close();
  const latest = await open();
  expect(latest.get(id).runs).toHaveLength(100);
  await passTo("2026-01-02T00:00:00Z");
  expect(begun).toHaveLength(205);
  expect(latest.get(id).summary.status).toBe("completed");
  expect(latest.get(id).runs.at(-1)?.scheduledFor).toBe("2026-01-01T03:25:00.000Z");
});

test("nothing runs while the schedule is paused, its last run is at work, or its agent is", async () => {
  const schedules = await open();
  const { id } = create(schedules, { prompt: "a", ...everyTenMinutes });
  schedules.pause(id);
  await passTo("2026-01-01T00:30:00Z");
  expect(begun).toEqual([]);
  const run = createDeferred<RunEnd>();
  ended = run.promise;
  schedules.resume(id);
  await passTo("2026-01-01T01:05:00Z");
  expect(begun).toHaveLength(1);
  expect(schedules.get(id).summary).toMatchObject({ status: "active", nextRunAt: null });
  run.resolve(succeeded);
  ended = Promise.resolve(succeeded);
  obstacle = { kind: "busy", message: "at work" };
  await passTo("2026-01-01T01:35:00Z");
  expect(begun).toHaveLength(1);
  await expect(schedules.runOnce(id)).rejects.toThrow("at work");
  obstacle = null;
  onFree();
  expect(begun).toHaveLength(2);
  obstacle = { kind: "gone", message: "gone" };
  onFree();
  expect(schedules.get(id).stored).toMatchObject({ status: "completed", nextRunAt: null });
});

import { mkdir, readdir } from "node:fs/promises";
import { join } from "node:path";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { newId } from "../../../src/base/random.ts";
import type { ScheduleRun, ScheduleSummary } from "../../../src/protocol/schedule-records.ts";
import { checkCadence } from "./next-run.ts";
import { Schedule } from "./schedule.ts";

/** How a run ended, and what there is to say of it. */
export type RunEnd = Pick<ScheduleRun, "output" | "error"> & { status: "succeeded" | "failed" };

export interface BegunRun extends Pick<ScheduleRun, "agentId" | "workspaceId"> {
  /** Never fails. */
  ended: Promise<RunEnd>;
}

/** Why an agent can't be told anything now. One that is "away" may come back, and "gone" is for good. */
export interface Obstacle {
  kind: "busy" | "away" | "gone";
  message: string;
}

/** Writes down the workspace that a run is about to make, so that it is found when the daemon ends before it has an agent. */
export type NoteWorkspace = (workspaceId: string) => void;

/** Carries the runs out. */
export interface ScheduleRunner {
  findObstacle(schedule: ScheduleSummary): Obstacle | null;
  /** Resolves when the agent has its prompt. One that is there already has it when the call comes back. */
  begin(schedule: ScheduleSummary, note: NoteWorkspace): Promise<BegunRun>;
  /** Calls back when an agent may have become free. Gives back what ends it. */
  followAgents(call: () => void): () => void;
}

export type NewSchedule = Pick<ScheduleSummary, "prompt" | "cadence" | "target"> &
  Partial<Pick<ScheduleSummary, "name" | "maxRuns" | "expiresAt">>;
export type ScheduleChange = Partial<
  Pick<ScheduleSummary, "name" | "prompt" | "cadence" | "target" | "maxRuns" | "expiresAt">
>;

/** In milliseconds. No timer knows that the machine has slept, so that the clock is looked at now and then. */
const longestSleep = 60_000;

/** Prompts that agents get at set times, whether any client is there or not. */
export class Schedules {
  /** The runs that were at work when the daemon ended. */
  readonly cutOff: ScheduleRun[] = [];
  readonly #folder: string;
  readonly #schedules = new Map<string, Schedule>();
  readonly #beginning = new Set<Promise<void>>();
  #timer: NodeJS.Timeout | undefined;
  /** A clock that shows less than this has been set back, perhaps while the daemon was away. */
  #lastLook = Infinity;
  /** Nothing while no run may begin. */
  #runner: ScheduleRunner | undefined;
  #unfollow = () => {};

  static async open(home: string): Promise<Schedules> {
    const schedules = new Schedules(join(home, "schedules"));
    await mkdir(schedules.#folder, { recursive: true });
    const files = (await readdir(schedules.#folder)).filter((name) => name.endsWith(".jsonl"));
    for (const name of files) {
      try {
        const schedule = Schedule.open(join(schedules.#folder, name));
        if (!schedule) continue;
        schedules.#schedules.set(schedule.summary.id, schedule);
        const cutOff = schedule.runs.filter(({ status }) => status === "running");
        schedules.cutOff.push(...cutOff);
        for (const run of cutOff) schedule.changeRun(endByRestart(run));
      } catch (error) {
        // One damaged schedule must not keep the others from starting.
        console.error(`[Schedules] ${name} could not be opened:`, error);
      }
    }
    return schedules;
  }

  private constructor(folder: string) {
    this.#folder = folder;
  }

  get summaries(): ScheduleSummary[] {
    return [...this.#schedules.values()].map(({ summary }) => summary);
  }

  /** Throws when there is no such schedule. */
  get(id: string): Schedule {
    const schedule = this.#schedules.get(id);
    if (!schedule) throw new Error("This host has no such schedule.");
    return schedule;
  }

  create({ name = null, maxRuns = null, expiresAt = null, ...wanted }: NewSchedule): Schedule {
    const now = new Date();
    checkCadence(wanted.cadence, now);
    const id = newId();
    const createdAt = now.toISOString();
    const times = { createdAt, updatedAt: createdAt, nextRunAt: null, lastRunAt: null, pausedAt: null };
    const limits = { maxRuns, expiresAt: readTime(expiresAt) };
    const summary = { id, name: name?.trim() || null, ...wanted, ...limits, ...times, status: "active" as const };
    const schedule = Schedule.create(join(this.#folder, `${id}.jsonl`), summary);
    this.#schedules.set(id, schedule);
    schedule.plan(now);
    this.check();
    return schedule;
  }

  update(id: string, change: ScheduleChange): Schedule {
    const schedule = this.get(id);
    const now = new Date();
    const { summary, nextDue } = schedule;
    if (change.cadence) checkCadence(change.cadence, now);
    const expiresAt = change.expiresAt === undefined ? summary.expiresAt : readTime(change.expiresAt);
    schedule.change({ ...change, expiresAt, updatedAt: now.toISOString() });
    // Another prompt doesn't start an interval anew.
    const isPlanned = nextDue !== null && !change.cadence && !schedule.findEnd(now);
    const isBeforeExpiry = !expiresAt || (nextDue ?? "") < expiresAt;
    if (summary.status !== "paused" && !(isPlanned && isBeforeExpiry)) schedule.plan(now);
    this.check();
    return schedule;
  }

  pause(id: string): Schedule {
    const schedule = this.get(id);
    if (schedule.summary.status === "completed") throw new Error("This schedule has ended.");
    const now = new Date().toISOString();
    schedule.change({ status: "paused", pausedAt: now, updatedAt: now, nextRunAt: null });
    return schedule;
  }

  resume(id: string): Schedule {
    const schedule = this.get(id);
    if (schedule.summary.status !== "paused") return schedule;
    const now = new Date();
    schedule.change({ pausedAt: null, updatedAt: now.toISOString() });
    schedule.plan(now);
    this.check();
    return schedule;
  }

  /** Its agents stay, also one that is at work for it. */
  async delete(id: string): Promise<void> {
    const schedule = this.get(id);
    this.#schedules.delete(id);
    await schedule.remove();
  }

  /** Resolves when a run has begun, besides those that are due. */
  async runOnce(id: string): Promise<Schedule> {
    const schedule = this.get(id);
    const now = new Date();
    const runner = this.#runner;
    if (!runner) throw new Error("This host is about to end.");
    const obstacle = schedule.findEnd(now) ?? runner.findObstacle(schedule.summary)?.message;
    if (obstacle) throw new Error(obstacle);
    await this.#begin(runner, schedule, now);
    return schedule;
  }

  /** From now on what is due runs. What was due while the daemon was away runs once. */
  start(runner: ScheduleRunner): void {
    this.#runner = runner;
    this.#unfollow = runner.followAgents(() => this.check());
    this.check();
  }

  /** Begins what is due, and wakes up again in time for the next. */
  check(): void {
    const runner = this.#runner;
    if (!runner) return;
    const now = new Date();
    const isClockNew = now.getTime() < this.#lastLook;
    this.#lastLook = now.getTime();
    for (const schedule of this.#schedules.values()) {
      try {
        if (isClockNew) schedule.correctPlan(now);
        this.#runIfDue(runner, schedule, now);
      } catch (error) {
        console.error(`[Schedules] ${schedule.summary.id}:`, error);
      }
    }
    const waits = [...this.#schedules.values()].flatMap(({ nextDue }) =>
      nextDue ? Date.parse(nextDue) - now.getTime() : [],
    );
    clearTimeout(this.#timer);
    if (waits.length === 0) return;
    // Those that are due by now wait for an agent, which will be told of.
    const wait = Math.min(longestSleep, ...waits.filter((time) => time > 0));
    this.#timer = setTimeout(() => this.check(), wait);
  }

  /** Begins nothing more, and resolves when nothing is about to. */
  async close(): Promise<void> {
    this.#runner = undefined;
    this.#unfollow();
    clearTimeout(this.#timer);
    await Promise.all(this.#beginning);
  }

  #runIfDue(runner: ScheduleRunner, schedule: Schedule, now: Date): void {
    const { summary, nextDue } = schedule;
    if (summary.status !== "active" || !nextDue) return;
    const due = new Date(nextDue);
    const obstacle = runner.findObstacle(summary);
    if (obstacle?.kind === "gone") return schedule.change({ status: "completed", nextRunAt: null });
    if (due > now) return;
    if (schedule.findEnd(now) || schedule.isRunning || obstacle?.kind === "away") return schedule.plan(now, due);
    // Its agent is at other work, and is told as soon as that is done.
    if (obstacle) return;
    this.#begin(runner, schedule, now, due).catch((error: unknown) => {
      console.warn(`[Schedules] ${schedule.summary.id}: ${toErrorMessage(error)}`);
    });
  }

  /** Fails when the run could not begin. It stands among the others all the same. */
  #begin(runner: ScheduleRunner, schedule: Schedule, now: Date, due?: Date): Promise<void> {
    const beginning = this.#carryOut(runner, schedule, now, due);
    const settled = beginning.catch(() => {}).finally(() => this.#beginning.delete(settled));
    this.#beginning.add(settled);
    return beginning;
  }

  async #carryOut(runner: ScheduleRunner, schedule: Schedule, now: Date, due?: Date): Promise<void> {
    const nothingYet = { endedAt: null, agentId: null, workspaceId: null, output: null, error: null };
    const times = { scheduledFor: (due ?? now).toISOString(), startedAt: now.toISOString() };
    let run: ScheduleRun = { id: newId(), ...times, status: "running", ...nothingYet };
    const change = (news: Partial<ScheduleRun>) => {
      run = { ...run, ...news };
      if (this.#schedules.get(schedule.summary.id) === schedule) schedule.changeRun(run);
    };
    const end = (how: RunEnd) => change({ ...how, endedAt: new Date().toISOString() });
    schedule.beginRun(run, due !== undefined);
    try {
      const { ended, ...place } = await runner.begin(schedule.summary, (workspaceId) => change({ workspaceId }));
      void ended.then(end).catch((error: unknown) => console.error(`[Schedules] ${schedule.summary.id}:`, error));
      change(place);
    } catch (error) {
      end({ status: "failed", output: null, error: toErrorMessage(error) });
      throw error;
    }
  }
}

function endByRestart(run: ScheduleRun): ScheduleRun {
  const error = "The host was restarted during this run.";
  return { ...run, status: "failed", endedAt: new Date().toISOString(), error };
}

function readTime(text: string | null): string | null {
  if (text === null) return null;
  const time = new Date(text);
  if (Number.isNaN(time.getTime())) throw new Error(`"${text}" is no time at which a schedule could end.`);
  return time.toISOString();
}

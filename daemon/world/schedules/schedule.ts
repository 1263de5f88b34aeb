import { rm } from "node:fs/promises";
import { z } from "zod";
import {
  ScheduleRunSchema,
  ScheduleSummarySchema,
  type ScheduleRun,
  type ScheduleSummary,
  type StoredSchedule,
} from "../../../src/protocol/schedule-records.ts";
import { LineFile } from "../line-file.ts";
import { findNextRun } from "./next-run.ts";

/** With the number of all runs. Older files lack it: they have a line of each. */
const StateSchema = ScheduleSummarySchema.extend({ runCount: z.int().min(0).optional() });
/** A run has a line when it begins and others as it goes on; of the schedule and of each run the last one holds. */
const LineSchema = z.union([ScheduleRunSchema, StateSchema]);

/** So many runs are remembered. */
const KEPT_RUNS = 100;
/** By so much a plan may be later than its cadence says, in milliseconds: a clock is often a little wrong. */
const longestDelay = 86_400_000;
/** A start rewrites only what is longer. */
const MOST_LINES = 10 * KEPT_RUNS;

/** A schedule with its latest runs, in a file of its own. */
export class Schedule {
  readonly #path: string;
  readonly #file: LineFile<typeof LineSchema>;
  readonly #runs: Map<string, ScheduleRun>;
  /** With those that are forgotten. */
  #runCount: number;
  #summary: ScheduleSummary;

  /** Nothing when the file is empty: its schedule has never been there. */
  static open(path: string): Schedule | undefined {
    const file = new LineFile(path, LineSchema);
    const { entries } = file.read();
    let summary: ScheduleSummary | undefined;
    const runs = new Map<string, ScheduleRun>();
    let runCount = 0;
    for (const line of entries) {
      if ("scheduledFor" in line) {
        if (!runs.has(line.id)) runCount += 1;
        runs.set(line.id, line);
      } else {
        ({ runCount = runCount, ...summary } = line);
      }
    }
    if (!summary) return undefined;
    const schedule = new Schedule(path, file, summary, runs, runCount);
    if (entries.length > MOST_LINES) schedule.#forgetOldRuns();
    return schedule;
  }

  static create(path: string, summary: ScheduleSummary): Schedule {
    const file = new LineFile(path, LineSchema);
    file.replace([summary]);
    return new Schedule(path, file, summary);
  }

  private constructor(
    path: string,
    file: LineFile<typeof LineSchema>,
    summary: ScheduleSummary,
    runs = new Map<string, ScheduleRun>(),
    runCount = 0,
  ) {
    this.#path = path;
    this.#file = file;
    this.#summary = summary;
    this.#runs = runs;
    this.#runCount = runCount;
  }

  /** As it is told. A run at work, which may hang or wait for an answer, keeps all later ones from beginning. */
  get summary(): ScheduleSummary {
    return this.isRunning ? { ...this.#summary, nextRunAt: null } : this.#summary;
  }

  /** When it comes due next, whatever a run is at. */
  get nextDue(): string | null {
    return this.#summary.nextRunAt;
  }

  /** The latest ones, the oldest first. */
  get runs(): ScheduleRun[] {
    return [...this.#runs.values()];
  }

  get stored(): StoredSchedule {
    return { ...this.summary, runs: this.runs };
  }

  get isRunning(): boolean {
    return this.runs.some(({ status }) => status === "running");
  }

  /** Why there can be no more runs. */
  findEnd(now: Date, runCount = this.#runCount): string | null {
    const { expiresAt, maxRuns } = this.#summary;
    if (expiresAt && Date.parse(expiresAt) <= now.getTime()) return "This schedule has expired.";
    return maxRuns !== null && runCount >= maxRuns ? "This schedule has had all of its runs." : null;
  }

  /** Throws when it can't be written. Then nothing has changed. */
  change(change: Partial<ScheduleSummary>): void {
    const summary = { ...this.#summary, ...change };
    this.#file.append([{ ...summary, runCount: this.#runCount }]);
    this.#summary = summary;
  }

  /** Settles when the next run is due, or that there is none. `lastDue` is a time that has come or passed. */
  plan(now: Date, lastDue?: Date): void {
    this.change(this.#findPlan(now, lastDue));
  }

  /** For a clock that was wrong: what has been settled by it may be years away, and is settled anew. */
  correctPlan(now: Date): void {
    const { status, nextRunAt, expiresAt } = this.#summary;
    if (status === "paused") return;
    const plan = this.#findPlan(now);
    // The schedule may also have expired by that clock.
    const planned = nextRunAt ?? (expiresAt && "9999");
    if (plan.nextRunAt && planned && Date.parse(planned) - Date.parse(plan.nextRunAt) > longestDelay) this.change(plan);
  }

  /**
   * Writes down a run that is about to begin. Where its time had come, the next one is settled in the same breath, so
   * that no time ever brings two runs.
   */
  beginRun(run: ScheduleRun, isDue: boolean): void {
    const now = new Date(run.startedAt);
    const runCount = this.#runCount + 1;
    const isPlanned = isDue || this.findEnd(now, runCount);
    const plan = isPlanned ? this.#findPlan(now, new Date(run.scheduledFor), runCount) : {};
    const summary = { ...this.#summary, ...plan, lastRunAt: run.startedAt };
    this.#file.append([run, { ...summary, runCount }]);
    this.#summary = summary;
    this.#runCount = runCount;
    this.#runs.set(run.id, run);
    if (this.#runs.size >= 2 * KEPT_RUNS) this.#forgetOldRuns();
  }

  /** Writes down how it went on. Where the disk is full it has gone on all the same, and the next run can begin. */
  changeRun(run: ScheduleRun): void {
    this.#runs.set(run.id, run);
    this.#file.append([run]);
  }

  #findPlan(now: Date, lastDue?: Date, runCount?: number): Pick<ScheduleSummary, "status" | "nextRunAt"> {
    const { cadence, expiresAt } = this.#summary;
    const next = this.findEnd(now, runCount) ? null : findNextRun(cadence, now, lastDue);
    const isInTime = next && (!expiresAt || next.getTime() < Date.parse(expiresAt));
    return isInTime ? { status: "active", nextRunAt: next.toISOString() } : { status: "completed", nextRunAt: null };
  }

  /** Also shortens the file, by whatever newer lines have replaced. */
  #forgetOldRuns(): void {
    for (const { id, status } of this.runs.slice(0, -KEPT_RUNS)) if (status !== "running") this.#runs.delete(id);
    try {
      // The count comes last: runs before it are part of it.
      this.#file.replace([...this.#runs.values(), { ...this.#summary, runCount: this.#runCount }]);
    } catch (error) {
      console.warn(`[Schedules] ${this.#path} stays longer than it need be:`, error);
    }
  }

  async remove(): Promise<void> {
    await rm(this.#path, { force: true });
  }
}

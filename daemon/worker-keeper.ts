import { fork, type ChildProcess } from "node:child_process";
import { join } from "node:path";
import { toErrorMessage } from "../src/base/error-message.ts";
import type { UpdatePhase } from "./sessions/daemon-facts.ts";

/** A worker that ends with this wants another in its place: after an update, or when asked to restart. */
export const restartCode = 75;

/** The same, for the version that has just been installed. */
export const updatedCode = 76;

/** A start ends with this where no other version could start either. */
export const refusedCode = 77;

/** For what is new in memory, in megabytes. Left to itself, Node gives it several times as much. */
export const workerFlags = ["--max-semi-space-size=8"];

/** What else the keeper does for its worker when that asks for it. */
export type KeeperService = "prepare" | "update";

/** What a worker says to its keeper. Either may be of a newer version than the other, so these stay as they are. */
export type WorkerNews =
  | { kind: "ready" }
  /** A program of the worker's leads this process group, or no longer does. */
  | { kind: "group"; id: number; isThere: boolean }
  | { kind: KeeperService };

/** What a keeper says to the worker that has asked it for something. */
export interface KeeperNews {
  service: KeeperService;
  answer:
    | { kind: "phase"; phase: UpdatePhase }
    | { kind: "done"; version: string }
    | { kind: "failed"; reason: string };
}

/** What can be done for the daemon's own program between two workers, where it runs from a checkout. */
export interface Upkeep {
  /**
   * Installs and builds what the checkout holds by now, and gives its version. With `isTried`, also starts it once
   * beside the worker that is to make room for it. Fails with the reason.
   */
  prepare(isTried: boolean): Promise<string>;
  /** Whether a newer version can be fetched at all. */
  readonly canUpdate: boolean;
  /** Fetches it, and prepares it as above. When it fails, everything is as before. */
  update(tell: (phase: UpdatePhase) => void): Promise<string>;
  /** A worker starts with what the checkout holds. Says whether a version that has proven itself could come back for it. */
  begin(): boolean;
  /** What began last has proven itself. */
  keep(): Promise<void>;
  /**
   * What began last has not: the version that has comes back, unless it is the same, or somebody works on these files.
   * `problem` is for people. Says whether it came back.
   */
  goBack(problem: string): Promise<boolean>;
}

/** In milliseconds, before a worker that broke down gets a successor. Each time it takes twice as long. */
const shortestRest = 1000;
const longestRest = 300_000;
/** A worker that has held out for so long begins that count anew. */
const steadyTime = 600_000;
/** Whatever a new version meets in the host's data, it has met after so long. */
const provingTime = 60_000;
/** How long a new version may take until it is ready. It may have a large host's records to go through. */
const longestStart = 180_000;

/** What ends a worker is no fault of its version where no other would start either, or where it was killed at work. */
function findFault(wasReady: boolean, code: number | null, signal: NodeJS.Signals | null): string | undefined {
  if (code === refusedCode) return undefined;
  if (!wasReady) return "It did not start";
  return signal === "SIGKILL" ? undefined : "It broke down";
}

/** Where nobody reads the log any more, whatever is written there would end the process. */
export function outliveLog(): void {
  for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});
}

/** Keeps one worker running, and ends with it. One that breaks down, or is killed, gets a successor. */
export class WorkerKeeper {
  readonly #upkeep: Upkeep | undefined;
  /** Those that a worker leaves behind when it is killed. */
  readonly #groups = new Set<number>();
  #worker: ChildProcess | undefined;
  #isEnding = false;
  #hasBeenReady = false;
  /** To a version that has proven itself, from the one that runs. */
  #canGoBack = false;
  #breakdowns = 0;
  /** What is done to the checkout, one thing after the other. Never fails. */
  #service = Promise.resolve();

  constructor(upkeep?: Upkeep) {
    this.#upkeep = upkeep;
    outliveLog();
    // The terminal sends the second one to the worker as well, which minds only the first that comes.
    for (const signal of ["SIGTERM", "SIGINT"] as const) process.once(signal, () => this.#end());
  }

  start(): void {
    const services: KeeperService[] = this.#upkeep ? ["prepare"] : [];
    if (this.#upkeep?.canUpdate) services.push("update");
    this.#canGoBack = this.#upkeep?.begin() ?? false;
    const execArgv = [...process.execArgv, ...workerFlags];
    let worker: ChildProcess;
    try {
      worker = fork(join(import.meta.dirname, "worker.ts"), services, { execArgv });
    } catch (error) {
      return this.#goOnAfter(toErrorMessage(error)); // The machine may be short of memory.
    }
    this.#worker = worker;
    let readyAt: number | undefined;
    /** Runs until it has to be ready, and then until it has proven itself. */
    let clock = this.#canGoBack ? setTimeout(() => worker.kill("SIGKILL"), longestStart) : undefined;
    worker.on("message", (news: WorkerNews) => {
      if (news.kind === "ready") {
        readyAt = performance.now();
        this.#hasBeenReady = true;
        clearTimeout(clock);
        clock = setTimeout(() => (this.#service = this.#service.then(() => this.#keepVersion())), provingTime);
      } else if (news.kind === "group") this.#groups[news.isThere ? "add" : "delete"](news.id);
      else this.#service = this.#service.then(() => this.#serve(worker, news.kind));
    });
    worker.on("error", (error) => {
      if (worker.pid === undefined) this.#goOnAfter(error.message, "It did not start");
    });
    worker.on("exit", (code, signal) => {
      this.#worker = undefined;
      clearTimeout(clock);
      this.#endGroups();
      if (readyAt !== undefined && performance.now() - readyAt > steadyTime) this.#breakdowns = 0;
      const wantsSuccessor = code === restartCode || code === updatedCode;
      if (code === updatedCode) delete process.env["RUVAK_OLDER_VERSION"];
      const fault = findFault(readyAt !== undefined, code, signal);
      if (wantsSuccessor && !this.#isEnding) this.start();
      // Also where something is still being prepared: that ends with this process.
      else if (this.#isEnding || code === 0 || !this.#canGoOn(fault)) process.exit(code ?? 1);
      else this.#goOnAfter(signal ?? `exit code ${code}`, fault);
    });
  }

  #end(): void {
    this.#isEnding = true;
    if (this.#worker) this.#worker.kill();
    else process.exit(); // It waits to start again, or prepares for that.
  }

  /** What keeps a first start from succeeding would keep the next from it as well, unless that is of another version. */
  #canGoOn(fault: string | undefined): boolean {
    return this.#hasBeenReady || (this.#canGoBack && fault !== undefined);
  }

  /** `fault` is that of the version, if it may be one. */
  #goOnAfter(reason: string, fault?: string): void {
    if (!this.#canGoOn(fault)) {
      console.error(`The daemon could not start: ${reason}`);
      process.exit(1);
    }
    const rest = Math.min(shortestRest * 2 ** this.#breakdowns, longestRest);
    this.#breakdowns += 1;
    console.error(`The daemon broke down (${reason}). It starts again in ${rest / 1000} s.`);
    setTimeout(() => (this.#service = this.#service.then(() => this.#startAgain(fault))), rest);
  }

  /** The checkout may have changed since the last start. Where that can't be prepared, it is tried as it is. */
  async #startAgain(fault: string | undefined): Promise<void> {
    this.#endGroups(); // What was said of them may have come after the end.
    try {
      const isBack = fault !== undefined && (await this.#upkeep?.goBack(fault));
      if (!isBack) await this.#upkeep?.prepare(false);
    } catch (error) {
      console.error(toErrorMessage(error));
    }
    this.start();
  }

  async #keepVersion(): Promise<void> {
    try {
      await this.#upkeep?.keep();
    } catch (error) {
      console.warn("[Update]", error);
    }
  }

  async #serve(worker: ChildProcess, service: KeeperService): Promise<void> {
    const tell = (answer: KeeperNews["answer"]) => {
      if (worker.connected) worker.send({ service, answer } satisfies KeeperNews);
    };
    try {
      if (!this.#upkeep) throw new Error("This host does not look after its own program.");
      const version =
        service === "update"
          ? await this.#upkeep.update((phase) => tell({ kind: "phase", phase }))
          : await this.#upkeep.prepare(true);
      tell({ kind: "done", version });
    } catch (error) {
      tell({ kind: "failed", reason: toErrorMessage(error) });
    }
  }

  #endGroups(): void {
    for (const id of this.#groups) {
      try {
        process.kill(-id, "SIGKILL");
      } catch {
        // No process of the group is left.
      }
    }
    this.#groups.clear();
  }
}

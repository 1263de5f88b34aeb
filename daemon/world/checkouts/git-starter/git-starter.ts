import { fork, type ChildProcess } from "node:child_process";
import { join } from "node:path";
import { readCommandEnvironment } from "../../command-environment.ts";
import { runGit, type GitOutcome, type GitRun } from "../run-git.ts";

export interface GitOrder {
  id: number;
  run: GitRun;
}

export interface GitAnswer {
  id: number;
  outcome: GitOutcome;
}

/** In milliseconds. Without anything to do for so long, its process ends. */
const longestRest = 60_000;

/**
 * Has a small process start git. The system copies a process's table of memory for each program that it starts: a daemon
 * with some hundred megabytes can do nothing else for up to 30 ms each time, and hundreds are started a minute.
 */
export class GitStarter {
  readonly #calls = new Map<number, (outcome: GitOutcome) => void>();
  #child: ChildProcess | undefined;
  #isReady = false;
  /** It has ended before it was ready, and would do so each time. */
  #isHopeless = false;
  #lastCall = 0;
  #rest: NodeJS.Timeout | undefined;

  run(run: GitRun): Promise<GitOutcome> {
    if (this.#isHopeless) return runGit(run);
    this.#child ??= this.#start();
    this.#rest ??= setTimeout(() => this.#stop(), longestRest).unref();
    this.#rest.refresh();
    const child = this.#child;
    // Nobody waits until it is there.
    if (!this.#isReady || !child.connected) return runGit(run);
    const id = ++this.#lastCall;
    return new Promise((resolve) => {
      this.#calls.set(id, resolve);
      child.channel?.ref();
      child.send({ id, run } satisfies GitOrder, (error) => {
        // It was not taken, so it can be run here.
        if (error && this.#calls.delete(id)) void runGit(run).then(resolve);
      });
    });
  }

  #start(): ChildProcess {
    const child = fork(join(import.meta.dirname, "main.ts"), {
      env: readCommandEnvironment(),
      // With fewer threads it has less memory to copy: each start takes a third less.
      execArgv: ["--disable-warning=MODULE_TYPELESS_PACKAGE_JSON", "--single-threaded"],
      serialization: "advanced",
      // Whoever waits for the end of the daemon's output must not wait for git, too.
      stdio: ["ignore", "ignore", "ignore", "ipc"],
    });
    child.on("message", (message: "ready" | GitAnswer) => {
      if (message === "ready") this.#isReady = true;
      else this.#take(message);
      if (this.#calls.size === 0) child.channel?.unref();
    });
    const end = () => {
      this.#isHopeless ||= this.#child === child && !this.#isReady;
      this.#end(child);
    };
    child.on("error", end);
    child.on("exit", end);
    child.unref();
    child.channel?.unref();
    return child;
  }

  #take({ id, outcome }: GitAnswer): void {
    this.#calls.get(id)?.(outcome);
    this.#calls.delete(id);
  }

  #stop(): void {
    if (this.#calls.size > 0) return void this.#rest?.refresh();
    this.#child?.disconnect();
    this.#end(this.#child);
  }

  #end(child: ChildProcess | undefined): void {
    if (this.#child !== child) return;
    this.#child = undefined;
    this.#isReady = false;
    const failure = { code: undefined, message: "git was ended before it was done." };
    for (const resolve of this.#calls.values()) resolve({ stdout: "", stderr: "", failure });
    this.#calls.clear();
  }
}

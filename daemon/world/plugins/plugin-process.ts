/*
 * Forks a plugin's host code into a process of its own and talks with it over Node's IPC channel.
 * Reports that fit the schema go to `#take`, which settles the start, settles a call by its id, or
 * passes the matter on to the owner's events. Calls go out through `#tell` and wait in a map for
 * their answer. When the process ends, `#end` rejects whatever is still open, and `broke` hears of
 * it only if nobody had called `end()`.
 */
import { fork, type ChildProcess } from "node:child_process";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { readCommandEnvironment } from "../command-environment.ts";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";
import {
  HostSideReportSchema,
  type HostSideOrder,
  type HostSideReport,
  type HostSideRequest,
  type HostSideStart,
} from "./host-side/messages.ts";
import type { PluginLog } from "./plugin-log.ts";

/** How long a plugin may take to set itself up, in milliseconds. */
const longestStart = 10_000;

export interface PluginProcessEvents {
  log: PluginLog;
  changedSettings: (settingsId: string) => void;
  /** Answers what the plugin wants of the daemon, or throws. */
  answer: (request: HostSideRequest) => unknown;
  /** It has ended without being asked to. */
  broke: (reason: string) => void;
}

/** The host side of a plugin, in a process of its own. */
export class PluginProcess {
  /** What it has read of the plugin's folder. */
  readonly files = new Set<string>();
  readonly #child: ChildProcess;
  readonly #events: PluginProcessEvents;
  readonly #ended: Promise<unknown>;
  /**
   * Set by whichever comes first, "exit" or `end()`, so that the group is ended only once.
   */
  #ending: Promise<void> | undefined;
  readonly #ready = Promise.withResolvers<void>();
  readonly #calls = new Map<number, PromiseWithResolvers<unknown>>();
  #lastCall = 0;
  #isOver = false;

  constructor(start: HostSideStart, events: PluginProcessEvents) {
    this.#events = events;
    this.#child = fork(join(import.meta.dirname, "host-side/main.ts"), [JSON.stringify(start)], {
      cwd: start.folder,
      env: readCommandEnvironment(),
      execArgv: ["--disable-warning=MODULE_TYPELESS_PACKAGE_JSON"],
      detached: true,
      stdio: ["ignore", "pipe", "pipe", "ipc"],
    });
    // This throws when the child got no streams, so it comes before they are read. A detached
    // child would otherwise outlive the daemon.
    endWithDaemon(this.#child);
    const { stdout, stderr } = this.#child;
    if (stdout) events.log.follow(stdout, "stdout");
    if (stderr) events.log.follow(stderr, "stderr");
    this.#child.on("message", (message) => {
      const report = HostSideReportSchema.safeParse(message);
      if (report.success) this.#take(report.data);
    });
    // What it leaves running ends now or never: later its number may be another program's.
    this.#child.on("exit", () => void this.#endGroup());
    this.#ready.promise.catch(() => {}); // Those who start it get the error.
    this.#ended = new Promise((resolve) => {
      this.#child.on("error", ({ message }) => resolve(this.#end(`could not be started: ${message}`)));
      // Unlike "exit", "close" waits for the output streams, so the last lines are in the log
      // before `broke` is told.
      this.#child.on("close", (code, signal) =>
        resolve(this.#end(signal ? `was ended by ${signal}` : `ended with exit code ${code}`)),
      );
    });
  }

  #take(report: HostSideReport): void {
    if (report.kind === "read") this.files.add(report.file);
    else if (report.kind === "ready") this.#ready.resolve();
    else if (report.kind === "failed") this.#ready.reject(new Error(report.error));
    else if (report.kind === "settings") this.#events.changedSettings(report.settingsId);
    else if (report.kind === "request") this.#answer(report.id, report.request);
    else {
      const call = this.#calls.get(report.id);
      this.#calls.delete(report.id);
      if (report.kind === "answered") call?.resolve(report.output);
      else call?.reject(new Error(report.error));
    }
  }

  #answer(id: number, request: HostSideRequest): void {
    try {
      // If `answer` throws, the plugin gets the message as its answer, and the daemon goes on.
      this.#tell({ kind: "answer", id, value: this.#events.answer(request) });
    } catch (error) {
      this.#tell({ kind: "answer", id, error: toErrorMessage(error) });
    }
  }

  #end(how: string): void {
    const reason = `The plugin's process ${how}.`;
    const error = new Error(reason);
    // Without effect once the plugin was ready, since a promise settles only once.
    this.#ready.reject(error);
    for (const { reject } of this.#calls.values()) reject(error);
    this.#calls.clear();
    // "error" and "close" can both come for one child; the flag lets only the first of them reach
    // `broke`.
    if (!this.#isOver) this.#events.broke(reason);
    this.#isOver = true;
  }

  #tell(order: HostSideOrder): void {
    if (this.#child.connected) this.#child.send(order, () => {}); // Where it is gone, "close" follows.
  }

  /** Fails when the plugin can't set itself up. */
  async whenReady(): Promise<void> {
    const tooLong = sleep(longestStart, undefined, { ref: false }).then(() => {
      throw new Error("The plugin takes too long to set itself up.");
    });
    tooLong.catch(() => {});
    // A timeout ends only the waiting. The process runs on until its owner calls `end()`.
    await Promise.race([this.#ready.promise, tooLong]);
  }

  call(method: string, input: unknown): Promise<unknown> {
    // This holds from the moment `end()` is called, even while the process is still tidying up.
    if (this.#isOver) return Promise.reject(new Error("The plugin is not running on its host."));
    const id = ++this.#lastCall;
    const call = Promise.withResolvers<unknown>();
    this.#calls.set(id, call);
    this.#tell({ kind: "call", id, method, input });
    return call.promise;
  }

  end(): Promise<void> {
    // Set before the group gets its signal, so that the "close" that follows doesn't count as
    // breaking down.
    this.#isOver = true;
    return this.#endGroup();
  }

  #endGroup(): Promise<void> {
    return (this.#ending ??= endProcessGroup(this.#child, this.#ended));
  }
}

import { spawn, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { closeSync, mkdirSync, openSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { readTextFile } from "../daemon/world/text-file.ts";
import { DaemonClient } from "../src/client/daemon-client.ts";

const START_TIMEOUT_MS = 20_000;

const quiet = { debug() {}, info() {}, warn() {}, error() {} };

export interface BuiltInDaemonOptions {
  port: number;
  /** The folder of the daemon's own data. */
  home: string;
  password?: string | undefined;
}

/** The daemon of this machine: one that the shell has started itself, or one that it has found at work. */
export class BuiltInDaemon {
  readonly #options: BuiltInDaemonOptions;
  readonly #logPath: string;
  #process: ChildProcess | undefined;
  #error: string | null = null;
  /** The start that is under way. Further calls share it. */
  #start: ReturnType<BuiltInDaemon["restart"]> | undefined;

  constructor(options: BuiltInDaemonOptions) {
    this.#options = options;
    this.#logPath = join(options.home, "logs/daemon.log");
  }

  /** True while a daemon runs that this shell has started. */
  get isOwned(): boolean {
    return this.#process !== undefined && this.#process.exitCode === null && this.#process.signalCode === null;
  }

  async status() {
    const running = await this.#call(async (client) => client.getDaemonStatus());
    const { home } = this.#options;
    const ownership = { home, desktopManaged: this.isOwned, ownedByDesktop: this.isOwned };
    if (!running) {
      const status = this.isOwned ? "starting" : this.#error ? "errored" : "stopped";
      return { status, ...ownership, pid: null, error: this.#error };
    }
    const { serverId, listen, pid, startedAt, version } = running;
    return { status: "running", ...ownership, serverId, listen, pid, startedAt, version, hostname: hostname() };
  }

  /** Resolves when a daemon answers, and fails with the daemon's own last words when it ends before that. */
  start() {
    this.#start ??= this.#startOnce().finally(() => (this.#start = undefined));
    return this.#start;
  }

  async #startOnce() {
    if (!this.isOwned && (await this.status()).status !== "running") this.#spawn();
    return this.#awaitRunning();
  }

  async restart() {
    const before = await this.status();
    await this.#call((client) => client.restartServer("desktop"));
    return this.#awaitRunning(before.pid);
  }

  async #awaitRunning(pidBefore: number | null = null) {
    const deadline = Date.now() + START_TIMEOUT_MS;
    for (;;) {
      const status = await this.status();
      if (status.status === "running" && status.pid !== pidBefore) return status;
      if (status.status !== "running" && !this.isOwned) break;
      if (Date.now() > deadline) break;
      await delay(100);
    }
    const lines = (await this.logs()).contents.trim().split("\n");
    this.#error = lines.at(-1) || "The daemon did not start.";
    throw new Error(this.#error);
  }

  #spawn(): void {
    const { port, home, password } = this.#options;
    this.#error = null;
    mkdirSync(join(home, "logs"), { recursive: true });
    const log = openSync(this.#logPath, "w", 0o600);
    const env = {
      ...process.env,
      RUVAK_PORT: String(port),
      RUVAK_HOME: home,
      RUVAK_DESKTOP_MANAGED: "true",
      ...(password && { RUVAK_PASSWORD: password }),
    };
    this.#process = spawn("node", [join(import.meta.dirname, "../daemon/main.ts")], {
      env,
      stdio: ["ignore", log, log],
      detached: true, // it may outlive the window
    });
    this.#process.unref();
    closeSync(log);
  }

  /** Stops the daemon that is meant, and no other that may have taken its place. */
  async stop(meant: { pid?: number | undefined; startedAt?: string | undefined } = {}) {
    const running = await this.#call(async (client) => {
      const { pid, startedAt } = await client.getDaemonStatus();
      if ((meant.pid ?? pid) !== pid || (meant.startedAt ?? startedAt) !== startedAt) return "replaced";
      await client.shutdownServer();
      return "stopping";
    });
    if (running === "replaced") throw new Error("Another daemon has taken its place. Look at its status again.");
    if (this.#process && this.isOwned) {
      if (!running) this.#process.kill(); // It is still starting, and takes no requests.
      this.#process.ref();
      await once(this.#process, "exit");
    }
    return this.status();
  }

  async logs() {
    return { logPath: this.#logPath, contents: (await readTextFile(this.#logPath)) ?? "" };
  }

  /** Nothing when no daemon answers. */
  async #call<Result>(ask: (client: DaemonClient) => Promise<Result>): Promise<Result | undefined> {
    const client = new DaemonClient({
      url: `ws://127.0.0.1:${this.#options.port}/ws`,
      clientId: "desktop-shell",
      password: this.#options.password,
      reconnect: { enabled: false },
      connectTimeoutMs: 2000,
      logger: quiet,
    });
    try {
      await client.connect();
    } catch {
      return undefined;
    }
    try {
      return await ask(client);
    } finally {
      await client.close();
    }
  }
}

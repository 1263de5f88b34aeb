import { spawn, type ChildProcess } from "node:child_process";
import { once } from "node:events";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { DaemonClient } from "../../src/client/daemon-client.ts";

const program = join(import.meta.dirname, "../../daemon/main.ts");
const startTimeoutMs = 60_000;

/** The daemon as people run it: a worker, and the process that looks after it. */
export class DaemonProcess {
  readonly #port: number;
  readonly #env: NodeJS.ProcessEnv;
  #parent: ChildProcess | undefined;
  #workerId: number | undefined;
  /** Resolves when the worker that was killed alone has its successor. */
  #successor: Promise<unknown> | undefined;
  /** What it complained of. */
  log = "";

  constructor(port: number, env: NodeJS.Dict<string>) {
    this.#port = port;
    this.#env = { ...process.env, ...env, RUVAK_PORT: String(port) };
  }

  /** Resolves when it can be reached. The worker before it may still be about to end, and keep the port until then. */
  async start(): Promise<void> {
    const deadline = Date.now() + startTimeoutMs;
    await this.#successor;
    while (!this.#successor && !(await this.#tryToStart())) {
      if (Date.now() > deadline) throw new Error("The daemon does not start");
      await wait(100);
    }
    this.#successor = undefined;
    const client = new DaemonClient({ url: `ws://127.0.0.1:${this.#port}/ws`, clientId: "keeper" });
    await client.connect();
    this.#workerId = (await client.getDaemonStatus()).pid;
    await client.close();
  }

  /** Without a word. A worker that has lost its parent ends by itself, and one that is killed alone gets a successor. */
  async kill(part: "worker" | "parent" | "both"): Promise<void> {
    const parent = this.#parent!;
    if (part === "worker") {
      this.#successor = once(parent.stdout!, "data");
      return this.#signalWorker("SIGKILL");
    }
    const isOver = parent.exitCode === null && parent.signalCode === null ? once(parent, "exit") : undefined;
    if (part === "both") this.#signalWorker("SIGKILL");
    parent.kill("SIGKILL");
    await isOver;
  }

  /** It takes nothing in and says nothing, but its lines stay. */
  freeze(): void {
    this.#signalWorker("SIGSTOP");
  }
  thaw(): void {
    this.#signalWorker("SIGCONT");
  }

  async #tryToStart(): Promise<boolean> {
    const parent = spawn(process.execPath, [program], { env: this.#env, stdio: ["ignore", "pipe", "pipe"] });
    parent.stderr.on("data", (data) => (this.log += data));
    const end = () => parent.kill();
    process.once("exit", end);
    parent.once("exit", () => process.off("exit", end));
    this.#parent = parent;
    return Promise.race([once(parent.stdout, "data").then(() => true), once(parent, "exit").then(() => false)]);
  }

  #signalWorker(signal: NodeJS.Signals): void {
    if (this.#workerId === undefined) return;
    try {
      process.kill(this.#workerId, signal);
    } catch (error) {
      // One that has lost its parent may have ended by now.
      if ((error as NodeJS.ErrnoException).code !== "ESRCH") throw error;
    }
    if (signal === "SIGKILL") this.#workerId = undefined;
  }
}

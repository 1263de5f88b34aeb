import { fork } from "node:child_process";
import { join } from "node:path";

/** A worker that ends with this wants another in its place: after an update, or when asked to restart. */
export const restartCode = 75;

/** The same, for the version that has just been installed. */
export const updatedCode = 76;

/** For what is new in memory, in megabytes. Left to itself, Node gives it several times as much. */
export const workerFlags = ["--max-semi-space-size=8"];

/** The terminal sends the signal to the worker as well. */
const waitForWorker = () => {};

/** Keeps one worker running, and ends with it. */
export function runDaemon(): void {
  const worker = fork(join(import.meta.dirname, "worker.ts"), { execArgv: [...process.execArgv, ...workerFlags] });
  const end = () => worker.kill();
  process.once("SIGTERM", end);
  process.once("SIGINT", waitForWorker);
  worker.on("exit", (code) => {
    process.off("SIGTERM", end);
    process.off("SIGINT", waitForWorker);
    if (code === updatedCode) delete process.env["RUVAK_OLDER_VERSION"];
    if (code === restartCode || code === updatedCode) runDaemon();
    else process.exitCode = code ?? 1;
  });
}

if (import.meta.main) runDaemon();

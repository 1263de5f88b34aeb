import { spawn } from "node:child_process";
import { setTimeout as sleep } from "node:timers/promises";
import { readCommandEnvironment } from "../command-environment.ts";

export interface RunningCommand {
  /** Null when a signal has ended it. Fails when it could not start. */
  readonly exitCode: Promise<number | null>;
  /** Ends it with everything that it has started. */
  stop(): Promise<void>;
}

/** How long a command that is stopped may tidy up, in milliseconds. */
const longestFarewell = 2000;

/** Runs a line of the user's own in the shell. It can't ask for anything. */
export function startCommand(command: string, cwd: string, onOutput: (text: string) => void): RunningCommand {
  const child = spawn(command, {
    shell: true,
    detached: true, // In a process group of its own, by which all that it starts can be reached.
    cwd,
    env: readCommandEnvironment(),
    stdio: ["ignore", "pipe", "pipe"],
  });
  const streams = [child.stdout, child.stderr];
  for (const stream of streams) stream.setEncoding("utf8").on("data", onOutput);
  const exitCode = new Promise<number | null>((resolve, reject) => child.on("close", resolve).on("error", reject));
  return {
    exitCode,
    async stop() {
      if (child.pid === undefined) return;
      signalGroup(child.pid, "SIGTERM");
      await Promise.race([exitCode, sleep(longestFarewell, undefined, { ref: false })]);
      signalGroup(child.pid, "SIGKILL");
      for (const stream of streams) stream.destroy(); // Whoever has left the group may hold them for good.
    },
  };
}

function signalGroup(leader: number, signal: NodeJS.Signals): void {
  try {
    process.kill(-leader, signal);
  } catch {
    // Nobody is left.
  }
}

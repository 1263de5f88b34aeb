import { spawn } from "node:child_process";
import { readCommandEnvironment } from "../command-environment.ts";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";

export interface RunningCommand {
  /** Null when a signal has ended it. Fails when it could not start. */
  readonly exitCode: Promise<number | null>;
  /** Ends it with everything that it has started. */
  stop(): Promise<void>;
}

/** Runs a line of the user's own in the shell. It can't ask for anything. */
export function startCommand(
  command: string,
  cwd: string,
  onOutput: (text: string) => void,
  env?: Record<string, string>,
): RunningCommand {
  const child = spawn(command, {
    shell: true,
    detached: true,
    cwd,
    env: { ...readCommandEnvironment(), ...env },
    stdio: ["ignore", "pipe", "pipe"],
  });
  endWithDaemon(child);
  for (const stream of [child.stdout, child.stderr]) stream.setEncoding("utf8").on("data", onOutput);
  const exitCode = new Promise<number | null>((resolve, reject) => child.on("close", resolve).on("error", reject));
  return { exitCode, stop: () => endProcessGroup(child, exitCode) };
}

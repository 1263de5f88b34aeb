import { spawn } from "node:child_process";
import { readCommandEnvironment } from "../command-environment.ts";
import { endProcessGroup, endWithDaemon } from "../process-group.ts";

export interface RunningCommand {
  /** Null when a signal has ended it. Fails when it could not start. */
  readonly exitCode: Promise<number | null>;
  /** Ends it with everything that it has started. */
  stop(): Promise<void>;
}

/** Several lines are one shell's work, so that each finds what those before it have changed. The first that fails ends it. */
const joinLines = (command: string) =>
  process.platform === "win32" ? command.trim().replaceAll(/\s*\n\s*/g, " && ") : `set -e\n${command}`;

/** Runs what the user has written in the shell. It can't ask for anything. */
export function startCommand(
  command: string,
  cwd: string,
  onOutput: (text: string) => void,
  env?: Record<string, string>,
): RunningCommand {
  const child = spawn(command.includes("\n") ? joinLines(command) : command, {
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

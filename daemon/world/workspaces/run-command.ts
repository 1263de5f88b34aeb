import { startCommand } from "./start-command.ts";

/** In characters. */
const longestOutput = 1000;

interface CommandEnd {
  /** Null for a command that took too long. */
  exitCode: number | null;
  /** The end of what it has said. */
  output: string;
}

/** Runs what the user has written in the shell, for no longer than `timeLimit` milliseconds. */
export async function runCommand(
  command: string,
  cwd: string,
  { env, timeLimit }: { env: Record<string, string>; timeLimit: number },
): Promise<CommandEnd> {
  let output = "";
  const keepEnd = (text: string) => void (output = (output + text).slice(-longestOutput));
  const running = startCommand(command, cwd, keepEnd, env);
  const timer = setTimeout(() => void running.stop(), timeLimit);
  const exitCode = await running.exitCode.finally(() => clearTimeout(timer));
  return { exitCode, output };
}

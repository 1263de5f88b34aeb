import { toErrorMessage } from "../../../src/base/error-message.ts";
import { readWorktreeCommands } from "./project-config.ts";
import { startCommand } from "./start-command.ts";

/** For all of a worktree's commands together, in milliseconds: archiving waits for them. */
const patience = 30_000;
/** Of what a failed command has said, in characters. */
const longestLog = 1000;

/** Has a worktree end what it has started elsewhere. A failure is logged, and keeps nothing. */
export async function runTeardown(directory: string, env: Record<string, string>, timeLimit = patience): Promise<void> {
  const end = Date.now() + timeLimit;
  try {
    for (const command of await readWorktreeCommands(directory, "teardown")) {
      let log = "";
      const keepEnd = (text: string) => void (log = `${log}${text}`.slice(-longestLog));
      const running = startCommand(command, directory, keepEnd, env);
      const timer = setTimeout(() => void running.stop(), end - Date.now());
      const exitCode = await running.exitCode.finally(() => clearTimeout(timer));
      if (exitCode !== 0) throw new Error(`"${command}" ${exitCode === null ? "took too long" : "failed"}. ${log}`);
    }
  } catch (error) {
    console.warn(`[Workspaces] ${directory} goes without its whole teardown: ${toErrorMessage(error)}`);
  }
}

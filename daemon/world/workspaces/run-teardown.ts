import { toErrorMessage } from "../../../src/base/error-message.ts";
import { readWorktreeCommands } from "./project-config.ts";
import { runCommand } from "./run-command.ts";

/** For all of a worktree's commands together, in milliseconds: archiving waits for them. */
const patience = 30_000;

/** Has a worktree end what it has started elsewhere. A failure is logged, and keeps nothing. */
export async function runTeardown(directory: string, env: Record<string, string>, timeLimit = patience): Promise<void> {
  const end = Date.now() + timeLimit;
  try {
    for (const command of await readWorktreeCommands(directory, "teardown")) {
      const { exitCode, output } = await runCommand(command, directory, { env, timeLimit: end - Date.now() });
      if (exitCode !== 0) throw new Error(`"${command}" ${exitCode === null ? "took too long" : "failed"}. ${output}`);
    }
  } catch (error) {
    console.warn(`[Workspaces] ${directory} goes without its whole teardown: ${toErrorMessage(error)}`);
  }
}

import { execFile } from "node:child_process";
import { promisify } from "node:util";

const execute = promisify(execFile);

/** Runs git in a folder, never through a shell, and gives what it prints. Fails with what git has to say. */
export async function git(cwd: string, args: readonly string[], env: Record<string, string> = {}): Promise<string> {
  const options = { cwd, env: { ...process.env, GIT_TERMINAL_PROMPT: "0", ...env }, maxBuffer: 64 * 1024 * 1024 };
  try {
    return (await execute("git", ["--no-optional-locks", ...args], options)).stdout;
  } catch (error) {
    const { stderr, message } = error as Error & { stderr?: string };
    throw new Error(stderr?.trim() || message, { cause: error });
  }
}

/** For names that come from outside: git would take one that begins with a dash as an option. */
export function asRef(name: string): string {
  if (name.startsWith("-")) throw new Error(`"${name}" can't be the name of a branch or commit.`);
  return name;
}

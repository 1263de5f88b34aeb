import { execFile } from "node:child_process";

export interface GitRun {
  cwd: string;
  args: readonly string[];
  env: NodeJS.ProcessEnv;
  /** The process's input. */
  input: string | undefined;
  /** In bytes. */
  maxBuffer: number;
  encoding: "utf8" | "latin1";
  /** In milliseconds. Then it is ended, and has failed. */
  timeout?: number | undefined;
}

export interface GitOutcome {
  stdout: string;
  stderr: string;
  /** Null when all went well. */
  failure: { code: string | number | undefined; message: string } | null;
}

/** Never fails by itself: another process may wait for the outcome. */
export async function runGit({ args, input, ...options }: GitRun): Promise<GitOutcome> {
  try {
    return await new Promise<GitOutcome>((resolve) => {
      const child = execFile("git", args, options, (error, stdout, stderr) =>
        resolve({ stdout, stderr, failure: error && { code: error.code ?? undefined, message: error.message } }),
      );
      child.stdin?.on("error", () => {}).end(input); // Where git reads no further, it says why by itself.
    });
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    return { stdout: "", stderr: "", failure: { code, message } };
  }
}

import { execFile } from "node:child_process";
import { readCommandEnvironment } from "../command-environment.ts";
import { ForgeError } from "./forge-error.ts";

/** In milliseconds. None of the programs gives up by itself, and clients wait 15 seconds for a search. */
const longestWait = 10_000;
/** In bytes: the log of a job can be long. */
const mostOutput = 64 * 1024 * 1024;

export interface ProgramRun {
  /** The program and its arguments. No shell ever reads them. */
  command: readonly [string, ...string[]];
  /** What it gets besides the environment of the user's own programs; undefined takes a variable away. */
  env: Readonly<Record<string, string | undefined>>;
  /** Where it runs: never in a repository, which may have settings for it. */
  folder: string;
  input?: string | undefined;
}

export interface ProgramOutcome {
  stdout: string;
  stderr: string;
  exitCode: number;
}

/** For `env`: takes these variables away. */
export const without = (names: readonly string[]): Record<string, undefined> =>
  Object.fromEntries(names.map((name) => [name, undefined]));

/** Runs `gh` or its like. Fails only when it isn't there, or hangs: an exit code tells little, so the caller judges. */
export function runForgeProgram({ command, env, folder, input = "" }: ProgramRun): Promise<ProgramOutcome> {
  const [program, ...args] = command;
  const options = {
    cwd: folder,
    env: { ...readCommandEnvironment(), ...env },
    timeout: longestWait,
    killSignal: "SIGKILL" as const,
    maxBuffer: mostOutput,
  };
  return new Promise((resolve, reject) => {
    const child = execFile(program, args, options, (error, stdout, stderr) => {
      const code: unknown = error?.code;
      if (code === "ENOENT" || code === "EACCES")
        reject(new ForgeError("missing", `There is no program "${program}" on this host.`));
      else if (typeof code === "string") reject(new ForgeError("unreachable", `${program} can't be used: ${code}`));
      else if (child.killed) reject(new ForgeError("unreachable", "The forge didn't answer in 10 seconds."));
      else resolve({ stdout, stderr, exitCode: Number(code ?? (error ? 1 : 0)) });
    });
    child.stdin?.on("error", () => {}).end(input); // Where it reads no further, it says why by itself.
  });
}

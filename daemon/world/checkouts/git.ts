import { existsSync } from "node:fs";
import { readCommandEnvironment } from "../command-environment.ts";
import { explainFailure } from "./explain-failure.ts";
import { GitStarter } from "./git-starter/git-starter.ts";

const starter = new GitStarter();
/** To show signatures, git would start whatever program the repository names. */
const always = ["--no-optional-locks", "-c", "core.quotePath=false", "-c", "log.showSignature=false"];

export interface GitOptions {
  env?: Record<string, string>;
  /** The process's input. */
  input?: string;
  /** In bytes. */
  mostOutput?: number;
  /** How to read what it prints: "latin1" keeps each byte a character of its own. */
  encoding?: "utf8" | "latin1";
}

/** Git prints more than the caller can use. */
export class TooMuchOutputError extends Error {}
/** The machine has no git. */
export class NoGitError extends Error {}

/** Nobody sits at the daemon's own terminal: what would ask there, such as ssh for a passphrase, has to fail instead. */
function withoutTerminal(): NodeJS.ProcessEnv {
  const { GPG_TTY: _terminal, ...environment } = readCommandEnvironment();
  return {
    ...environment,
    GIT_TERMINAL_PROMPT: "0",
    SSH_ASKPASS_REQUIRE: "force",
    // A window of the user's own may ask.
    SSH_ASKPASS: environment["SSH_ASKPASS"] ?? "false",
  };
}

/** Runs git in a folder, never through a shell, and gives what it prints. Fails with what git has to say. */
export async function git(
  cwd: string,
  args: readonly string[],
  { env, input, mostOutput = 64 * 1024 * 1024, encoding = "utf8" }: GitOptions = {},
): Promise<string> {
  // Hooks of the repository get it too.
  const environment = { ...withoutTerminal(), ...env };
  const run = { cwd, args: [...always, ...args], env: environment, input, maxBuffer: mostOutput, encoding };
  const { stdout, stderr, failure } = await starter.run(run);
  if (!failure) return stdout;
  const { code, message } = failure;
  if (code === "ERR_CHILD_PROCESS_STDIO_MAXBUFFER") throw new TooMuchOutputError(message);
  if (code === "ENOENT") {
    if (!existsSync(cwd)) throw new Error(`There is no folder ${cwd}.`);
    throw new NoGitError("There is no git on this machine. Install it first.");
  }
  const output = stderr.trim() || stdout.trim() || message;
  throw new Error(explainFailure(output) ?? output, { cause: failure });
}

/** For names that come from outside: git would take one that begins with a dash as an option. */
export function asRef(name: string): string {
  if (name.startsWith("-")) throw new Error(`"${name}" can't be the name of a branch or commit.`);
  return name;
}

/** The commit that is checked out; nothing before the first one. */
export async function findHead(cwd: string): Promise<string | undefined> {
  return (await git(cwd, ["rev-parse", "--verify", "--quiet", "HEAD"]).catch(() => "")).trim() || undefined;
}

/** What the last commit holds; before the first one, nothing. To compare with. */
export async function findTree(cwd: string): Promise<string> {
  return (await findHead(cwd)) ?? (await git(cwd, ["hash-object", "-t", "tree", "/dev/null"])).trim();
}

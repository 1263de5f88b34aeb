import { existsSync } from "node:fs";
import { setImmediate as whenAllIsHandled, setTimeout as sleep } from "node:timers/promises";
import { stripVTControlCharacters } from "node:util";
import { readCommandEnvironment } from "../command-environment.ts";
import { explainFailure } from "./explain-failure.ts";
import { GitStarter } from "./git-starter/git-starter.ts";
import { ownProgram, usualWays } from "./own-programs.ts";
import type { GitOutcome } from "./run-git.ts";
import { fitEnvironment, isBlockedFolder } from "./strangers-folders.ts";

const starter = new GitStarter();
const running = new Set<Promise<GitOutcome>>();
const always = [
  ["--no-optional-locks"],
  ["-c", "core.quotePath=false"],
  // To show signatures, or to learn what a repository has from which this one borrows, git would start whatever program
  // the settings of this one name.
  ["-c", "log.showSignature=false"],
  ["-c", "core.alternateRefsCommand=true"],
].flat();
/** A hook as well: the program that tells git what has changed in the folder. */
const noMonitor = ["-c", "core.fsmonitor=false"];
const noHooks = ["-c", "core.hooksPath=/dev/null", ...noMonitor];
/** What only reads. In a partial clone it also fetches what is missing, by a program that the repository may name. */
const look = /^(cat-file|diff|for-each-ref|log|ls-files|ls-tree|rev-list|rev-parse|show|stash list|status)\b/;
/** A question for places, which needs no object: a folder that is no repository lacks none. */
const place = /^rev-parse (--path-format=absolute )?--(git|show)-/;
/** Git's exit code for whatever it can't go on without. */
const fatal = 128;

export interface GitOptions {
  env?: Record<string, string>;
  /** The process's input. */
  input?: string;
  /** In bytes. */
  mostOutput?: number;
  /** How to read what it prints: "latin1" keeps each byte a character of its own. */
  encoding?: "utf8" | "latin1";
  /** For what nobody has pressed: the repository's hooks, which may be a stranger's, hear nothing of it. */
  withoutHooks?: boolean;
  /**
   * Where a stranger's code waits to be allowed, no hook runs, whoever has pressed what. This is for who has made sure that
   * they don't come with that code.
   */
  keepsHooks?: boolean;
  /** In milliseconds. Then it is ended, and has failed. */
  timeout?: number;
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
  { env, input, mostOutput = 64 * 1024 * 1024, encoding = "utf8", timeout, ...hooks }: GitOptions = {},
): Promise<string> {
  const isBlocked = isBlockedFolder(cwd);
  const withoutHooks = hooks.withoutHooks || (isBlocked && !hooks.keepsHooks);
  const safeguards = withoutHooks ? noHooks : isBlocked ? noMonitor : [];
  const run: Run = (more, ...options) => {
    const outcome = starter.run({
      cwd,
      args: [...always, ...safeguards, ...options, ...args],
      env: fitEnvironment(cwd, { ...withoutTerminal(), ...env, ...more }), // Hooks of the repository get it too.
      input,
      maxBuffer: mostOutput,
      encoding,
      timeout,
    });
    running.add(outcome);
    void outcome.then(() => running.delete(outcome));
    return outcome;
  };
  const words = args.slice(0, 3).join(" ");
  const isLook = look.test(words);
  const { stdout, stderr, failure } = await (isLook ? runLook(cwd, run, !place.test(words)) : run());
  if (!failure) return stdout;
  const { code, message } = failure;
  if (code === "ERR_CHILD_PROCESS_STDIO_MAXBUFFER") throw new TooMuchOutputError(message);
  if (code === "ENOENT") {
    if (!existsSync(cwd)) throw new Error(`There is no folder ${cwd}.`);
    throw new NoGitError("There is no git on this machine. Install it first.");
  }
  const silence =
    typeof code === "number" ? `git ${args[0]} failed without a word. Perhaps a hook has refused it.` : message;
  // Some hooks tell their reason in the output, and in colours. That of a look is what it has found.
  const said = [isLook ? "" : stdout, stderr].map((text) => stripVTControlCharacters(text).trim());
  const output = said.filter(Boolean).join("\n") || silence;
  throw new Error(explainFailure(output) ?? output, { cause: failure });
}

/** For the end of a daemon: its successor must not meet half of a change. Nobody waits long for a remote that is away. */
export async function whenGitRests(patience = 2000): Promise<void> {
  const end = performance.now() + patience;
  const limit = sleep(patience, undefined, { ref: false });
  while (running.size > 0 && performance.now() < end) {
    await Promise.race([limit, ...running]);
    await whenAllIsHandled(); // Whoever waited may go on with another.
  }
}

type Run = (env?: Record<string, string>, ...options: string[]) => Promise<GitOutcome>;

/** Fetches what a partial clone lacks only where the repository has no say in how that is done. */
async function runLook(cwd: string, run: Run, needsObjects: boolean): Promise<GitOutcome> {
  // Even to list commits, git would start the program that the repository names for telling what has changed in the
  // folder.
  const outcome = await run({ GIT_NO_LAZY_FETCH: "1" }, ...noMonitor);
  if (outcome.failure?.code !== fatal || !needsObjects || !(await isHarmlessPartialClone(cwd))) return outcome;
  // Git tidies up after a fetch, which a hook hears of.
  return run(usualWays, ...noMonitor, "-c", "maintenance.auto=false");
}

async function isHarmlessPartialClone(cwd: string): Promise<boolean> {
  const settings = await readSettings(cwd).catch(() => []);
  const own = settings.filter(({ isRepositorys }) => isRepositorys).map(({ name }) => name);
  const isPartial = own.some((name) => /^(extensions\.partialclone|remote\..*\.promisor)$/.test(name));
  return isPartial && !own.some((name) => ownProgram.test(name));
}

export interface Setting {
  name: string;
  value: string;
  /** The repository brings it along; the others are the user's own. */
  isRepositorys: boolean;
}

/** In the order in which they hold: of several with one name, the last does. */
export async function readSettings(cwd: string): Promise<Setting[]> {
  const listed = (await git(cwd, ["config", "--list", "--show-scope", "-z"])).split("\0");
  const settings: Setting[] = [];
  // Each setting follows its scope.
  for (let index = 0; index + 1 < listed.length; index += 2) {
    const [name = "", ...value] = listed[index + 1]!.split("\n");
    settings.push({ name, value: value.join("\n"), isRepositorys: /^(local|worktree)$/.test(listed[index]!) });
  }
  return settings;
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

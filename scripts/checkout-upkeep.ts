import { execFile, execFileSync, spawn } from "node:child_process";
import { existsSync, readdirSync, readFileSync, statSync } from "node:fs";
import { mkdir, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import type { UpdatePhase } from "../daemon/sessions/daemon-facts.ts";
import { dist } from "../daemon/settings.ts";
import type { Upkeep } from "../daemon/worker-keeper.ts";
import { toErrorMessage } from "../src/base/error-message.ts";
import { earlierBuild, replaceBuild } from "./builds.ts";
import { linkFolder } from "./link-folder.ts";

const root = join(import.meta.dirname, "..");
const libraries = join(root, "node_modules");
/** Whole sets of libraries, for the versions that may come or come back. `launch.mjs` takes the one that fits the checkout. */
const aside = join(root, "dist/libraries");
/** What is being made or removed. Where that is cut off, the rest is of no use. */
const scratch = join(root, "dist/update");
/**
 * Names the commit that has last proven itself here, also for the next process. Other worktrees of the repository have
 * theirs.
 */
const provenRef = "refs/worktree/ruvak/proven";

/** For what asks the remote, in milliseconds. */
const patience = 120_000;
const gitOptions = {
  cwd: root,
  encoding: "utf8",
  env: { ...process.env, GIT_TERMINAL_PROMPT: "0", GIT_OPTIONAL_LOCKS: "0" },
} as const;

async function git(...args: string[]): Promise<string> {
  return (await promisify(execFile)("git", args, { ...gitOptions, timeout: patience })).stdout.trim();
}

/** For what is known here, and at once. Gives nothing where git says no, as it does to everything outside of a checkout. */
function ask(...args: string[]): string | undefined {
  try {
    return execFileSync("git", args, { ...gitOptions, stdio: ["ignore", "pipe", "ignore"] }).trim();
  } catch {
    return undefined;
  }
}

const findCommit = (name: string) => ask("rev-parse", "--verify", name);
/** Nothing where this folder only lies in somebody else's repository. */
const findHead = () =>
  ask("rev-parse", "--show-prefix", "--show-superproject-working-tree") === "" ? findCommit("HEAD") : undefined;
/** Where this user can't write to the repository, nothing can go back either. */
const noteProven = (commit: string) => ask("update-ref", provenRef, commit);
const isPartOf = (one: string, other: string) => ask("merge-base", "--is-ancestor", one, other) !== undefined;

const readName = (packageFile: string) => (JSON.parse(packageFile) as { version: string }).version;
const findName = async (commit: string) => readName(await git("show", `${commit}:package.json`));

/** To tell them apart in one sentence: between two releases all have the same version. */
async function findNames(...commits: string[]): Promise<string[]> {
  const names = await Promise.all(commits.map(findName));
  const isUnclear = new Set(names).size < names.length;
  return isUnclear ? names.map((name, index) => `${name} (${commits[index]!.slice(0, 8)})`) : names;
}

const remove = (folder: string) => rm(folder, { recursive: true, force: true });

/** Under another name first: what is left of a set where this is cut off must not pass for a whole one. */
async function clearAside(): Promise<void> {
  await remove(scratch);
  if (!existsSync(aside)) return;
  await rename(aside, scratch);
  await remove(scratch);
}

/** Writes all files of a commit beside the checkout. */
async function layOut(commit: string): Promise<void> {
  await remove(scratch);
  await mkdir(scratch, { recursive: true });
  // With an index of its own: if this is cut off, the checkout's would stay locked, and git refuse every later command.
  const env = { ...gitOptions.env, GIT_INDEX_FILE: join(scratch, ".index") };
  const command = [`--work-tree=${scratch}`, "restore", "--worktree", `--source=${commit}`, ":/"];
  await promisify(execFile)("git", command, { ...gitOptions, env, timeout: patience }).catch((cause: unknown) => {
    throw new Error("It could not be written to the host's disk. Is there room for it?", { cause });
  });
}

/** By a git command, which would stop halfway on a full disk: whether there is room for the commit shows first. */
async function moveCheckout(from: string, to: string, ...command: string[]): Promise<void> {
  await layOut(to).finally(() => remove(scratch));
  await git("update-index", "-q", "--refresh"); // Files that were copied or restored look changed to the next command.
  // Whoever has committed here meanwhile, or taken another branch, keeps that.
  const head = findHead();
  if (head !== from && head !== to)
    throw new Error("Somebody works on Ruvak's own files on this host, so they stay as they are.");
  await git(...command, to);
  // Else a power cut could empty what was written in the last half minute. Windows has no such program.
  await promisify(execFile)("sync").catch(() => {});
}

/** Looks after the checkout that the daemon runs from. */
export class CheckoutUpkeep implements Upkeep {
  /** The commit that the last worker began with. */
  #running = findHead();
  /** The one for which libraries and pages were last made ready, as far as that went. */
  #prepared = this.#running;
  /** The one that has last failed. Whoever asks for it again hears why. */
  #failed: { commit: string; reason: string } | undefined;

  /** There is nothing to offer where somebody works on these files, or where nothing newer can come from. */
  get canUpdate(): boolean {
    return (
      findHead() !== undefined &&
      findCommit("@{upstream}") !== undefined &&
      ask("status", "--porcelain", "--untracked-files=no") === ""
    );
  }

  /** Going back moves the branch, so nothing of somebody's own may be on it. */
  get #canGoBack(): boolean {
    const proven = findCommit(provenRef);
    return (
      proven !== undefined &&
      proven !== this.#running &&
      this.canUpdate &&
      isPartOf("HEAD", "@{upstream}") &&
      isPartOf(proven, "HEAD")
    );
  }

  async prepare(isTried: boolean): Promise<string> {
    const head = findHead();
    this.#prepared = head;
    if (head && head !== this.#running) await this.#makeWayFor(head, isTried);
    await (isTried ? tryCheckout() : prepareCheckout());
    return readName(readFileSync(join(root, "package.json"), "utf8"));
  }

  async update(tell: (phase: UpdatePhase) => void): Promise<string> {
    tell("starting");
    const [running, head] = [this.#running, findHead()];
    if (!running || !head || !this.canUpdate)
      throw new Error("Somebody works on Ruvak's own files on this host, so it is updated there.");
    tell("downloading");
    await git("fetch", "--quiet");
    const newest = await git("rev-parse", "@{upstream}");
    if (newest === this.#failed?.commit) throw new Error(this.#failed.reason);
    const [before, next] = await Promise.all([running, newest].map(findName));
    if (next === before) throw new Error(`There is no newer version than ${before} for this host yet.`);
    if (!isPartOf(head, newest))
      throw new Error(`Version ${next} does not build on what git has on this host, so it is fetched there by hand.`);
    console.log(`[Update] From ${before} to ${next}.`);
    tell("installing");
    try {
      await this.#makeWayFor(newest, true);
      await moveCheckout(head, newest, "merge", "--quiet", "--ff-only");
      await tryCheckout();
    } catch (error) {
      try {
        if (findHead() === newest) await moveCheckout(newest, head, "reset", "--quiet", "--keep");
        await this.#tidyUp();
      } catch (failure) {
        console.error("[Update]", failure);
      }
      throw new Error(`Version ${next} can't run on this host, and ${before} goes on. ${toErrorMessage(error)}`, {
        cause: error,
      });
    }
    this.#prepared = newest;
    tell("complete");
    return next!;
  }

  begin(): boolean {
    this.#running = findHead();
    return this.#canGoBack;
  }

  async keep(): Promise<void> {
    const [running, proven] = [this.#running, findCommit(provenRef)];
    if (!running) return;
    noteProven(running);
    if (proven && proven !== running) {
      const [next, before] = await findNames(running, proven);
      console.log(`[Update] ${next} has taken over from ${before}.`);
    }
    await this.#tidyUp();
  }

  async goBack(problem: string): Promise<boolean> {
    const [running, proven] = [this.#running, findCommit(provenRef)];
    if (!running || !proven || running === proven) return false;
    // One that was pulled meanwhile may be the remedy, and one that came just before its start has no libraries yet.
    if (findHead() !== running || this.#prepared !== running) return false;
    const [failed, before] = await findNames(running, proven);
    if (!this.#canGoBack) {
      console.error(
        `[Update] Version ${failed} can't run on this host. Somebody works on its files here, so they stay as they are.`,
      );
      return false;
    }
    const reason = `Version ${failed} can't run on this host, and ${before} goes on. ${problem}: the host's log says why.`;
    this.#failed = { commit: running, reason };
    console.error(`[Update] ${reason}`);
    await moveCheckout(running, proven, "reset", "--quiet", "--keep");
    await prepareCheckout();
    return true;
  }

  /** Where another version is about to take over, the libraries of the one that runs may lie aside. */
  async #tidyUp(): Promise<void> {
    if (findHead() === this.#running) await clearAside();
  }

  /**
   * Installs its libraries beside those that are in use, which stay whole if this is cut off. A version that is at work
   * until then has proven itself, however short that was.
   */
  async #makeWayFor(commit: string, isAtWork: boolean): Promise<void> {
    if (isAtWork && this.#running) noteProven(this.#running);
    const place = join(aside, commit);
    if (existsSync(place) || ask("diff", "--quiet", `${this.#running}`, commit, "--", "package-lock.json") === "")
      return;
    try {
      await layOut(commit);
      linkFolder(libraries, join(scratch, "node_modules"));
      await run(join(scratch, "scripts/launch.mjs"), "node", "--eval", "0");
      await mkdir(aside, { recursive: true });
      await rename(join(scratch, "node_modules"), place);
    } finally {
      await remove(scratch);
    }
  }
}

/** By the checkout's own commands, which may be newer than this process. */
const prepareCheckout = (...flags: string[]) =>
  run(join(root, "scripts/launch.mjs"), "node", "scripts/prepare.ts", ...flags);

/**
 * Also starts it once, beside the version at work. Where that fails, the latter gets back its own libraries and pages,
 * which have been put aside.
 */
async function tryCheckout(): Promise<void> {
  const [ownLibraries, ownPages] = [findId(libraries), findId(dist)];
  try {
    await prepareCheckout("--try");
  } catch (error) {
    const sets = existsSync(aside) ? readdirSync(aside).map((name) => join(aside, name)) : [];
    const own = sets.find((folder) => findId(folder) === ownLibraries);
    if (own) {
      await rename(libraries, join(aside, `${Date.now()}`));
      await rename(own, libraries);
    }
    if (ownPages !== undefined && findId(earlierBuild(dist)) === ownPages) replaceBuild(dist, earlierBuild(dist));
    throw error;
  }
}

/** A folder keeps it wherever it is moved. */
const findId = (folder: string) => statSync(folder, { throwIfNoEntry: false })?.ino;

/** Fails with the last thing that the command says. It is read elsewhere, without what stands above it. */
function run(...command: string[]): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn(process.execPath, command, { cwd: root, stdio: ["ignore", "inherit", "pipe"] });
    let lastLine = "";
    child.stderr.setEncoding("utf8").on("data", (text: string) => {
      process.stderr.write(text);
      lastLine = text.trim().split("\n").at(-1)?.replace(/\w$/, "$&.") || lastLine;
    });
    child.on("error", reject);
    child.on("close", (code) =>
      code === 0 ? resolve() : reject(new Error(`${lastLine || `Exit code ${code}.`} The host's log says why.`)),
    );
  });
}

import { execFile, execFileSync, spawn } from "node:child_process";
import { readFileSync, renameSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import type { UpdatePhase } from "../daemon/sessions/daemon-facts.ts";
import type { Upkeep } from "../daemon/worker-keeper.ts";
import { toErrorMessage } from "../src/base/error-message.ts";
import { linkFolder } from "./link-folder.ts";

const root = join(import.meta.dirname, "..");
const libraries = join(root, "node_modules");
/** Those from before an update, until that has started: going back to them must not depend on the network. */
const earlierLibraries = join(root, "dist/libraries.before");
const failedLibraries = join(root, "dist/libraries.failed");

/** A state of the checkout. */
interface Version {
  commit: string;
  name: string;
}

/** For what asks the remote, in milliseconds. */
const patience = 120_000;
const gitOptions = { cwd: root, encoding: "utf8", env: { ...process.env, GIT_TERMINAL_PROMPT: "0" } } as const;

async function git(...args: string[]): Promise<string> {
  return (await promisify(execFile)("git", args, { ...gitOptions, timeout: patience })).stdout.trim();
}

/** For what is known here, and at once. */
const ask = (...args: string[]) =>
  execFileSync("git", args, { ...gitOptions, stdio: ["ignore", "pipe", "ignore"] }).trim();

const readName = (packageFile: string) => (JSON.parse(packageFile) as { version: string }).version;
const findName = () => readName(readFileSync(join(root, "package.json"), "utf8"));

/** Looks after the checkout that the daemon runs from. */
export class CheckoutUpkeep implements Upkeep {
  /** The version that runs. */
  #name = findName();
  /** An update that has taken over, but is not ready yet, and what it has replaced. */
  #update: { before: Version; next: Version } | undefined;
  /** The one that did not start the last time. Whoever asks for it again hears why. */
  #failed: { commit: string; reason: string } | undefined;

  /** There is nothing to offer where somebody works on these files, or where nothing newer can come from. */
  get canUpdate(): boolean {
    try {
      return (
        ask("rev-parse", "--show-prefix") === "" &&
        ask("rev-parse", "--verify", "@{upstream}") !== "" &&
        ask("status", "--porcelain", "--untracked-files=no") === ""
      );
    } catch {
      return false;
    }
  }

  async prepare(isTried: boolean): Promise<string> {
    await prepareCheckout(isTried);
    this.#name = findName();
    return this.#name;
  }

  async update(tell: (phase: UpdatePhase) => void): Promise<string> {
    tell("starting");
    if (!this.canUpdate) throw new Error("Somebody works on Ruvak's own files on this host, so it is updated there.");
    tell("downloading");
    await git("fetch", "--quiet");
    const [head, newest] = await Promise.all([git("rev-parse", "HEAD"), git("rev-parse", "@{upstream}")]);
    if (newest === this.#failed?.commit) throw new Error(this.#failed.reason);
    const before = { commit: head, name: this.#name };
    const next = { commit: newest, name: readName(await git("show", `${newest}:package.json`)) };
    if (next.name === before.name) throw new Error(`There is no newer version than ${before.name} for this host yet.`);
    console.log(`[Update] From ${before.name} to ${next.name}.`);
    linkFolder(libraries, earlierLibraries);
    this.#update = { before, next };
    try {
      await git("merge", "--quiet", "--ff-only", newest);
      tell("installing");
      await prepareCheckout(true);
    } catch (error) {
      throw new Error(await this.#goBack(toErrorMessage(error)), { cause: error });
    }
    tell("complete");
    return next.name;
  }

  async keepUpdate(): Promise<void> {
    if (!this.#update) return;
    const { before, next } = this.#update;
    console.log(`[Update] ${next.name} has taken over from ${before.name}.`);
    this.#name = next.name;
    this.#update = undefined;
    await rm(earlierLibraries, { recursive: true, force: true });
  }

  async undoUpdate(): Promise<void> {
    const { commit } = this.#update!.next;
    this.#failed = { commit, reason: await this.#goBack("It did not start: the host's log says why.") };
    console.error(`[Update] ${this.#failed.reason}`);
  }

  /** Gives what there is to tell of it. */
  async #goBack(reason: string): Promise<string> {
    const { before, next } = this.#update!;
    this.#update = undefined;
    await git("reset", "--quiet", "--keep", before.commit);
    renameSync(libraries, failedLibraries);
    renameSync(earlierLibraries, libraries);
    void rm(failedLibraries, { recursive: true, force: true }).catch((error: unknown) =>
      console.warn("[Update]", error),
    );
    await prepareCheckout(false);
    return `Version ${next.name} can't run on this host, and ${before.name} goes on. ${reason}`;
  }
}

/** By the checkout's own commands, which may be newer than this process. Fails with the last thing that they say. */
function prepareCheckout(isTried: boolean): Promise<void> {
  const command = [join(root, "scripts/launch.mjs"), "node", "scripts/prepare.ts", ...(isTried ? ["--try"] : [])];
  return new Promise((resolve, reject) => {
    const child = spawn(process.execPath, command, { cwd: root, stdio: ["ignore", "inherit", "pipe"] });
    let lastLine = "";
    child.stderr.setEncoding("utf8").on("data", (text: string) => {
      process.stderr.write(text);
      lastLine = text.trim().split("\n").at(-1) || lastLine;
    });
    child.on("error", reject);
    child.on("close", (code) => (code === 0 ? resolve() : reject(new Error(lastLine || `Exit code ${code}`))));
  });
}

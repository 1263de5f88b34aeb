import { realpath } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { watch } from "chokidar";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import { git } from "./git.ts";
import { prepareLook } from "./look-with-git.ts";

/** Where git writes when something is committed, staged, fetched or pushed, or another branch is checked out. */
const gitPaths = ["HEAD", "index", "refs"].flatMap((path) => ["--git-path", path]);
const neverWatched = /[\\/](\.git|node_modules)$/;
/** Changes come in swarms. */
const pause = 50;
/** For a repository that git has begun to make. */
const patience = 30_000;
/**
 * A client's list of hundreds of workspaces has them all watched: starting that many programs at once would hold up all
 * answers.
 */
const oneBeginningAtATime = createSerialQueue();

/**
 * Tells when something may have changed in a checkout or its repository, and tells again only after that has been dealt
 * with. Gives back what ends it.
 */
export function watchCheckout(cwd: string, onChange: () => Promise<void>): () => void {
  const oneAfterAnother = createSerialQueue();
  let isWaiting = false;
  let isOver = false;
  function tellSoon(): void {
    if (isWaiting) return;
    isWaiting = true;
    void oneAfterAnother(async () => {
      await setTimeout(pause);
      isWaiting = false;
      if (!isOver) await onChange();
    });
  }

  const ignored = new Set<string>();
  const files = watch([], {
    ignoreInitial: true,
    ignored: [neverWatched, (path) => ignored.has(path)],
    followSymlinks: false, // As git does: a link may lead to a whole disk.
  });
  const repository = watch([], { ignoreInitial: true });
  // A plain folder has nothing to tell until it becomes a repository, as when an agent is asked to make one.
  const isOfBeginning = (path: string) => path === cwd || /[\\/]\.git([\\/]HEAD)?$/.test(path);
  // It tells of what it finds, too: a repository may have been made since git was asked.
  const newRepository = watch([], { depth: 1, ignored: (path) => !isOfBeginning(path) });
  for (const watcher of [files, repository, newRepository]) {
    watcher.on("all", tellSoon);
    watcher.on("ready", tellSoon); // Something may have changed before.
    watcher.on("error", (error) => {
      const message = toErrorMessage(error);
      const isGone = message.includes("ENOENT"); // Git's locks disappear at once.
      if (!isOver && !isGone) console.warn(`[Checkouts] ${message}`);
    });
  }

  async function begin(): Promise<void> {
    if (isOver) return;
    const look = await prepareLook(cwd);
    const [root, found, ignoredPaths] = await Promise.all([
      realpath(cwd),
      git(cwd, ["rev-parse", "--path-format=absolute", ...gitPaths]),
      look(["ls-files", "--others", "--ignored", "--exclude-standard", "--directory", "-z"]),
    ]);
    if (isOver) return;
    for (const path of ignoredPaths.split("\0").filter(Boolean)) ignored.add(join(root, path.replace(/\/$/, "")));
    files.add(root);
    repository.add(found.trim().split("\n"));
  }

  /** Git has begun to make a repository, and may take a while to finish it. */
  async function beginWhenMade(): Promise<void> {
    for (let wait = pause; wait < patience; wait *= 2) {
      await setTimeout(wait);
      const hasBegun = await oneBeginningAtATime(begin).then(
        () => true,
        () => false,
      );
      if (hasBegun) return tellSoon();
    }
  }
  newRepository.on("add", () => void beginWhenMade());
  oneBeginningAtATime(begin).catch(() => !isOver && newRepository.add(cwd));

  return () => {
    isOver = true;
    void newRepository.close();
    void files.close();
    void repository.close();
  };
}

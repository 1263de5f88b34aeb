import { existsSync } from "node:fs";
import { realpath } from "node:fs/promises";
import { basename, join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { watch, type FSWatcher } from "chokidar";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import { FolderWatch } from "./folder-watch/folder-watch.ts";
import { describeWatchFailure, type WatchFailure } from "./folder-watch/watch-failure.ts";
import { git } from "./git.ts";
import { prepareLook } from "./look-with-git.ts";
import { isPlainFolder } from "./read-checkout.ts";
import { createUrgentFirstQueue } from "./urgent-first.ts";

/** Where git writes when something is committed, staged, fetched or pushed, or another branch is checked out. */
const gitPaths = ["HEAD", "index", "refs"].flatMap((path) => ["--git-path", path]);
/** Changes come in swarms. */
const pause = 50;
/** How often git is asked about a repository that it can't read, while somebody sees it. */
const mendPause = 30_000;
/** While nobody does, so many of these pauses go by. */
const unseenPauses = 10;
/** How often a checkout is looked at that can't be watched, while somebody sees it. */
const lookPause = 3000;
/**
 * How long the daemon waits before it watches again, once the system has run out of watches. Until then, a checkout
 * that can't be watched is looked at only while somebody sees it.
 */
const fullPause = 300_000;

/**
 * A client's list of hundreds of workspaces has them all watched. Beginning takes several programs and a walk through all
 * folders, so that doing it for all at once would hold up what is on the screen.
 */
const oneBeginningAtATime = createUrgentFirstQueue();
const folderWatch = new FolderWatch();
/** Many checkouts can't be watched for the same reason. */
const said = new Set<string>();
let isFullUntil = 0;

interface CheckoutEvents {
  /**
   * Something may be different in the checkout or its repository. Called again only after that has been dealt with. Resolves
   * with whether git can read it.
   */
  changed: () => Promise<boolean>;
  /** Whether somebody looks at it right now. */
  isShown: () => boolean;
  /** Whether something may be different in the checkout after this ref has changed: others may share the repository. */
  isNews: (ref: string) => boolean;
}

interface FewOptions {
  isIgnored?: (path: string) => boolean;
  tell?: (path: string) => void;
}

/**
 * Tells when something may have changed in a checkout, and follows what becomes of its folder. Where the system has no
 * more watches it looks now and then.
 */
export class WatchedCheckout {
  readonly #cwd: string;
  readonly #events: CheckoutEvents;
  readonly #oneAfterAnother = createSerialQueue();
  #isWaiting = false;
  /** From an event until that has been dealt with. */
  #isBusy = false;
  /** The refs that have changed meanwhile, and were no news then. */
  readonly #laterNews = new Set<string>();
  #isOver = false;
  /** Git has found nothing there that it can read. */
  #isWithoutRepository = false;
  #isBeginningSoon = false;
  /** What git said to be ignored when the watch began. */
  #ignored: string | undefined;
  #stopWatching: (() => void) | undefined;

  constructor(cwd: string, events: CheckoutEvents) {
    this.#cwd = cwd;
    this.#events = events;
    this.#start();
  }

  close(): void {
    this.#isOver = true;
    this.#stopWatching?.();
  }

  #start(): void {
    this.#begin().catch(() => {
      if (this.#isOver) return;
      if (existsSync(this.#cwd)) this.#waitForRepository();
      else void this.#lookNowAndThen(0);
    });
  }

  readonly #tellSoon = (): void => {
    if (this.#isWaiting) return;
    this.#isWaiting = this.#isBusy = true;
    void this.#oneAfterAnother(async () => {
      await setTimeout(pause);
      this.#isWaiting = false;
      if (!this.#isOver) this.#hearWhetherReadable(await this.#events.changed());
      this.#isBusy = this.#isWaiting;
      // While the checkout was looked at, another branch may have become its own.
      const refs = [...this.#laterNews];
      this.#laterNews.clear();
      refs.forEach((ref) => this.#hearOfRef(ref));
    });
  };

  #hearWhetherReadable(isReadable: boolean): void {
    if (this.#isOver) return;
    if (isReadable && this.#isWithoutRepository) this.#beginAnew();
    if (!isReadable && !this.#isWithoutRepository && existsSync(this.#cwd)) this.#waitForRepository();
  }

  #hearOfRef(ref: string): void {
    if (this.#events.isNews(ref.replace(/\.lock$/, ""))) this.#tellSoon();
    else if (this.#isBusy) this.#laterNews.add(ref);
  }

  /** On another branch, what was ignored may be part of the work. */
  #beginAnew(): void {
    if (this.#isBeginningSoon) return;
    this.#isBeginningSoon = true;
    this.#begin(true).catch(() => {}); // Then all stays as it is.
  }

  /** Fails outside a repository. With `isAnew` it does nothing where just that is ignored which was before. */
  #begin(isAnew = false): Promise<void> {
    return oneBeginningAtATime(this.#events.isShown, async () => {
      this.#isBeginningSoon = false;
      if (this.#isOver) return;
      const cwd = this.#cwd;
      const look = await prepareLook(cwd);
      const [root, places, ignored] = await Promise.all([
        realpath(cwd),
        git(cwd, ["rev-parse", "--path-format=absolute", ...gitPaths]),
        look(["ls-files", "--others", "--ignored", "--exclude-standard", "--directory", "-z"]),
      ]);
      if (this.#isOver || (isAnew && ignored === this.#ignored)) return;
      this.#ignored = ignored;
      this.#stopWatching?.();
      if (Date.now() < isFullUntil) return void this.#lookNowAndThen(isFullUntil);
      const ignoredPaths = ignored.split("\0").filter(Boolean);
      const [head = "", index = "", refs = ""] = places.trim().split("\n");
      const repository = this.#watchFew([head, index, refs], {
        tell: (path) => (path.startsWith(refs) ? this.#hearOfRef(`refs${path.slice(refs.length)}`) : this.#tellSoon()),
      });
      repository.on("change", (path) => basename(path) === "HEAD" && this.#beginAnew());
      await this.#watchFolders(
        root,
        ignoredPaths.map((path) => join(root, path.replace(/\/$/, ""))),
        repository,
      );
    });
  }

  /** Resolves when all folders are watched, or can't be. */
  #watchFolders(root: string, ignored: readonly string[], repository: FSWatcher): Promise<void> {
    return new Promise<void>((resolve) => {
      const stopFolders = folderWatch.add(root, ignored, {
        changed: () => {
          this.#tellSoon();
          resolve();
        },
        failed: (failure) => {
          this.#stopWatching?.();
          this.#giveUp(failure);
        },
      });
      this.#stopWatching = () => {
        stopFolders();
        void repository.close();
        resolve();
      };
    });
  }

  #watchFew(paths: readonly string[], { isIgnored = () => false, tell = this.#tellSoon }: FewOptions = {}): FSWatcher {
    const watcher = watch([...paths], { ignored: isIgnored });
    watcher.on("all", (_event, path) => tell(path));
    watcher.on("ready", this.#tellSoon); // Something may have changed before.
    watcher.on("error", (error) => {
      const { message } = describeWatchFailure(error);
      const isGone = message.includes("ENOENT"); // Git's locks disappear at once.
      if (!this.#isOver && !isGone) warnOnce(message);
    });
    return watcher;
  }

  #giveUp({ message, isFull }: WatchFailure): void {
    if (isFull) isFullUntil = Date.now() + fullPause;
    if (existsSync(this.#cwd)) warnOnce(message);
    void this.#lookNowAndThen(isFull ? isFullUntil : 0);
  }

  /** Until it can be watched again, perhaps. */
  async #lookNowAndThen(until: number): Promise<void> {
    let isStopped = false;
    this.#stopWatching = () => (isStopped = true);
    this.#tellSoon();
    do {
      await setTimeout(lookPause, undefined, { ref: false });
      if (isStopped) return;
      if (this.#events.isShown() && existsSync(this.#cwd)) await this.#oneAfterAnother(this.#events.changed);
    } while (Date.now() < until || !existsSync(this.#cwd));
    this.#start();
  }

  /**
   * A plain folder has nothing to tell until it becomes a repository, as when an agent is asked to make one. What keeps git
   * from reading one may be mended where no watch hears of it: in a person's own settings, or on a disk that comes back.
   */
  #waitForRepository(): void {
    this.#stopWatching?.();
    this.#isWithoutRepository = true;
    this.#ignored = undefined; // What was followed before is no longer.
    const isOfBeginning = (path: string) => path === this.#cwd || /[\\/]\.git([\\/][^\\/]+)?$/.test(path);
    // It tells of what it finds, too: a repository may have been made since git was asked.
    const watcher = this.#watchFew([this.#cwd], { isIgnored: (path) => !isOfBeginning(path) });
    let pauses = 0;
    const clock = setInterval(() => {
      const isDue = this.#events.isShown() || ++pauses % unseenPauses === 0;
      if (isDue && !isPlainFolder(this.#cwd)) this.#tellSoon();
    }, mendPause).unref();
    this.#stopWatching = () => {
      this.#isWithoutRepository = false;
      clearInterval(clock);
      void watcher.close();
    };
  }
}

function warnOnce(message: string): void {
  if (said.has(message)) return;
  said.add(message);
  console.warn(`[Checkouts] ${message}`);
}

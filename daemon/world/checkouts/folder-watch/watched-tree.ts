import { readdirSync, statSync, watch, type FSWatcher } from "node:fs";
import { basename, join, sep } from "node:path";

export interface TreeEvents {
  /** Something in it may be different. */
  changed: () => void;
  /** It is gone, or the system has no more watches. Nothing more is heard of it. */
  failed: (error: unknown) => void;
}

interface WatchedFolder {
  path: string;
  watcher: FSWatcher;
  folders: Map<string, WatchedFolder>;
}

const neverWatched = new Set([".git", "node_modules"]);
/** Changes come in swarms. In milliseconds. */
const pause = 20;
const longPause = 1000;
/** Linux keeps 16,384 events for whoever is slow to hear them, and drops the others without a word. */
const largeSwarm = 4000;

/**
 * Watches a folder with all that is in it. Linux watches single folders only, so that each new one has to be found; the
 * other systems watch a whole tree at once.
 */
export class WatchedTree {
  readonly #ignored: ReadonlySet<string>;
  readonly #events: TreeEvents;
  readonly #isOneWatch: boolean;
  /** In which folders may have come or gone. */
  readonly #unsure = new Set<WatchedFolder>();
  #root: WatchedFolder;
  #rootIdentity: string | undefined;
  #swarm = 0;
  #next: NodeJS.Timeout | undefined;
  #calm: NodeJS.Timeout | undefined;

  /** `ignored` has the paths of what is not worth watching. Throws what `failed` would tell. */
  constructor(
    root: string,
    ignored: ReadonlySet<string>,
    events: TreeEvents,
    isOneWatch = process.platform !== "linux",
  ) {
    this.#ignored = ignored;
    this.#events = events;
    this.#isOneWatch = isOneWatch;
    this.#root = this.#open(root);
  }

  close(): void {
    clearTimeout(this.#next);
    clearTimeout(this.#calm);
    this.#close(this.#root);
  }

  #open(root: string): WatchedFolder {
    this.#rootIdentity = identify(root);
    const folder = this.#watch(root);
    try {
      this.#findFolders(folder);
      return folder;
    } catch (error) {
      this.#close(folder); // Whoever else needs watches gets these.
      throw error;
    }
  }

  #watch(path: string): WatchedFolder {
    const watcher = watch(path, { recursive: this.#isOneWatch }, (kind, name) => this.#hear(folder, kind, name));
    const folder: WatchedFolder = { path, watcher, folders: new Map() };
    watcher.on("error", (error) => folder === this.#root && this.#fail(error));
    return folder;
  }

  #findFolders(folder: WatchedFolder): void {
    if (this.#isOneWatch) return;
    const found = whereInReach(() => readdirSync(folder.path, { withFileTypes: true })) ?? [];
    for (const entry of found) {
      const path = join(folder.path, entry.name);
      if (!entry.isDirectory() || folder.folders.has(entry.name) || this.#isIgnored(path)) continue;
      const inner = whereInReach(() => this.#watch(path));
      if (!inner) continue;
      folder.folders.set(entry.name, inner);
      this.#findFolders(inner);
    }
  }

  #close(folder: WatchedFolder): void {
    folder.watcher.close();
    this.#unsure.delete(folder);
    for (const inner of folder.folders.values()) this.#close(inner);
  }

  #isIgnored(path: string): boolean {
    return this.#ignored.has(path) || neverWatched.has(basename(path));
  }

  #hear(folder: WatchedFolder, kind: string, name: string | null): void {
    if (name !== null && this.#isUnheard(folder.path, name)) return;
    this.#swarm++;
    if (kind === "rename" && name !== null) {
      // A folder tells of its own end by its own name, which something in it may have as well.
      if (folder === this.#root && name === basename(folder.path) && identify(folder.path) !== this.#rootIdentity)
        return this.#fail(new Error(`${folder.path} was moved or deleted.`));
      const before = folder.folders.get(name);
      if (before) this.#close(before);
      folder.folders.delete(name);
      this.#unsure.add(folder);
    }
    this.#next ??= setTimeout(() => this.#tell(), pause);
  }

  /** A watch of a whole tree tells of everything. */
  #isUnheard(folder: string, name: string): boolean {
    let path = folder;
    return name.split(sep).some((part) => this.#isIgnored((path = join(path, part))));
  }

  #tell(): void {
    this.#next = undefined;
    try {
      for (const folder of this.#unsure) this.#findFolders(folder);
    } catch (error) {
      return this.#fail(error);
    }
    this.#unsure.clear();
    clearTimeout(this.#calm);
    this.#calm = setTimeout(() => this.#calmDown(), longPause);
    this.#events.changed();
  }

  #calmDown(): void {
    const mayHaveMissed = this.#swarm >= largeSwarm;
    this.#swarm = 0;
    if (!mayHaveMissed || this.#isOneWatch) return;
    this.#close(this.#root);
    try {
      this.#root = this.#open(this.#root.path);
      this.#events.changed();
    } catch (error) {
      this.#fail(error);
    }
  }

  #fail(error: unknown): void {
    this.close();
    this.#events.failed(error);
  }
}

/** Tells a folder from another one that was made in its place. */
function identify(path: string): string | undefined {
  const found = statSync(path, { throwIfNoEntry: false });
  return found && `${found.ino} ${found.birthtimeMs}`;
}

/** A folder may be gone by now, or closed to the daemon. */
function whereInReach<Result>(look: () => Result): Result | undefined {
  try {
    return look();
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    if (["ENOENT", "ENOTDIR", "EACCES", "EPERM", "ELOOP"].includes(code)) return undefined;
    throw error;
  }
}

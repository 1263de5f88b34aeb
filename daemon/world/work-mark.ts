import { renameSync, statSync, utimesSync } from "node:fs";
import { rm, writeFile } from "node:fs/promises";
import { uptime } from "node:os";
import { join } from "node:path";

const pauseMs = 30_000;

/**
 * Tells whether the machine went down while the daemon was at work, as in a power cut. Nothing else can cost what was
 * written: the system has it at once, but brings it to the disk only some seconds later.
 *
 * The mark is a file that lies in the daemon's folder while it is at work. A daemon that is killed leaves it behind too,
 * but then the machine runs on; so only a mark that is older than the machine's last start counts.
 */
export class WorkMark {
  readonly #path: string;
  /** Its time is that of the first start after the machine had last gone down. */
  readonly #lossPath: string;
  #again: NodeJS.Timeout | undefined;

  constructor(home: string) {
    this.#path = join(home, "at-work");
    this.#lossPath = join(home, "power-lost");
  }

  /** Of files that are older, the disk may lack some. 0 when the machine never went down. To be called before `set`. */
  findLastLoss(): number {
    const startedAt = Date.now() - uptime() * 1000;
    if (findTime(this.#path) < startedAt) {
      renameSync(this.#path, this.#lossPath); // Which also a full disk allows.
      utimesSync(this.#lossPath, new Date(), new Date());
    }
    return findTime(this.#lossPath, 0);
  }

  /** To be called before clients hear of anything. Where the disk is full, it is set as soon as there is room. */
  async set(): Promise<void> {
    try {
      await writeFile(this.#path, "", { flush: true });
    } catch (error) {
      console.error("[WorkMark]", error);
      this.#again = setTimeout(() => void this.set(), pauseMs).unref();
    }
  }

  async clear(): Promise<void> {
    clearTimeout(this.#again);
    await rm(this.#path, { force: true });
  }
}

const findTime = (path: string, otherwise = Infinity) =>
  statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? otherwise;

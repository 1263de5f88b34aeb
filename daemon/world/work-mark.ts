import { rm, stat, writeFile } from "node:fs/promises";
import { uptime } from "node:os";
import { join } from "node:path";

/**
 * Tells whether the machine went down while the daemon was at work, as in a power cut. Nothing else can cost what was
 * written: the system has it at once, but brings it to the disk only some seconds later.
 *
 * The mark is a file that lies in the daemon's folder while it is at work. A daemon that is killed leaves it behind too,
 * but then the machine runs on; so only a mark that is older than the machine's last start counts.
 */
export class WorkMark {
  readonly #path: string;

  constructor(home: string) {
    this.#path = join(home, "at-work");
  }

  async hasLostPower(): Promise<boolean> {
    const startedAt = Date.now() - uptime() * 1000;
    const mark = await stat(this.#path).catch(() => undefined);
    return mark !== undefined && mark.mtimeMs < startedAt;
  }

  /** To be called before clients hear of anything. */
  set(): Promise<void> {
    return writeFile(this.#path, "", { flush: true });
  }

  clear(): Promise<void> {
    return rm(this.#path, { force: true });
  }
}

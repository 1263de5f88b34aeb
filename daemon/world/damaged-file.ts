import { copyFileSync, renameSync } from "node:fs";

/** What the daemon has written itself can't be understood. */
export class DamagedFileError extends Error {
  readonly path: string;

  constructor(path: string, cause: unknown) {
    super(`${path} is damaged. Mend or remove it.`, { cause });
    this.path = path;
  }
}

/**
 * For what the daemon can do without. The file gets another name, which the log tells, so that it can be repaired.
 * `stays` leaves it in its place as well.
 */
export function setAside({ path, cause }: DamagedFileError, stays = false): void {
  const place = `${path}.damaged-${Date.now()}`;
  if (stays) copyFileSync(path, place);
  else renameSync(path, place);
  const rest = stays ? "with what can be read of it" : "without";
  console.error(`[Data] ${path} is damaged. It lies in ${place} now, and the daemon goes on ${rest}.`, cause);
}

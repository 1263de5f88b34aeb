import { constants, type BigIntStats } from "node:fs";
import { open, stat, type FileHandle } from "node:fs/promises";

/** Of what is read at one go. */
export const mostBytes = 100 * 1024 * 1024;

/**
 * Opens a file that may be anyone's: a project can hold a link to a pipe or a device. To open those can take for ever, and
 * four that wait keep the daemon from all other files. The caller closes it.
 */
export async function openRealFile(path: string): Promise<{ file: FileHandle; found: BigIntStats }> {
  // Some devices do something as soon as they are opened, so this comes first; another file may have come since.
  requireFile(await stat(path, { bigint: true }));
  const file = await open(path, constants.O_RDONLY | (constants.O_NONBLOCK ?? 0));
  try {
    const found = await file.stat({ bigint: true });
    requireFile(found);
    return { file, found };
  } catch (error) {
    await file.close();
    throw error;
  }
}

function requireFile(found: BigIntStats): void {
  if (!found.isFile()) throw new Error("This is not a file.");
}

/** Undefined when there are more bytes than wanted. The size that a file states can be wrong. */
export async function readUpTo(file: FileHandle, most = mostBytes): Promise<Buffer | undefined> {
  const bytes = Buffer.concat(await file.createReadStream({ end: most, autoClose: false }).toArray());
  return bytes.length > most ? undefined : bytes;
}

/** Throws when it is no file, or too long. */
export async function readRealFile(path: string, most?: number): Promise<Buffer> {
  const { file } = await openRealFile(path);
  try {
    const bytes = await readUpTo(file, most);
    if (!bytes) throw new Error(`${path} is too long.`);
    return bytes;
  } finally {
    await file.close();
  }
}

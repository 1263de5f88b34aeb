import type { BigIntStats, Stats } from "node:fs";
import { access, chmod, chown, constants, rename, rm, stat, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { newId } from "../../../src/base/random.ts";
import { createSerialQueue } from "../../../src/base/serial-queue.ts";
import type { FileVersion, FileWriteResult } from "../../../src/protocol/file-messages.ts";
import { describeFileError, isMissing } from "./file-error.ts";
import { fromHome } from "./from-home.ts";
import { findInside } from "./inside.ts";

export interface FilePlace {
  cwd: string;
  /** In the folder. */
  path: string;
}

export interface ExpectedVersion {
  expectedModifiedAt: string;
  expectedRevision?: string | undefined;
}

/** Which state of a file this is. Two within a millisecond have different revisions. */
export function describeVersion({ size, mtime, mtimeNs }: BigIntStats) {
  return { size: Number(size), modifiedAt: mtime.toISOString(), revision: `${mtimeNs.toString(36)}-${size}` };
}

export async function readVersion({ cwd, path }: FilePlace): Promise<FileVersion> {
  try {
    const found = await stat(await findInside(...fromHome(cwd, path)), { bigint: true });
    if (!found.isFile()) return { status: "error", cwd, path, error: "This is not a file." };
    return { status: "ready", cwd, path, ...describeVersion(found) };
  } catch (error) {
    if (isMissing(error)) return { status: "missing", cwd, path };
    return { status: "error", cwd, path, error: describeFileError(error) };
  }
}

/** One write at a time, so that no other client's comes between the look at the file and the write. */
const oneAfterAnother = createSerialQueue();

/** Replaces the whole text, if the file is still what the editor began with. */
export function writeText(place: FilePlace, text: string, expected: ExpectedVersion): Promise<FileWriteResult> {
  return oneAfterAnother(async () => {
    let version = await readVersion(place);
    const isExpected = () => version.status === "ready" && isVersion(version, expected);
    if (!isExpected()) return { status: "conflict", version };
    try {
      const written = await replaceText(await findInside(...fromHome(place.cwd, place.path)), text, async () => {
        // Other programs write without asking.
        version = await readVersion(place);
        return isExpected();
      });
      return written ? { status: "written", ...describeVersion(written) } : { status: "conflict", version };
    } catch (error) {
      return { status: "error", error: describeFileError(error) };
    }
  });
}

function isVersion(
  { modifiedAt, revision }: Extract<FileVersion, { status: "ready" }>,
  { expectedModifiedAt, expectedRevision }: ExpectedVersion,
): boolean {
  return expectedRevision === undefined ? modifiedAt === expectedModifiedAt : revision === expectedRevision;
}

/**
 * A full disk or a crash leaves the old text. The file keeps its rights, and its owner where that is allowed; a new one
 * gets what is usual. `isStillWanted` is asked when all but the last step is done: after a no everything stays as it is.
 * Gives back what was written, whatever stands there by now.
 */
export async function replaceText(
  place: string,
  text: string,
  isStillWanted: () => Promise<boolean> = async () => true,
): Promise<BigIntStats | null> {
  const before = await findFile(place);
  if (before) await access(place, constants.W_OK);
  const draft = join(dirname(place), `.${newId()}`);
  try {
    await writeFile(draft, text, { flag: "wx" });
    if (before) {
      await chown(draft, before.uid, before.gid).catch(() => {}); // Only few may give files away.
      await chmod(draft, before.mode);
    }
    const written = await stat(draft, { bigint: true });
    if (await isStillWanted()) {
      await rename(draft, place);
      return written;
    }
    await rm(draft);
    return null;
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  }
}

/** Nothing when there is no such file. */
async function findFile(place: string): Promise<Stats | undefined> {
  try {
    return await stat(place);
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

import type { BigIntStats, Stats } from "node:fs";
import { access, chmod, chown, constants, mkdir, readFile, rename, rm, stat, writeFile } from "node:fs/promises";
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

/**
 * Replaces the whole text, if the file is still what the editor began with. The next text lies in a folder of the daemon's
 * own until it is whole.
 */
export function writeText(
  place: FilePlace,
  text: string,
  expected: ExpectedVersion,
  draftFolder: string,
): Promise<FileWriteResult> {
  return oneAfterAnother(async () => {
    let version = await readVersion(place);
    const isExpected = () => version.status === "ready" && isVersion(version, expected);
    if (!isExpected()) return { status: "conflict", version };
    try {
      await prepareDrafts(draftFolder);
      const written = await replaceText(await findInside(...fromHome(place.cwd, place.path)), text, {
        draftFolder,
        async isStillWanted() {
          // Other programs write without asking.
          version = await readVersion(place);
          return isExpected();
        },
      });
      return written ? { status: "written", ...describeVersion(written) } : { status: "conflict", version };
    } catch (error) {
      return { status: "error", error: describeFileError(error) };
    }
  });
}

const prepared = new Set<string>();

/** Without what a crash has left there. */
async function prepareDrafts(folder: string): Promise<void> {
  if (prepared.has(folder)) return;
  await rm(folder, { recursive: true, force: true });
  await mkdir(folder, { recursive: true, mode: 0o700 });
  prepared.add(folder);
}

function isVersion(
  { modifiedAt, revision }: Extract<FileVersion, { status: "ready" }>,
  { expectedModifiedAt, expectedRevision }: ExpectedVersion,
): boolean {
  return expectedRevision === undefined ? modifiedAt === expectedModifiedAt : revision === expectedRevision;
}

interface Replacing {
  /** Asked when all but the last step is done: after a no everything stays as it is. */
  isStillWanted?: () => Promise<boolean>;
  /** Where the next text lies until it is whole. In the file's own folder a commit could take it along after a crash. */
  draftFolder?: string;
}

/** The file can't be replaced: another disk or program holds it, or its folder takes no new files. */
const irreplaceable = new Set(["EBUSY", "EXDEV", "EACCES", "EPERM", "EROFS"]);

/**
 * A full disk or a crash leaves the old text. The file keeps its rights, and its owner where that is allowed; a new one
 * gets what is usual. One that has several names, or can't be replaced, is written in its place. Gives back what was
 * written, whatever stands there by now.
 */
export async function replaceText(place: string, text: string, options: Replacing = {}): Promise<BigIntStats | null> {
  const { isStillWanted = async () => true, draftFolder = dirname(place) } = options;
  const before = await findFile(place);
  if (before) await access(place, constants.W_OK);
  if (before && before.nlink > 1) return (await isStillWanted()) ? writeInPlace(place, text) : null;
  const draft = join(draftFolder, `.${newId()}`);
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
    await rm(draft, { force: true }).catch(() => {});
    if (!irreplaceable.has((error as NodeJS.ErrnoException).code ?? "")) throw error;
    // Another disk may hold the drafts, and not the file.
    if (draftFolder !== dirname(place)) return replaceText(place, text, { isStillWanted });
    if (!before) throw error;
    return (await isStillWanted()) ? writeInPlace(place, text) : null;
  }
}

async function writeInPlace(place: string, text: string): Promise<BigIntStats> {
  const before = await readFile(place);
  try {
    await writeFile(place, text);
  } catch (error) {
    await writeFile(place, before).catch(() => {}); // The disk was full, and had room for this.
    throw error;
  }
  return stat(place, { bigint: true });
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

import type { BigIntStats } from "node:fs";
import { access, chmod, constants, rename, rm, stat, writeFile } from "node:fs/promises";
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

/** One write at a time, so that no other one comes between the check and the write. */
const oneAfterAnother = createSerialQueue();

/** Replaces the whole text, if the file is still what the editor began with. */
export function writeText(place: FilePlace, text: string, expected: ExpectedVersion): Promise<FileWriteResult> {
  return oneAfterAnother(async () => {
    const version = await readVersion(place);
    if (version.status !== "ready" || !isExpected(version, expected)) return { status: "conflict", version };
    try {
      await replaceText(await findInside(...fromHome(place.cwd, place.path)), text);
    } catch (error) {
      return { status: "error", error: describeFileError(error) };
    }
    const written = await readVersion(place);
    return written.status === "ready" ? { ...written, status: "written" } : { status: "conflict", version: written };
  });
}

function isExpected(
  { modifiedAt, revision }: Extract<FileVersion, { status: "ready" }>,
  { expectedModifiedAt, expectedRevision }: ExpectedVersion,
): boolean {
  return expectedRevision === undefined ? modifiedAt === expectedModifiedAt : revision === expectedRevision;
}

/** A full disk or a crash leaves the old text. The file keeps its rights; a new one gets those that are usual. */
export async function replaceText(place: string, text: string): Promise<void> {
  const mode = await readMode(place);
  if (mode !== undefined) await access(place, constants.W_OK);
  const draft = `${place}.${newId()}`;
  try {
    await writeFile(draft, text, { flag: "wx" });
    if (mode !== undefined) await chmod(draft, mode);
    await rename(draft, place);
  } catch (error) {
    await rm(draft, { force: true });
    throw error;
  }
}

/** Nothing when there is no such file. */
async function readMode(place: string): Promise<number | undefined> {
  try {
    return (await stat(place)).mode;
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

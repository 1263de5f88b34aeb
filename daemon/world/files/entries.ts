import { isUtf8 } from "node:buffer";
import { cp, lstat, mkdir, readdir, rename, rm, stat, writeFile } from "node:fs/promises";
import { basename, dirname, extname, join, sep } from "node:path";
import type { FileExplorerDirectory, FileExplorerEntry } from "../../../src/protocol/file-messages.ts";
import { findEntry, findInside, toClientPath } from "./inside.ts";

// All paths are relative to the folder that comes first.

export async function listEntries(folder: string, path: string): Promise<FileExplorerDirectory> {
  const place = await findInside(folder, path);
  const entries = (await readdir(place, { encoding: "buffer" })).map(
    async (bytes): Promise<FileExplorerEntry | undefined> => {
      const name = bytes.toString();
      // An old disk can have names that are no text. They are shown, though no client can ask for them.
      const entry = isUtf8(bytes) ? join(place, name) : Buffer.concat([Buffer.from(join(place, sep)), bytes]);
      // A link shows what it leads to, if that is there; what has just been deleted is left out.
      const found = await stat(entry).catch(() => lstat(entry).catch(() => undefined));
      return (
        found && {
          name,
          path: toClientPath(path, name),
          kind: found.isDirectory() ? "directory" : "file",
          size: found.size,
          modifiedAt: found.mtime.toISOString(),
        }
      );
    },
  );
  const found = (await Promise.all(entries)).filter((entry) => entry !== undefined);
  return { path: toClientPath(path), entries: found };
}

export async function createEntry(
  folder: string,
  parentPath: string,
  name: string,
  kind: FileExplorerEntry["kind"],
): Promise<string> {
  const path = join(parentPath, requireName(name));
  const place = await findEntry(folder, path);
  if (kind === "directory") await mkdir(place);
  else await writeFile(place, "", { flag: "wx" });
  return toClientPath(path);
}

/** In its own folder. */
export async function renameEntry(folder: string, path: string, name: string): Promise<string> {
  const renamed = join(dirname(path), requireName(name));
  const [from, to] = [await findEntry(folder, path), await findEntry(folder, renamed)];
  const [before, taken] = [await lstat(from), await lstat(to).catch(() => undefined)];
  // On some disks a name that differs only in its case leads to the same file.
  if (taken && taken.ino !== before.ino) throw new Error(`There is a "${name}" already.`);
  await rename(from, to);
  return toClientPath(renamed);
}

/** Makes "a copy.txt" of "a.txt", then "a copy 2.txt". The name of a folder has no ending. */
export async function duplicateEntry(folder: string, path: string): Promise<string> {
  const from = await findEntry(folder, path);
  const ending = (await lstat(from)).isDirectory() ? "" : extname(from);
  const start = basename(from, ending);
  const taken = new Set(await readdir(dirname(from)));
  let name = `${start} copy${ending}`;
  for (let number = 2; taken.has(name); number++) name = `${start} copy ${number}${ending}`;
  const to = join(dirname(from), name);
  await cp(from, to, { recursive: true, errorOnExist: true, force: false, verbatimSymlinks: true });
  return toClientPath(dirname(path), name);
}

export async function deleteEntry(folder: string, path: string): Promise<void> {
  await rm(await findEntry(folder, path), { recursive: true });
}

function requireName(name: string): string {
  if (name !== basename(name) || ["", ".", ".."].includes(name)) throw new Error(`"${name}" can't be a name here.`);
  return name;
}

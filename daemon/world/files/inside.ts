import { lstat, realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, normalize, relative, resolve, sep } from "node:path";

/** Where something in a folder really lies. Refuses what lies outside the folder, also by way of a link. */
export async function findInside(folder: string, path: string): Promise<string> {
  const root = await realpath(folder);
  const place = await realpath(resolve(root, path));
  if (leadsOut(relative(root, place))) throw new Error(`${path} is outside of ${folder}.`);
  return place;
}

/**
 * Where something in a folder lies, or would lie: it may be missing, and so may the folders above it. Refuses what lies
 * outside the folder, also by way of a link.
 */
export async function findPlace(folder: string, path: string): Promise<string> {
  const root = await realpath(folder);
  const place = await resolveLinks(resolve(root, path));
  if (leadsOut(relative(root, place))) throw new Error(`${path} is outside of ${folder}.`);
  return place;
}

async function resolveLinks(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ENOENT") throw error;
  }
  const isThere = await lstat(path).catch(() => undefined);
  if (isThere) throw new Error(`${path} is a link that leads nowhere.`);
  return join(await resolveLinks(dirname(path)), basename(path));
}

/** Whether a path leaves the folder that it starts in, going by its text alone. */
export function leadsOut(path: string): boolean {
  const way = normalize(path);
  return way === ".." || way.startsWith(`..${sep}`) || isAbsolute(way);
}

/** The same for the entry itself, also when it is a link or not there yet. */
export async function findEntry(folder: string, path: string): Promise<string> {
  const wanted = resolve(folder, path);
  return join(await findInside(folder, dirname(wanted)), basename(wanted));
}

/** Clients have slashes in their paths, and a dot for the folder itself. */
export function toClientPath(...parts: string[]): string {
  return join(...parts)
    .split(sep)
    .join("/");
}

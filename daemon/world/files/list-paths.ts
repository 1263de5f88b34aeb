import { readdir, stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { FileExplorerEntry } from "../../../src/protocol/file-messages.ts";
import { prepareLook } from "../checkouts/look-with-git.ts";

export type FoundPath = Pick<FileExplorerEntry, "path" | "kind">;
type ListedPath = FoundPath & { isLink: boolean };

const mostWalked = 20_000;

/** What lies anywhere in a folder, without what git ignores or, elsewhere, what is hidden. */
export async function listPaths(folder: string): Promise<FoundPath[]> {
  const [listed, deleted] = await list(folder).catch(() => []);
  if (listed === undefined) return walk(folder);
  const gone = new Set(deleted?.split("\0"));
  const files = new Set<string>();
  const folders = new Set<string>();
  for (const entry of listed.split("\0")) {
    const { path, isRepository } = readEntry(entry);
    if (path && !gone.has(path)) (isRepository ? folders : files).add(path);
  }
  for (const entry of [...folders, ...files]) {
    for (let path = dirname(entry); path !== "." && !folders.has(path); path = dirname(path)) folders.add(path);
  }
  const toPaths = (paths: Iterable<string>, kind: FoundPath["kind"]) => [...paths].map((path) => ({ path, kind }));
  return [...toPaths(folders, "directory"), ...toPaths(files, "file")];
}

/** Git lists another repository within this one as it does a file: with a mode of its own, or a "/" at the end. */
function readEntry(entry: string): { path: string; isRepository: boolean } {
  const [, mode, path = entry] = /^(\d{6}) [\da-f]+ \d\t(.*)$/s.exec(entry) ?? [];
  return { path: path.replace(/\/$/, ""), isRepository: mode === "160000" || path.endsWith("/") };
}

async function list(folder: string): Promise<string[]> {
  const look = await prepareLook(folder);
  return Promise.all([
    look(["ls-files", "-z", "--stage", "--others", "--exclude-standard"]),
    look(["ls-files", "-z", "--deleted"]),
  ]);
}

/** What is near the top comes first, up to a number of entries. Hidden folders are left out. */
export async function walk(folder: string): Promise<FoundPath[]> {
  const found: FoundPath[] = [];
  const folders = [""];
  for (const parent of folders) {
    if (found.length > mostWalked) break;
    for (const { path: name, kind, isLink } of await listFolder(join(folder, parent))) {
      if (name.startsWith(".") || name === "node_modules") continue;
      const path = parent ? `${parent}/${name}` : name;
      found.push({ path, kind });
      if (kind === "directory" && !isLink) folders.push(path); // A link may lead back.
    }
  }
  return found;
}

/** Empty when it can't be read. A link counts as what it leads to. */
export async function listFolder(folder: string): Promise<ListedPath[]> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  return Promise.all(
    entries.map(async (entry): Promise<ListedPath> => {
      const isLink = entry.isSymbolicLink();
      const found = isLink ? await stat(join(folder, entry.name)).catch(() => entry) : entry;
      return { path: entry.name, kind: found.isDirectory() ? "directory" : "file", isLink };
    }),
  );
}

import { homedir } from "node:os";
import { basename, dirname, isAbsolute, join } from "node:path";
import { sortBy } from "../sort-by.ts";
import { expandHome } from "./from-home.ts";
import { listFolder, listPaths, walk, type FoundPath } from "./list-paths.ts";

export interface PathQuery {
  query: string;
  /** Where to look: then paths are relative to it. Without it they are absolute, and begin at the user's home. */
  cwd?: string | undefined;
  includeFiles?: boolean | undefined;
  includeDirectories?: boolean | undefined;
  /** "suffix" finds paths that end with the query. */
  matchMode?: "fuzzy" | "suffix" | undefined;
  limit?: number | undefined;
}

/** The paths that the typed text may stand for, the likeliest first. */
export async function suggestPaths({ query, cwd, matchMode, limit = 50, ...include }: PathQuery): Promise<FoundPath[]> {
  const { includeFiles = false, includeDirectories = true } = include;
  const { folder, wanted, paths } = await look(query.trim(), cwd);
  const rank = matchMode === "suffix" ? rankEnding : rankLikeness;
  const found = paths.flatMap((entry) => {
    const place = (entry.kind === "file" ? includeFiles : includeDirectories) ? rank(entry.path, wanted) : undefined;
    return place === undefined ? [] : { ...entry, place };
  });
  const order = (["place", "length", "path"] as const).map((key) => ({ key, direction: "asc" as const }));
  return sortBy(found, order, {
    place: ({ place }) => place,
    length: ({ path }) => path.length,
    path: ({ path }) => path,
  })
    .slice(0, limit)
    .map(({ path, kind }) => ({ path: join(folder, path), kind }));
}

/** In which folder to look for what, and all that is there. */
async function look(query: string, cwd?: string): Promise<{ folder: string; wanted: string; paths: FoundPath[] }> {
  if (cwd !== undefined) return { folder: "", wanted: query.replace(/^\.\//, ""), paths: await listPaths(cwd) };
  const path = expandHome(query);
  if (!isAbsolute(path)) return { folder: homedir(), wanted: path, paths: await walk(homedir()) };
  const [folder, wanted] = path.endsWith("/") ? [path, ""] : [dirname(path), basename(path)];
  const paths = (await listFolder(folder)).filter((entry) => wanted.startsWith(".") || !entry.path.startsWith("."));
  return { folder, wanted, paths };
}

const rankEnding = (path: string, wanted: string) => (`/${path}`.endsWith(`/${wanted}`) ? 0 : undefined);

function rankLikeness(path: string, wanted: string): number | undefined {
  const [text, query] = [path.toLowerCase(), wanted.toLowerCase()];
  const name = text.slice(text.lastIndexOf("/") + 1);
  if (name.startsWith(query)) return 0;
  if (name.includes(query)) return 1;
  if (text.includes(query)) return 2;
  return hasInOrder(text, query) ? 3 : undefined;
}

function hasInOrder(text: string, letters: string): boolean {
  let from = 0;
  return Array.from(letters).every((letter) => (from = text.indexOf(letter, from) + 1) > 0);
}

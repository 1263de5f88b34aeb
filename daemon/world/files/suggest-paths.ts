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
  const rank = matchMode === "suffix" ? rankByEnding(wanted) : rankByLikeness(wanted);
  const found = paths.flatMap((entry) => {
    const place = (entry.kind === "file" ? includeFiles : includeDirectories) ? rank(entry.path) : undefined;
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

/** How likely a path is meant: the lower, the likelier. Nothing for one that is not. */
type Rank = (path: string) => number | undefined;

const rankByEnding =
  (wanted: string): Rank =>
  (path) =>
    `/${path}`.endsWith(`/${wanted}`) ? 0 : undefined;

/** A name can have a space in it, so those that hold the whole text come before those that have each of its words. */
function rankByLikeness(wanted: string): Rank {
  const whole = wanted.toLowerCase();
  const words = whole.split(/\s+/);
  return (path) => {
    const text = path.toLowerCase();
    const place = findPlace(text, whole);
    if (place !== undefined) return place;
    let worst = 0;
    for (const word of words) {
      const rank = findPlace(text, word) ?? (hasInOrder(text, word) ? 3 : undefined);
      if (rank === undefined) return undefined;
      worst = Math.max(worst, rank);
    }
    return 3 + worst;
  };
}

/** 0 where the name begins with it, 1 where it has it elsewhere, and 2 where only its folders do. */
function findPlace(path: string, wanted: string): 0 | 1 | 2 | undefined {
  if (!path.includes(wanted)) return undefined;
  const name = path.slice(path.lastIndexOf("/") + 1);
  if (name.startsWith(wanted)) return 0;
  return name.includes(wanted) ? 1 : 2;
}

function hasInOrder(text: string, letters: string): boolean {
  let from = 0;
  for (const letter of letters) {
    from = text.indexOf(letter, from) + 1;
    if (from === 0) return false;
  }
  return true;
}

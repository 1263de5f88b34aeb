import { cpSync, existsSync, globSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join, relative } from "node:path";

// A build is made in a folder beside the one that is served, since people open its pages meanwhile.

/** How long open pages may ask for pieces of a build after its end, in milliseconds. */
const longestVisit = 30 * 86_400_000;
/** Whoever works on the app builds it many times a day. */
const mostEarlierBuilds = 10;

/** What the build was made from. Without this it has not come to its end. */
const markOf = (build: string) => join(build, ".made-from");
/** The pieces of earlier builds that it has besides its own, and when each of those builds was replaced. */
const earlierPiecesOf = (build: string) => join(build, ".earlier-pieces.json");

/** The build before this one. */
export const earlierBuild = (dist: string) => `${dist}.before`;

export function isMadeFrom(build: string, source: string): boolean {
  return existsSync(markOf(build)) && readFileSync(markOf(build), "utf8") === source;
}

export function markBuild(build: string, source: string): void {
  writeFileSync(markOf(build), source);
}

/** Puts another build in its place. What pages that are open now may still ask for comes along. */
export function replaceBuild(dist: string, next: string): void {
  keepPieces(dist, next);
  const passing = `${dist}.passing`;
  rmSync(passing, { recursive: true, force: true });
  if (existsSync(dist)) renameSync(dist, passing);
  renameSync(next, dist);
  rmSync(earlierBuild(dist), { recursive: true, force: true });
  if (existsSync(passing)) renameSync(passing, earlierBuild(dist));
}

function keepPieces(from: string, to: string): void {
  const known = readEarlierPieces(from);
  const kept = readEarlierPieces(to);
  const now = Date.now();
  const times = [...new Set(Object.values(known))].toSorted((one, other) => other - one);
  const since = Math.max(now - longestVisit, times[mostEarlierBuilds - 2] ?? 0);
  const files = globSync("{_expo/static/{css,js/web},assets}/**", { cwd: from, withFileTypes: true });
  for (const file of files.filter((entry) => entry.isFile())) {
    const piece = relative(from, join(file.parentPath, file.name));
    const replacedAt = known[piece] ?? now;
    if (replacedAt < since || existsSync(join(to, piece))) continue;
    cpSync(join(from, piece), join(to, piece));
    kept[piece] = replacedAt;
  }
  writeFileSync(earlierPiecesOf(to), JSON.stringify(kept));
}

function readEarlierPieces(build: string): Record<string, number> {
  const path = earlierPiecesOf(build);
  return existsSync(path) ? (JSON.parse(readFileSync(path, "utf8")) as Record<string, number>) : {};
}

import { realpathSync } from "node:fs";
import { basename, delimiter, dirname, isAbsolute, join } from "node:path";

/** A folder with the code of somebody who was never let in. */
interface StrangersFolder {
  /** Where it really lies. */
  path: string;
  /** The workspace under which its setup is kept. */
  workspaceId: string;
  /** Nobody has allowed yet what the code brings along. */
  isBlocked: boolean;
}

/** By their paths. Whoever is about to start a program asks here, and may know no more than where that will run. */
const folders = new Map<string, StrangersFolder>();

export function noteStrangersFolder(folder: StrangersFolder): void {
  const path = findRealPath(folder.path);
  folders.set(path, { ...folder, path });
}

/** The one in which something lies, also where a link leads into it. */
export function findStrangersFolder(path: string): StrangersFolder | undefined {
  if (folders.size === 0) return undefined;
  for (let place = findRealPath(path); ; place = dirname(place)) {
    const found = folders.get(place);
    if (found || place === dirname(place)) return found;
  }
}

export const isBlockedFolder = (path: string): boolean => findStrangersFolder(path)?.isBlocked ?? false;

/**
 * The environment for a program that starts in a folder. Where that may run nothing of its own, no program is looked for in
 * `node_modules/.bin` and its like, which are other folders wherever one is. Nor does git then take a bare repository for one,
 * unless it is told to: a branch can bring one along, whose settings name programs.
 */
export function fitEnvironment(folder: string, environment: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  if (!isBlockedFolder(folder)) return environment;
  const paths = Object.entries(environment).filter(([name]) => /^path$/i.test(name));
  const cleaned = paths.map(([name, value = ""]) => [name, value.split(delimiter).filter(isAbsolute).join(delimiter)]);
  const count = Number(environment["GIT_CONFIG_COUNT"] ?? 0);
  return {
    ...environment,
    ...Object.fromEntries(cleaned),
    GIT_CONFIG_COUNT: String(count + 1),
    [`GIT_CONFIG_KEY_${count}`]: "safe.bareRepository",
    [`GIT_CONFIG_VALUE_${count}`]: "explicit",
  };
}

/** Of what may be gone: a worktree that was put away comes back to its place. */
function findRealPath(path: string): string {
  try {
    return realpathSync.native(path);
  } catch {
    const parent = dirname(path);
    return parent === path ? path : join(findRealPath(parent), basename(path));
  }
}

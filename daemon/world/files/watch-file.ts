import { watch } from "node:fs";
import { readlink, realpath } from "node:fs/promises";
import { basename, dirname, join, parse, relative, resolve, sep } from "node:path";
import { describeFileError, isMissing } from "./file-error.ts";
import type { FilePlace } from "./file-version.ts";
import { fromHome } from "./from-home.ts";
import { leadsOut } from "./inside.ts";

/** Most programs empty a file before they write it anew. Who looks at once reads nothing, and loses the place in the text. */
const pause = 50;
/** Links can lead in a circle. */
const mostNames = 200;

/**
 * Tells whenever a file is changed, replaced, deleted or made, and when a folder or link on the way to it is. Gives back
 * what ends it.
 */
export function watchFile({ cwd, path }: FilePlace, tell: () => void): () => void {
  const [root, inFolder] = fromHome(cwd, path);
  let stops: (() => void)[] = [];
  let next: ReturnType<typeof setTimeout> | undefined;
  let hasMoved = true;
  let isOver = false;

  async function update(): Promise<void> {
    next = undefined;
    if (hasMoved) {
      hasMoved = false;
      const names = await listNamesOnTheWay(root, inFolder);
      if (isOver) return;
      const before = stops;
      stops = names.map((name) => watchName(name, onChange));
      for (const stop of before) stop();
    }
    tell();
  }
  function onChange(isReplaced: boolean): void {
    hasMoved ||= isReplaced;
    next ??= setTimeout(() => void update(), pause);
  }

  void update(); // Something may have changed before.
  return () => {
    isOver = true;
    clearTimeout(next);
    for (const stop of stops) stop();
  };
}

/** All folders and links that lead from a folder to a file, and the file itself, whether they are there or not. */
async function listNamesOnTheWay(folder: string, path: string): Promise<string[]> {
  const root = await realpath(folder).catch(() => resolve(folder));
  const names: string[] = [];
  const ahead = relative(root, resolve(root, path)).split(sep);
  for (let place = root; ahead.length > 0 && names.length < mostNames;) {
    const name = join(place, ahead.shift()!);
    // What lies outside of the folder is not read either.
    if (!leadsOut(relative(root, name))) names.push(name);
    const target = await readlink(name).catch(() => undefined);
    if (target === undefined) place = name;
    else {
      const there = resolve(place, target);
      place = parse(there).root;
      ahead.unshift(...relative(place, there).split(sep));
    }
  }
  return names;
}

function warn(error: unknown): void {
  if (!isMissing(error)) console.warn(`[Files] ${describeFileError(error)}`);
}

/** From its folder, which also hears when another one takes its place. */
function watchName(place: string, onChange: (isReplaced: boolean) => void): () => void {
  try {
    const watcher = watch(dirname(place), (event, name) => {
      if (name === null || name === basename(place)) onChange(event === "rename");
    });
    watcher.on("error", (error) => {
      warn(error);
      watcher.close();
    });
    return () => watcher.close();
  } catch (error) {
    warn(error); // Its folder may come yet, of which the one above tells.
    return () => {};
  }
}

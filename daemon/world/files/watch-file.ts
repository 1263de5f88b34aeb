import { watch as watchFolder } from "node:fs";
import { basename, dirname, resolve } from "node:path";
import { watch } from "chokidar";
import { describeFileError } from "./file-error.ts";
import type { FilePlace } from "./file-version.ts";
import { fromHome } from "./from-home.ts";

/** Most programs empty a file before they write it anew. Who looks at once reads nothing, and loses the place in the text. */
const pause = 50;

/** Tells whenever a file is changed, replaced, deleted or made. Gives back what ends it. */
export function watchFile({ cwd, path }: FilePlace, tell: () => void): () => void {
  let next: ReturnType<typeof setTimeout> | undefined;
  const onChange = () => {
    next ??= setTimeout(() => {
      next = undefined;
      tell();
    }, pause);
  };
  const [folder, inFolder] = fromHome(cwd, path);
  const file = resolve(folder, inFolder);
  const watcher = watch(file, { ignoreInitial: true });
  watcher.on("all", onChange);
  watcher.on("ready", onChange); // Something may have changed before.
  watcher.on("error", (error) => console.warn(`[Files] ${describeFileError(error)}`));
  const stopFollowing = listFoldersAbove(file, resolve(folder)).map((above) => followName(above, onChange));
  return () => {
    clearTimeout(next);
    void watcher.close();
    for (const stop of stopFollowing) stop();
  };
}

function listFoldersAbove(file: string, root: string): string[] {
  const folders: string[] = [];
  for (let above = dirname(file); above !== root && above !== dirname(above); above = dirname(above))
    folders.push(above);
  return folders;
}

/** A folder that gets another name takes the file along, of which the file's own watcher hears nothing. */
function followName(folder: string, onRenamed: () => void): () => void {
  try {
    const watcher = watchFolder(folder, (_event, name) => {
      if (name === basename(folder)) onRenamed();
    });
    watcher.on("error", () => watcher.close());
    return () => watcher.close();
  } catch {
    return () => {}; // There is no such folder, and so no file.
  }
}

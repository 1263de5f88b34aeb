import { resolve } from "node:path";
import { watch } from "chokidar";
import { describeFileError } from "./file-error.ts";
import type { FilePlace } from "./file-version.ts";
import { fromHome } from "./from-home.ts";

/** Tells whenever a file is changed, replaced, deleted or made. Gives back what ends it. */
export function watchFile({ cwd, path }: FilePlace, onChange: () => void): () => void {
  const watcher = watch(resolve(...fromHome(cwd, path)), { ignoreInitial: true });
  watcher.on("all", onChange);
  watcher.on("ready", onChange); // Something may have changed before.
  watcher.on("error", (error) => console.warn(`[Files] ${describeFileError(error)}`));
  return () => void watcher.close();
}

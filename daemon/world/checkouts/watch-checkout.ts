import { join } from "node:path";
import { watch } from "chokidar";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { git } from "./git.ts";

/** Where git writes when something is committed, staged, fetched or pushed, or another branch is checked out. */
const gitPaths = ["HEAD", "index", "refs"];
/** Changes come in swarms. */
const pause = 50;

/** Tells whenever something may have changed in a checkout or its repository. Gives back what ends it. */
export function watchCheckout(cwd: string, onChange: () => void): () => void {
  let timer: NodeJS.Timeout | undefined;
  const tellSoon = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      onChange();
    }, pause);
  };
  const ignored = new Set<string>();
  const watchers = [
    watch([], { ignoreInitial: true, ignored: [/[\\/](\.git|node_modules)$/, (path) => ignored.has(path)] }),
    watch([], { ignoreInitial: true }),
  ] as const;
  for (const watcher of watchers) {
    watcher.on("all", tellSoon);
    watcher.on("ready", tellSoon); // Something may have happened before.
    watcher.on("error", (error) => console.warn(`[Checkouts] ${toErrorMessage(error)}`));
  }

  async function begin(): Promise<void> {
    const findPaths = gitPaths.flatMap((path) => ["--git-path", path]);
    const [found, ignoredFolders] = await Promise.all([
      git(cwd, ["rev-parse", "--path-format=absolute", ...findPaths]),
      git(cwd, ["ls-files", "--others", "--ignored", "--exclude-standard", "--directory", "-z"]),
    ]);
    for (const path of ignoredFolders.split("\0")) ignored.add(join(cwd, path.replace(/\/$/, "")));
    ignored.delete(cwd);
    const [files, repository] = watchers;
    if (files.closed) return;
    files.add(cwd);
    repository.add(found.trim().split("\n"));
  }
  begin().catch(() => {}); // Outside a repository there is nothing to tell.

  return () => {
    clearTimeout(timer);
    for (const watcher of watchers) void watcher.close();
  };
}

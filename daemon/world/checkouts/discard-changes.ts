import { lstat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { leadsOut } from "../files/inside.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { findHead, findTree, git } from "./git.ts";
import { literalPaths, notInSubmodules } from "./parse-diff.ts";
import { readPlainDiff } from "./read-diff.ts";

/**
 * Brings files and folders back to the last commit, whatever is staged; what that commit lacks is deleted. Files that git
 * is to ignore stay, and so do repositories within. What can't be done is refused before anything is touched.
 */
export async function discardChanges(
  cwd: string,
  paths: readonly string[],
  contentIds?: Readonly<Record<string, string>>,
): Promise<void> {
  const other = paths.find(leadsOut);
  if (other) throw new Error(`${other} is outside of ${cwd}.`); // Git would take any path in the repository.
  const run = (args: string[], input?: readonly string[]) =>
    git(cwd, [...args, "--", ...(input ? [] : paths)], { env: literalPaths, input: input?.join("\0") });
  const list = async (args: string[]) => (await run(args)).split("\0").filter(Boolean);
  const [head, tree] = await Promise.all([findHead(cwd), findTree(cwd)]);
  /** Files whose change looks like this to git: both modes, and a letter for what happened. */
  const listChanged = async (look: RegExp, ...what: string[]) => {
    const raw = ["--raw", "-z", "--no-renames", "--no-ext-diff", "--relative", notInSubmodules];
    const listed = await list(["diff", ...raw, ...what, tree]);
    return listed.filter((_, index) => index % 2 === 1 && look.test(listed[index - 1]!));
  };
  const fromInput = ["--pathspec-from-file=-", "--pathspec-file-nul"]; // Arguments have a limit, paths may be many.

  const changed = await listChanged(/ [^A]$/);
  const added = await listChanged(/^:0+ 1[02].* A$/, "--cached"); // Not a repository, which has work of its own.
  await refuseWhatIsInTheWay(cwd, paths, changed);
  if (contentIds) await requireShown(cwd, paths, contentIds); // At the last moment: an agent may write on.
  // This takes the index first, so where another git is at work, it fails before it has done anything.
  if (added.length > 0) await run(["rm", "--quiet", "--force", ...fromInput], added);
  if (head) await run(["reset", "--quiet"]);
  await run(["clean", "--quiet", "--force", "-d"]);
  if (changed.length > 0) await run(["restore", "--worktree", ...fromInput], changed);
}

/** Refuses what holds anything else than was shown, by the ids of all files that were. */
async function requireShown(
  cwd: string,
  paths: readonly string[],
  contentIds: Readonly<Record<string, string>>,
): Promise<void> {
  const { files, diffTooLarge } = await readPlainDiff(cwd, { mode: "uncommitted" }, paths);
  // What has no id is in the last commit as well, or nowhere any more.
  const other = files.find(({ file: { path, contentId } }) => contentId && contentId !== contentIds[path])?.file;
  if (!other && !diffTooLarge) return;
  // Where whitespace is hidden, so is a file in which nothing else has changed.
  const hint = other && !other.isNew && !contentIds[other.path] ? ", also at whitespace" : "";
  const place = other?.path ?? paths[0];
  throw new CheckoutActionError(
    "NOT_ALLOWED",
    `"${place}" holds other changes than those that were shown, so nothing was discarded. Look again${hint}.`,
  );
}

/** To bring a file back, git would delete whatever has taken its place, or that of a folder above it. */
async function refuseWhatIsInTheWay(cwd: string, paths: readonly string[], changed: readonly string[]): Promise<void> {
  const isNamed = (place: string) => paths.some((path) => place === path || place.startsWith(`${path}/`));
  const seen = new Set<string>();
  for (const file of changed) {
    for (let folder = dirname(file); folder !== "." && !seen.has(folder); folder = dirname(folder)) {
      seen.add(folder);
      if (isNamed(folder)) continue;
      const found = await lstat(join(cwd, folder)).catch(() => undefined);
      if (found && !found.isDirectory()) refuse(folder, file);
    }
    const found = await lstat(join(cwd, file)).catch(() => undefined);
    if (!found?.isDirectory()) continue;
    const ignored = ["ls-files", "--others", "--ignored", "--exclude-standard", "-z", "--", file];
    const repositories = ["ls-files", "--others", "--exclude-standard", "-z", "--", file];
    const listed = await Promise.all([ignored, repositories].map((args) => git(cwd, args, { env: literalPaths })));
    if (listed[0] || listed[1]!.includes("/\0")) refuse(`${file}/`, file);
  }
}

function refuse(place: string, file: string): never {
  throw new CheckoutActionError("NOT_ALLOWED", `"${place}" is in the way of "${file}". Move it elsewhere first.`);
}

import { lstat } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { CheckoutDiffFile } from "../../../src/protocol/checkout-records.ts";
import { leadsOut } from "../files/inside.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { findHead, findTree, git } from "./git.ts";
import { readDiff } from "./read-diff.ts";

const literal = { GIT_LITERAL_PATHSPECS: "1" }; // A name may hold an asterisk.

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
  if (contentIds) await requireShownContent(cwd, paths, contentIds);
  const run = (args: string[], input?: readonly string[]) =>
    git(cwd, [...args, "--", ...(input ? [] : paths)], { env: literal, input: input?.join("\0") });
  const list = async (args: string[]) => (await run(args)).split("\0").filter(Boolean);
  /** Files whose change looks like this to git: both modes, and a letter for what happened. */
  const listChanged = async (look: RegExp, ...what: string[]) => {
    const tree = await findTree(cwd);
    const listed = await list(["diff", "--raw", "-z", "--no-renames", "--no-ext-diff", "--relative", ...what, tree]);
    return listed.filter((_, index) => index % 2 === 1 && look.test(listed[index - 1]!));
  };
  const fromInput = ["--pathspec-from-file=-", "--pathspec-file-nul"]; // Arguments have a limit, paths may be many.

  await refuseWhatIsInTheWay(cwd, paths, await listChanged(/ D$/));
  const added = await listChanged(/^:0+ 1[02].* A$/, "--cached"); // Not a repository, which has work of its own.
  // This takes the index first, so where another git is at work, it fails before it has done anything.
  if (added.length > 0) await run(["rm", "--quiet", "--force", ...fromInput], added);
  if (await findHead(cwd)) await run(["reset", "--quiet"]);
  await run(["clean", "--quiet", "--force", "-d"]);
  const changed = await list(["diff-files", "--name-only", "-z", "--relative", "--ignore-submodules=dirty"]);
  if (changed.length > 0) await run(["restore", "--worktree", ...fromInput], changed);
}

const isIn = (paths: readonly string[], place: string) =>
  paths.some((path) => place === path || place.startsWith(`${path}/`));

/** An agent can have written on since somebody looked. */
async function requireShownContent(
  cwd: string,
  paths: readonly string[],
  contentIds: Readonly<Record<string, string>>,
): Promise<void> {
  const { files } = await readDiff(cwd, { mode: "uncommitted" });
  const isOther = ({ path, contentId }: CheckoutDiffFile) => contentId && contentId !== contentIds[path];
  const other = files.find((file) => isIn(paths, file.path) && isOther(file));
  if (!other) return;
  const message = `"${other.path}" holds other changes than those that were shown, so nothing was discarded. Look again.`;
  throw new CheckoutActionError("NOT_ALLOWED", message);
}

/** To bring a file back, git would delete whatever has taken its place, or that of a folder above it. */
async function refuseWhatIsInTheWay(cwd: string, paths: readonly string[], missing: readonly string[]): Promise<void> {
  const seen = new Set<string>();
  for (const file of missing) {
    for (let folder = dirname(file); folder !== "." && !seen.has(folder); folder = dirname(folder)) {
      seen.add(folder);
      if (isIn(paths, folder)) continue;
      const found = await lstat(join(cwd, folder)).catch(() => undefined);
      if (found && !found.isDirectory()) refuse(folder, file);
    }
    const found = await lstat(join(cwd, file)).catch(() => undefined);
    if (!found?.isDirectory()) continue;
    const ignored = ["ls-files", "--others", "--ignored", "--exclude-standard", "-z", "--", file];
    const repositories = ["ls-files", "--others", "--exclude-standard", "-z", "--", file];
    const listed = await Promise.all([ignored, repositories].map((args) => git(cwd, args, { env: literal })));
    if (listed[0] || listed[1]!.includes("/\0")) refuse(`${file}/`, file);
  }
}

function refuse(place: string, file: string): never {
  throw new CheckoutActionError("NOT_ALLOWED", `"${place}" is in the way of "${file}". Move it elsewhere first.`);
}

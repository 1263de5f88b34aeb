import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { toErrorMessage } from "../../../src/base/error-message.ts";
import { refuseOther, requireBranch, requireCurrent } from "./branches.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { findBase, findMainBranch } from "./find-base.ts";
import { git } from "./git.ts";
import { isMerging, listConflicts } from "./merge.ts";
import { isBlockedFolder } from "./strangers-folders.ts";

interface CommitWishes {
  /** Nothing is committed to another one. */
  branch: string | null;
  addAll: boolean;
  message?: string | undefined;
  /** Finds a message for what is staged; may take a while, and find none. */
  write?: () => Promise<string | undefined>;
}

export async function commit(cwd: string, { branch, addAll, message, write }: CommitWishes): Promise<void> {
  // The words take seconds, and an agent that turns to another branch keeps git busy, too.
  const run = async (...args: string[]) => {
    await requireCurrent(cwd, branch);
    return git(cwd, args);
  };
  if (addAll) {
    await requireSolved(cwd);
    const others = (await listOtherRepositories(cwd)).map((path) => `:(top,exclude,literal)${path}`);
    await whenFree(() => run("add", "--all", "--", ...others));
  }
  const words = await chooseMessage(cwd, message?.trim(), write);
  const said = await whenFree(() => run("commit", ...words));
  if (branch) await requireCommitted(cwd, branch, said);
}

/** Git can't be told which branch is meant, and its hooks take their time. What has gone to another one is staged again. */
async function requireCommitted(cwd: string, branch: string, said: string): Promise<void> {
  const [, place = branch, made = ""] = /^\[(\S+) .*?(\w+)\] /m.exec(said) ?? [];
  if (place === branch) return;
  await git(cwd, ["update-ref", "HEAD", `${made}^`, made]).catch(() => {
    throw new CheckoutActionError("NOT_ALLOWED", `This was committed to "${place}", which was checked out meanwhile.`);
  });
  throw refuseOther(place);
}

/** Those that somebody has made or cloned within this one. Git would commit a mere link to each, without its files. */
async function listOtherRepositories(cwd: string): Promise<string[]> {
  const newFiles = await git(cwd, ["ls-files", "--others", "--exclude-standard", "--full-name", "-z", ":(top)"]);
  return newFiles.split("\0").filter((path) => path.endsWith("/"));
}

/** In milliseconds: how long others may be at work with git in the same folder. */
const patience = 2000;

/** Agents use git here as well, and keep all others out for a moment. Git has not begun then, and can be asked again. */
async function whenFree<Result>(run: () => Promise<Result>, deadline = performance.now() + patience): Promise<Result> {
  try {
    return await run();
  } catch (error) {
    if (performance.now() > deadline || !/index\.lock/.test(toErrorMessage(error))) throw error;
    await wait(100);
    return whenFree(run, deadline);
  }
}

/** Git has words of its own for a merge. For all else they are made from the names of the files. */
async function chooseMessage(
  cwd: string,
  message: string | undefined,
  write: CommitWishes["write"],
): Promise<string[]> {
  if (message) return ["--message", message];
  const staged = write && (await identifyStaged(cwd));
  const written = staged && (await write());
  if (await isMerging(cwd)) return ["--no-edit", "--cleanup=strip"];
  // An agent may have staged or committed something meanwhile, of which these words know nothing.
  if (written && staged === (await identifyStaged(cwd))) return ["--cleanup=whitespace", "--message", written];
  return ["--message", await describeStaged(cwd)];
}

/** The same for as long as the next commit would be the same. Nothing where there is none to find words for. */
async function identifyStaged(cwd: string): Promise<string | undefined> {
  const [isMerge, staged, last] = await Promise.all([
    isMerging(cwd),
    git(cwd, ["write-tree"]).catch(() => ""), // It fails while there are conflicts.
    git(cwd, ["rev-parse", "HEAD^{tree}", "HEAD"]).catch(() => ""), // It fails before the first commit.
  ]);
  return isMerge || !staged || last.startsWith(staged) ? undefined : staged + last;
}

/** Adding a file marks its conflict as solved. This refuses that while git's conflict marks still stand in the file. */
async function requireSolved(cwd: string): Promise<void> {
  const conflicts = await listConflicts(cwd);
  if (conflicts.length === 0) return;
  const paths = conflicts.map((path) => `:(top,literal)${path}`);
  const search = ["grep", "--files-with-matches", "--full-name", "-z", "-e", "^<<<<<<< ", "--", ...paths];
  const unsolved = await git(cwd, search).catch(() => ""); // It fails where it finds none.
  if (!unsolved) return;
  const files = unsolved.split("\0").filter(Boolean).join(", ");
  throw new CheckoutActionError("NOT_ALLOWED", `There are conflicts in ${files} that have to be solved first.`);
}

async function describeStaged(cwd: string): Promise<string> {
  const [first = "", ...others] = (await git(cwd, ["diff", "--cached", "--name-only", "-z"]))
    .split("\0")
    .filter(Boolean);
  if (others.length === 0) return `Change ${first}`;
  return `Change ${first} and ${others.length === 1 ? others[0] : `${others.length} other files`}`;
}

export async function push(cwd: string, branch: string | null): Promise<void> {
  const target = await findPushTarget(cwd, requireBranch(branch));
  await requireOwnHooks(cwd);
  await requireCurrent(cwd, branch); // Where it goes depends on what was checked out until here.
  try {
    // It is a hook that uploads the files which are in LFS.
    await git(cwd, ["push", "--quiet", ...target], { env: { LANGUAGE: "en" }, keepsHooks: true });
  } catch (error) {
    const output = toErrorMessage(error);
    if (!/\((fetch first|non-fast-forward)\)/.test(output)) throw explainRefusal(output) ?? error;
    await git(cwd, ["fetch", "--quiet"]).catch(() => {}); // Else there would seem to be nothing to pull.
    throw new CheckoutActionError("NOT_ALLOWED", "The remote has commits that are not here yet. Pull them first.");
  }
}

/** Refuses where the hooks come with a stranger's code that nobody has allowed yet, be it by a link. */
async function requireOwnHooks(cwd: string): Promise<void> {
  if (!isBlockedFolder(cwd)) return;
  const find = ["rev-parse", "--path-format=absolute", "--git-path", "hooks"];
  const folder = (await git(cwd, find, { keepsHooks: true })).trimEnd();
  const names = await readdir(folder).catch(() => []); // There are none.
  if (![folder, ...names.map((name) => join(folder, name))].some(isBlockedFolder)) return;
  throw new CheckoutActionError(
    "NOT_ALLOWED",
    'A push would start hooks that come with this branch, which is somebody else\'s. Press "Run setup" first, if you trust it.',
  );
}

/**
 * What is pushed, by its name, since another can be checked out by then, and where to.
 *
 * A branch that was started from the remote's main branch may still follow that one. It must not be pushed there, so it
 * gets a remote branch of its own, as a new branch does.
 */
async function findPushTarget(cwd: string, branch: string): Promise<string[]> {
  const ref = `refs/heads/${branch}`;
  const fields = ["upstream:remotename", "upstream:remoteref", "push:remotename", "push:remoteref"];
  const format = `--format=${fields.map((field) => `%(${field})`).join("%00")}`;
  const [remote, followed, pushRemote, pushRef] = (await git(cwd, ["for-each-ref", format, ref])).trim().split("\0");
  if (!remote || !followed || remote === ".") return ["--set-upstream", "origin", ref];
  // The person's settings can have it pushed elsewhere than where it is pulled from.
  if (followed === ref) return [pushRemote || remote, `${ref}:${pushRef || ref}`];
  const bases = await Promise.all([findBase(cwd), findMainBranch(cwd)]);
  const isShared = bases.some((base) => base?.replace("refs/remotes/origin/", "refs/heads/") === followed);
  return isShared ? ["--set-upstream", remote, ref] : [remote, `${ref}:${followed}`];
}

/** Finds the reason for a refused push among the other lines that git prints. */
function explainRefusal(output: string): CheckoutActionError | undefined {
  const reasons = [...output.matchAll(/^remote:(.*)$/gm)].map(([, reason]) => reason!.trim()).filter(Boolean);
  if (reasons.length === 0) return undefined;
  return new CheckoutActionError("NOT_ALLOWED", `The remote has refused this: ${reasons.join("\n")}`);
}

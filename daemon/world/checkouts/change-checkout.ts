import { toErrorMessage } from "../../../src/base/error-message.ts";
import { leadsOut } from "../files/inside.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { findHead, git } from "./git.ts";

/** Without a message, one is made from the names of the files. */
export async function commit(cwd: string, message: string | undefined, addAll: boolean): Promise<void> {
  if (addAll) await git(cwd, ["add", "--all"]);
  const text = message?.trim() || (await describeStaged(cwd));
  await git(cwd, ["commit", "--quiet", "--message", text]);
}

async function describeStaged(cwd: string): Promise<string> {
  const [first = "", ...others] = (await git(cwd, ["diff", "--cached", "--name-only", "-z"]))
    .split("\0")
    .filter(Boolean);
  if (others.length === 0) return `Change ${first}`;
  return `Change ${first} and ${others.length === 1 ? others[0] : `${others.length} other files`}`;
}

/** Brings files of the folder back to their last commit; those that have none are deleted. */
export async function discardChanges(cwd: string, paths: readonly string[]): Promise<void> {
  const other = paths.find(leadsOut);
  if (other) throw new Error(`${other} is outside of ${cwd}.`); // Git would take any path in the repository.
  const literal = { env: { GIT_LITERAL_PATHSPECS: "1" } }; // A name may hold an asterisk.
  const head = await findHead(cwd);
  const committed = head ? await git(cwd, ["ls-tree", "-r", "-z", "--name-only", head, "--", ...paths], literal) : "";
  const known = committed.split("\0").filter(Boolean);
  const others = paths.filter((path) => !known.some((file) => file === path || file.startsWith(`${path}/`)));
  if (known.length > 0) {
    await git(cwd, ["restore", "--source=HEAD", "--staged", "--worktree", "--", ...known], literal);
  }
  if (others.length === 0) return;
  await git(cwd, ["rm", "--quiet", "-r", "--cached", "--ignore-unmatch", "--", ...others], literal);
  await git(cwd, ["clean", "--quiet", "--force", "-d", "--", ...others], literal);
}

/** A branch that the remote doesn't know yet is made there. */
export async function push(cwd: string): Promise<void> {
  const hasUpstream = await git(cwd, ["rev-parse", "--verify", "--quiet", "@{upstream}"]).catch(() => "");
  const target = hasUpstream ? [] : ["--set-upstream", "origin", "HEAD"];
  try {
    await git(cwd, ["push", "--quiet", ...target], { env: { LANGUAGE: "en" } });
  } catch (error) {
    throw explainRefusal(toErrorMessage(error)) ?? error;
  }
}

/** The reason stands among lines that help nobody who only pressed a button. */
function explainRefusal(output: string): CheckoutActionError | undefined {
  if (/\((fetch first|non-fast-forward)\)/.test(output)) {
    return new CheckoutActionError("NOT_ALLOWED", "The remote has commits that are not here yet. Pull them first.");
  }
  const reasons = [...output.matchAll(/^remote: *(\S.*?) *$/gm)].map(([, reason]) => reason);
  if (reasons.length === 0) return undefined;
  return new CheckoutActionError("NOT_ALLOWED", `The remote has refused this: ${reasons.join("\n")}`);
}

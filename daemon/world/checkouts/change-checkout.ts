import { toErrorMessage } from "../../../src/base/error-message.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { git } from "./git.ts";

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

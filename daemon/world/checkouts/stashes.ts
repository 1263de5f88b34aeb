import type { StashEntry } from "../../../src/protocol/checkout-records.ts";
import { CheckoutActionError } from "./checkout-error.ts";
import { git } from "./git.ts";

const mark = "Put away by Ruvak on ";
/** What git itself writes while none is checked out. */
const noBranch = "(no branch)";

/** Puts everything away that is not committed, new files too. */
export async function saveStash(cwd: string, wanted?: string): Promise<void> {
  const branch = wanted || (await git(cwd, ["branch", "--show-current"])).trim() || noBranch;
  await git(cwd, ["stash", "push", "--quiet", "--include-untracked", "--message", mark + branch]);
}

/** Lists a stash that the daemon made by itself, without listing it. */
export async function saveKeptStash(cwd: string, commit: string, branch: string): Promise<void> {
  await git(cwd, ["stash", "store", "--quiet", "--message", `On ${branch}: ${mark}${branch}`, commit], {
    withoutHooks: true,
  });
}

/** With `commit` it is that one, whatever its index has become. */
export async function popStash(cwd: string, index: number, commit?: string): Promise<void> {
  const place = commit ? (await listStashes(cwd)).findIndex((stash) => stash.commit === commit) : index;
  if (place < 0) throw new CheckoutActionError("NOT_ALLOWED", "These changes are not put away any more.");
  await git(cwd, ["stash", "pop", "--quiet", `stash@{${place}}`]);
}

export async function listStashes(cwd: string): Promise<StashEntry[]> {
  const lines = (await git(cwd, ["stash", "list", "--format=%H %gs"])).split("\n").filter(Boolean);
  return lines.map((entry, index) => {
    const [, commit, line = ""] = /^(\w+) (.*)$/.exec(entry) ?? [];
    const [, place = noBranch, message = line] = /^(?:WIP on|On) (.+?): (.*)$/.exec(line) ?? [];
    const isRuvak = message.startsWith(mark);
    const branch = isRuvak ? message.slice(mark.length) : place;
    return { index, commit, message, branch: branch === noBranch ? null : branch, isRuvak };
  });
}

import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { MergeMethod } from "../../../src/protocol/pull-request-messages.ts";
import { CheckoutActionError } from "../../world/checkouts/checkout-error.ts";
import { findHead, git } from "../../world/checkouts/git.ts";

interface Branches {
  base: string;
  head: string;
}

const person = { NAME: "Forge", EMAIL: "forge@example.org" };
const env = Object.fromEntries(
  Object.entries(person).flatMap(([key, value]) =>
    [`AUTHOR_${key}`, `COMMITTER_${key}`].map((name) => [`GIT_${name}`, value]),
  ),
);

/** Whether the one can be merged into the other as they are on the remote. */
export async function canMerge(remote: string, { base, head }: Branches): Promise<boolean> {
  const merge = ["merge-tree", "--write-tree", `refs/heads/${base}`, `refs/heads/${head}`];
  return git(remote, merge).then(
    () => true,
    () => false,
  );
}

/** As a forge does it: on the remote, without any checkout of the person's. */
export async function mergeOnRemote(
  remote: string,
  { base, head, method, message }: Branches & { method: MergeMethod; message: string },
): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), "ruvak-forge-"));
  const [baseRef, headRef] = [`refs/heads/${base}`, `refs/heads/${head}`];
  const steps = {
    merge: [["merge", "--quiet", "--no-ff", "--message", message, headRef]],
    squash: [
      ["merge", "--quiet", "--squash", headRef],
      ["commit", "--quiet", "--allow-empty", "--message", message],
    ],
    rebase: [
      ["checkout", "--quiet", "--detach", headRef],
      ["rebase", "--quiet", baseRef],
    ],
  };
  try {
    await git(remote, ["worktree", "add", "--quiet", "--detach", folder, baseRef]);
    const before = (await findHead(folder)) ?? "";
    for (const step of steps[method]) {
      await git(folder, step, { env }).catch((error: unknown) => {
        throw new CheckoutActionError("MERGE_CONFLICT", `${head} can't be merged into ${base}: ${String(error)}`);
      });
    }
    await git(remote, ["update-ref", baseRef, (await findHead(folder)) ?? "", before]);
  } finally {
    await git(remote, ["worktree", "remove", "--force", folder]).catch(() => {});
    await rm(folder, { recursive: true, force: true });
  }
}

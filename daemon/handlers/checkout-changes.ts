import { toErrorMessage } from "../../src/base/error-message.ts";
import type { ShownCheckout } from "../../src/protocol/checkout-records.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { findBranch, listBranches, renameBranch, requireCurrent, switchBranch } from "../world/checkouts/branches.ts";
import { commit, push } from "../world/checkouts/change-checkout.ts";
import { CheckoutActionError, describeCheckoutError } from "../world/checkouts/checkout-error.ts";
import { discardChanges } from "../world/checkouts/discard-changes.ts";
import { git } from "../world/checkouts/git.ts";
import { mergeFromBase, mergeIntoBase } from "../world/checkouts/merge.ts";
import { pull } from "../world/checkouts/pull.ts";
import { listStashes, popStash, saveStash } from "../world/checkouts/stashes.ts";
import { isBlockedFolder } from "../world/checkouts/strangers-folders.ts";
import { findRequestNumber } from "../world/forge/choose-request.ts";
import { asIsNow } from "../world/forge/forge.ts";
import type { World } from "../world/world.ts";
import { commitInOwnWords } from "../world/written-texts/commit-in-own-words.ts";

export interface Place {
  cwd: string;
  shown?: ShownCheckout | undefined;
}
/** Gets the branch that it is for, null without one. Another can be checked out before it is done. */
export type Act = (branch: string | null) => Promise<unknown>;

/** Does something in a checkout, unless another branch was shown, and says how it went. */
export async function changeCheckout({ checkouts }: World, { cwd, shown }: Place, act: Act) {
  const error = await requireCurrent(cwd, shown?.branch)
    .then(act)
    .then(
      () => null,
      (failure: unknown) => describeCheckoutError(cwd, failure),
    );
  await checkouts.refresh(cwd);
  return { cwd, success: error === null, error };
}

async function fetchAll(cwd: string): Promise<void> {
  await git(cwd, ["fetch", "--quiet", "--all"]).catch(async (error: unknown) => {
    // People keep remotes that are long gone. What is shown comes from this one.
    await git(cwd, ["fetch", "--quiet", "origin"]).catch(() => {
      throw error;
    });
  });
}

/** What is pushed from a stranger's change request would become a branch here, and the request would not have it. */
async function pushOwn({ checkouts, forge }: World, cwd: string, branch: string | null): Promise<void> {
  const checkout = checkouts.get(cwd) ?? (await checkouts.read(cwd));
  const number = checkout && findRequestNumber(checkout);
  if (number !== undefined && forge.get(cwd)?.status?.state === "open") {
    throw new CheckoutActionError(
      "NOT_ALLOWED",
      `Change request ${number} comes from another repository, to which this host can't push. To have its commits in a ` +
        'branch of this one, run "git push --set-upstream origin HEAD" in a terminal.',
    );
  }
  await push(cwd, branch);
}

/** In a folder of the person's own, a stranger's code would be at home: its hooks and its agents' settings would count. */
async function requireAllowed({ setups, projects, workspaces }: World, cwd: string, branch: string): Promise<void> {
  const projectId = workspaces.findProject(cwd);
  if (!projectId || isBlockedFolder(cwd)) return;
  const source = await setups.findBlockedSource(projects.get(projectId), branch);
  if (!source) return;
  throw new CheckoutActionError(
    "NOT_ALLOWED",
    `"${branch}" comes from ${source.headRepository}, and nobody has allowed its code yet. Open it in a worktree, and press ` +
      '"Run setup" there.',
  );
}

export const checkoutChanges: MessageFamily = {
  features: ["checkoutRefresh", "checkoutDiscardChanges"],
  handlers: {
    checkout_commit_request: ({ cwd, shown, message, addAll = false }, { world }) =>
      changeCheckout(world, { cwd, shown }, (branch) =>
        message?.trim() ? commit(cwd, { branch, message, addAll }) : commitInOwnWords(world, cwd, { branch, addAll }),
      ),
    "checkout.discard_changes.request": ({ cwd, paths, contentIds }, { world }) =>
      changeCheckout(world, { cwd }, () => discardChanges(cwd, paths, contentIds)),
    checkout_merge_request: ({ cwd, shown, ...options }, { world }) =>
      changeCheckout(world, { cwd, shown }, (branch) => mergeIntoBase(cwd, { ...options, branch })),
    checkout_merge_from_base_request: ({ cwd, shown, ...options }, { world }) =>
      changeCheckout(world, { cwd, shown }, (branch) => mergeFromBase(cwd, { ...options, branch })),
    checkout_pull_request: (place, { world }) => changeCheckout(world, place, (branch) => pull(place.cwd, branch)),
    checkout_push_request: (place, { world }) =>
      changeCheckout(world, place, (branch) => pushOwn(world, place.cwd, branch)),
    async "checkout.refresh.request"({ cwd }, { world }) {
      const outcome = await changeCheckout(world, { cwd }, () => fetchAll(cwd));
      await world.forge.read(cwd, asIsNow); // Also when the remote is away: all clients hear of what has changed there.
      return outcome;
    },

    async checkout_switch_branch_request({ cwd, shown, branch }, { world }) {
      let source: "local" | "remote" | undefined;
      const outcome = await changeCheckout(world, { cwd, shown }, async () => {
        await requireAllowed(world, cwd, branch);
        source = await switchBranch(cwd, branch);
      });
      return { ...outcome, branch, source };
    },
    async "checkout.rename_branch.request"({ cwd, branch }, { world }) {
      const outcome = await changeCheckout(world, { cwd }, () => renameBranch(cwd, branch));
      const worktrees = world.workspaces.directory.entries.filter(
        ({ workspaceDirectory, workspaceKind }) => workspaceDirectory === cwd && workspaceKind === "worktree",
      );
      // So that an archived one is brought back on this branch.
      if (outcome.success) for (const { id } of worktrees) await world.workspaces.change(id, { branch });
      return { ...outcome, currentBranch: world.checkouts.get(cwd)?.branch ?? null };
    },
    async validate_branch_request({ cwd, branchName }) {
      try {
        const found = await findBranch(cwd, branchName);
        const isRemote = found?.source === "remote";
        return { exists: found !== undefined, resolvedRef: found?.ref ?? null, isRemote, error: null };
      } catch (error) {
        return { exists: false, resolvedRef: null, isRemote: false, error: toErrorMessage(error) };
      }
    },
    async branch_suggestions_request({ cwd, query = "", limit = 200 }) {
      try {
        const wanted = query.trim().toLowerCase();
        const found = (await listBranches(cwd)).filter(({ name }) => name.toLowerCase().includes(wanted));
        const branchDetails = found.slice(0, limit);
        return { branches: branchDetails.map(({ name }) => name), branchDetails, error: null };
      } catch (error) {
        return { branches: [], error: toErrorMessage(error) };
      }
    },

    stash_save_request: ({ cwd, shown, branch }, { world }) =>
      changeCheckout(world, { cwd, shown }, () => saveStash(cwd, branch)),
    stash_pop_request: ({ cwd, shown, stashIndex }, { world }) =>
      changeCheckout(world, { cwd, shown }, () => popStash(cwd, stashIndex, shown?.commit)),
    async stash_list_request({ cwd, ruvakOnly }) {
      try {
        const stashes = await listStashes(cwd);
        return { cwd, entries: ruvakOnly ? stashes.filter(({ isRuvak }) => isRuvak) : stashes, error: null };
      } catch (error) {
        return { cwd, entries: [], error: await describeCheckoutError(cwd, error) };
      }
    },
  },
};

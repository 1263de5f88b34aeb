/*
 * Collects what is known about a checkout and turns it into the actions to offer. The status query
 * leads: the pull request is asked for once the status says git, and both feed
 * `useGitActionRuntime`, which supplies the handlers. What those report through `onShip` and
 * `onMerged` comes back as state and shapes the offer on the next render. The early return stands
 * after all the hooks, because their order must not change between renders.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useCheckoutPrStatusQuery } from "@/host-runtime/checkout/use-checkout-pr-status";
import { useCheckoutStatusQuery } from "@/host-runtime/checkout/use-checkout-status";
import { useHostFeature } from "@/session/host-features";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { describeCheckout, resolveBranchLabel } from "./describe-checkout";
import { buildGitActions, noGitActions, type GitActions } from "./git-action-model";
import { useWorkspaceScreenArchiveController } from "./use-workspace-screen-archive-controller";
import { useGitActionRuntime } from "./use-git-action-runtime";
import { useShipDefault } from "./use-ship-default";

interface Checkout {
  serverId: string;
  /** Empty as long as there is none. */
  cwd: string;
}

interface CheckoutGitActions {
  gitActions: GitActions;
  branchLabel: string;
  isGit: boolean;
}

/** What can be done with a checkout next, the same in every button and menu. Nothing outside of git. */
export function useGitActions({ serverId, cwd }: Checkout): CheckoutGitActions {
  const { t } = useTranslation();
  // In a hidden panel nothing is asked for or offered.
  const isShown = useRetainedPanelActive();
  const { status, isLoading } = useCheckoutStatusQuery({ serverId, cwd, enabled: isShown });
  const git = status?.isGit ? status : null;
  const pullRequest = useCheckoutPrStatusQuery({ serverId, cwd, enabled: isShown && git !== null });
  // Either of the two features is enough to offer auto-merge.
  const hasForgeAutoMerge = useHostFeature(serverId, "checkoutForgeSetAutoMerge");
  const hasGithubAutoMerge = useHostFeature(serverId, "checkoutGithubSetAutoMerge");
  const [shipDefault, setShipDefault] = useShipDefault(git?.repoRoot ?? null);

  // The directory in which a merge has just succeeded, or null.
  const [mergedCwd, setMergedCwd] = useState<string | null>(null);
  // Setting state while rendering makes React drop this pass and render again at once. After a
  // merge in `/a`, a switch to `/b` clears the mark, and going back to `/a` does not restore it.
  if (mergedCwd !== null && mergedCwd !== cwd) setMergedCwd(null);

  const branchLabel = resolveBranchLabel(status, t);
  const archiving = useWorkspaceScreenArchiveController({ serverId, cwd, branchLabel, status: git });
  const runtime = useGitActionRuntime({
    serverId,
    cwd,
    shown: git ? { branch: git.currentBranch, commit: pullRequest.status?.headCommit } : undefined,
    isBlocked: isLoading || Boolean(git?.error),
    baseRef: git?.baseRef ?? null,
    forge: pullRequest.forge,
    pullRequestUrl: pullRequest.status?.url || null,
    archiving,
    onShip: setShipDefault,
    // Keeps the directory the action was started in. If the merge ends after a switch to another
    // one, the check above discards it.
    onMerged: () => setMergedCwd(cwd),
  });

  if (!git || !isShown) return { gitActions: noGitActions, branchLabel, isGit: git !== null };
  const input = describeCheckout(
    {
      git,
      pullRequest,
      autoMergeActionsEnabled: hasForgeAutoMerge || hasGithubAutoMerge,
      hasJustMerged: mergedCwd !== null,
      shipDefault,
    },
    t,
  );
  return { gitActions: buildGitActions(input, runtime, t), branchLabel, isGit: true };
}

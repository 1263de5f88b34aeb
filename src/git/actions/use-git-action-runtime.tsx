/*
 * Builds the disabled state, status, icon and handler for each action id. Statuses come from the
 * shared store, cut down to this checkout, so an action started elsewhere on the same checkout
 * shows here too. Most handlers go through `tell`, which turns the outcome of a store call into a
 * toast. Handlers that ship a branch call `onShip` before their request starts, while `onMerged`
 * waits for a merge to succeed. The archive entry takes its state from the `archiving` controller
 * instead.
 */
import { useTranslation } from "react-i18next";
import { useShallow } from "zustand/react/shallow";
import { toErrorMessage } from "@/base/error-message";
import { queryClient } from "@/base/query-client";
import type { ShownCheckout } from "@/protocol/checkout-records";
import type { ForgeId } from "@/protocol/forge";
import type { MergeMethod } from "@/protocol/pull-request-messages";
import type { CheckoutPrStatusAnswer } from "@/replica/checkout/checkout-status";
import { checkoutPrStatusQueryKey } from "@/replica/server-data/query-keys";
import { Archive, ArrowDownUp, Download, GitCommitHorizontal, GitMerge, RefreshCcw, Upload } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { ForgeBrandIcon, getForgeBrandColorMapping } from "../forge/forge-brand-icon";
import { getForgePresentation } from "../forge/forge-presentation";
import {
  checkoutGitActionsStore,
  type CheckoutGitActionId,
  type CheckoutGitActionStatus,
} from "./checkout-git-actions-store";
import type { GitActionId, GitActionRuntime, ShipDefault } from "./git-action-model";
import type { useWorkspaceScreenArchiveController } from "./use-workspace-screen-archive-controller";
import { useCheckoutGitActionsStore } from "./use-checkout-git-actions-store";

interface Input {
  serverId: string;
  cwd: string;
  /**
   * Goes along with every store call as part of `checkout`.
   */
  shown: ShownCheckout | undefined;
  /** The state of the checkout is not known yet. */
  isBlocked: boolean;
  baseRef: string | null;
  forge: ForgeId;
  /** Null as long as there is no change request to look at. */
  pullRequestUrl: string | null;
  archiving: ReturnType<typeof useWorkspaceScreenArchiveController>;
  /** A branch is on its way to the base. */
  onShip: (way: ShipDefault) => void;
  onMerged: () => void;
}

const draw = (icon: typeof Archive) => <ThemedIcon icon={icon} size={16} color={foregroundMuted} />;

/** By what the forge said last, which the host tells before it answers. */
const isMerged = ({ serverId, cwd }: Pick<Input, "serverId" | "cwd">) =>
  queryClient.getQueryData<CheckoutPrStatusAnswer>(checkoutPrStatusQueryKey(serverId, cwd))?.status?.isMerged === true;

/** How each action of a checkout goes at the moment, and what starts it. */
export function useGitActionRuntime(input: Input): Record<GitActionId, GitActionRuntime> {
  const { t } = useTranslation();
  const toast = useToast();
  const viewPr = useOpenExternalUrl();
  const { serverId, cwd, shown, isBlocked, baseRef, forge, pullRequestUrl, archiving, onShip, onMerged } = input;
  const checkout = { serverId, cwd, shown };
  // The selector builds a new object each time it runs. `useShallow` compares the entries and
  // hands back the old object if they are equal; without it, any change in the store would look
  // like a change here.
  const statuses = useCheckoutGitActionsStore(
    useShallow(({ statuses: all }) => {
      // Keys have the form server, directory, action. With the start `h::/repo::` the key
      // `h::/repo::push` becomes `push`, and the closing colons keep `h::/repo2::push` out.
      const start = `${serverId}::${cwd}::`;
      return Object.fromEntries(
        [...all].flatMap(([key, status]) => (key.startsWith(start) ? [[key.slice(start.length), status]] : [])),
      ) as Partial<Record<CheckoutGitActionId, CheckoutGitActionStatus>>;
    }),
  );
  // Read without subscribing, because just the functions are taken from it; the statuses above are
  // what causes a rerender.
  const actions = checkoutGitActionsStore.getState();
  const { icon, changeRequestContext: context } = getForgePresentation(forge);
  const forgeIcon = (
    <ForgeBrandIcon iconKind={icon} colorMapping={getForgeBrandColorMapping(icon) ?? foregroundMuted} />
  );

  /** The person hears how it went, wherever they are by then. */
  const tell = (action: Promise<void>, success: string | (() => string), failure: string, onSuccess = () => {}) =>
    void action.then(
      () => {
        // A function is called now and not when the action starts, so it can word the toast by
        // what has changed in between.
        toast.show(typeof success === "string" ? success : success(), { variant: "success" });
        onSuccess();
      },
      (error: unknown) => {
        // An error with the text "denied" is shown as it is, an empty one is replaced by
        // `failure`, and one of several lines gets `failure` as a heading.
        const message = toErrorMessage(error);
        // What a hook prints over several lines does not say which action it has stopped.
        toast.error(message.includes("\n") ? `${failure}\n${message}` : message || failure);
      },
    );
  // `actionId` names the status in the store and can differ from the key in the returned record:
  // `pr` is kept there as `create-pr`.
  const describe = (
    actionId: CheckoutGitActionId,
    actionIcon: GitActionRuntime["icon"],
    handler: () => void,
  ): GitActionRuntime => {
    const status = statuses[actionId] ?? "idle";
    // A pending action is disabled, which keeps a second press from starting it again. A blocked
    // checkout disables the action too, but leaves its status as it is.
    return { disabled: isBlocked || status === "pending", status, icon: actionIcon, handler };
  };
  // Looks at the base when the action is pressed, not when it is drawn: the button stays enabled
  // without one, and the press ends in an error toast. `act` does not run then.
  const withBase = (act: (ref: string) => void) => () =>
    baseRef ? act(baseRef) : toast.error(t("workspace.git.actions.toasts.baseRefUnavailable"));

  const merged = t("workspace.git.actions.mergePr.success", { context });
  const mergePr = (method: MergeMethod) =>
    describe(`merge-pr-${method}`, forgeIcon, () => {
      // Comes before the request, so the way of shipping is remembered even if the merge fails.
      onShip("pr");
      tell(actions.mergePr({ ...checkout, method }), merged, t("workspace.git.actions.toasts.failedMergePr"), onMerged);
    });
  // Success here usually means that the merge is still to come, so `onMerged` is not passed on.
  const enableAutoMerge = (method: MergeMethod) =>
    describe(`enable-pr-auto-merge-${method}`, forgeIcon, () => {
      onShip("pr");
      // The first text is a function because `isMerged` reads the query cache, and the answer
      // counts as it stands once the request has ended.
      tell(
        actions.enablePrAutoMerge({ ...checkout, method }),
        // Where nothing was left to wait for, the forge has merged it at once.
        () => (isMerged(checkout) ? merged : t("workspace.git.actions.autoMerge.enabled")),
        t("workspace.git.actions.toasts.failedEnableAutoMerge"),
      );
    });
  // Used while there is no pull request URL; as soon as there is one, the `pr` entry opens it
  // instead.
  const createPr = () => {
    onShip("pr");
    tell(
      actions.createPr(checkout),
      t("workspace.git.actions.createPr.success", { context }),
      t("workspace.git.actions.toasts.failedCreatePr"),
    );
  };
  // The `pr` entry has two jobs. With `pullRequestUrl` null it creates the change request and
  // shows how that goes. With a URL it opens that, and its status is set to idle over the one from
  // the store; `disabled` is kept, so it still cannot be pressed while `create-pr` is pending. The
  // archive entry does not look at `isBlocked`, since its controller decides on its own whether
  // archiving is possible.
  return {
    commit: describe("commit", draw(GitCommitHorizontal), () =>
      tell(
        actions.commit(checkout),
        t("workspace.git.actions.commit.success"),
        t("workspace.git.actions.toasts.failedCommit"),
      ),
    ),
    pull: describe("pull", draw(Download), () =>
      tell(
        actions.pull(checkout),
        t("workspace.git.actions.pull.success"),
        t("workspace.git.actions.toasts.failedPull"),
      ),
    ),
    push: describe("push", draw(Upload), () =>
      tell(
        actions.push(checkout),
        t("workspace.git.actions.push.success"),
        t("workspace.git.actions.toasts.failedPush"),
      ),
    ),
    "pull-and-push": describe("pull-and-push", draw(ArrowDownUp), () =>
      tell(
        actions.pullAndPush(checkout),
        t("workspace.git.actions.pullAndPush.success"),
        t("workspace.git.actions.toasts.failedPullAndPush"),
      ),
    ),
    pr:
      pullRequestUrl === null
        ? describe("create-pr", forgeIcon, createPr)
        : { ...describe("create-pr", forgeIcon, () => viewPr(pullRequestUrl)), status: "idle" },
    "merge-pr-squash": mergePr("squash"),
    "merge-pr-merge": mergePr("merge"),
    "merge-pr-rebase": mergePr("rebase"),
    "enable-pr-auto-merge-squash": enableAutoMerge("squash"),
    "enable-pr-auto-merge-merge": enableAutoMerge("merge"),
    "enable-pr-auto-merge-rebase": enableAutoMerge("rebase"),
    "disable-pr-auto-merge": describe("disable-pr-auto-merge", forgeIcon, () =>
      tell(
        actions.disablePrAutoMerge(checkout),
        t("workspace.git.actions.autoMerge.disabled"),
        t("workspace.git.actions.toasts.failedDisableAutoMerge"),
      ),
    ),
    "merge-branch": describe(
      "merge-branch",
      draw(GitMerge),
      withBase((ref) => {
        // Runs inside `withBase`, so an attempt without a base does not change the remembered way
        // of shipping.
        onShip("merge");
        tell(
          actions.mergeBranch({ ...checkout, baseRef: ref }),
          t("workspace.git.actions.mergeBranch.success"),
          t("workspace.git.actions.toasts.failedMerge"),
          onMerged,
        );
      }),
    ),
    "merge-from-base": describe(
      "merge-from-base",
      draw(RefreshCcw),
      withBase((ref) =>
        tell(
          actions.mergeFromBase({ ...checkout, baseRef: ref }),
          t("workspace.git.actions.mergeFromBase.success"),
          t("workspace.git.actions.toasts.failedMergeFromBase"),
        ),
      ),
    ),
    "archive-workspace": {
      disabled: archiving.isArchiving || !archiving.canArchive,
      status: archiving.isArchiving ? "pending" : "idle",
      icon: draw(Archive),
      handler: archiving.archive,
    },
  };
}

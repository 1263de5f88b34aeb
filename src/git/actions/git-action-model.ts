/*
 * Decides which git actions a checkout offers, which one is put forward, and what each says of
 * itself. buildGitActions first has judge derive the shared conditions from the input, then uses
 * them to pick the primary action, to list the menu and to find the reason why an action would do
 * nothing. Texts and live state are joined to the ids last, so the choice itself deals in ids
 * alone. Most rules are ordered lists of cases in which the first true one wins, so moving a case
 * changes the outcome. All of it is computed from the arguments, without stored state.
 */
import type { TFunction } from "i18next";
import type { ReactNode } from "react";
import type { CheckoutPrStatus } from "@/protocol/checkout-records";
import type { MergeMethod } from "@/protocol/pull-request-messages";
import type { ForgeMergeCapability } from "../forge/forge-facts";
import type { ForgePresentation } from "../forge/forge-presentation";
import type { CheckoutGitActionStatus } from "./checkout-git-actions-store";

/** In the order in which menus show them, whatever the forge says. */
const MERGE_METHODS = ["squash", "merge", "rebase"] as const satisfies MergeMethod[];
/**
 * Both id lists are derived from the methods, so their order and the type of the ids follow from
 * MERGE_METHODS.
 */
const directMerges = MERGE_METHODS.map((method) => `merge-pr-${method}` as const);
const autoMerges = MERGE_METHODS.map((method) => `enable-pr-auto-merge-${method}` as const);

/**
 * The source of the id type, and the order in which withdrawn actions are listed. An id added here
 * also needs labels and a runtime, as both are records over all ids.
 */
export const GIT_ACTION_IDS = [
  "commit",
  "pull",
  "push",
  "pull-and-push",
  "pr",
  ...directMerges,
  ...autoMerges,
  "disable-pr-auto-merge",
  "merge-branch",
  "merge-from-base",
  "archive-workspace",
] as const;
export type GitActionId = (typeof GIT_ACTION_IDS)[number];

/** The part of an action that changes while it is shown. */
export interface GitActionRuntime {
  /** The action can't be carried out now. */
  disabled: boolean;
  status: CheckoutGitActionStatus;
  icon: ReactNode;
  handler: () => void;
}

/**
 * Joins the live state to the id and its texts. Here disabled may be true although the runtime
 * said otherwise, since a refused merge or a withdrawn action is disabled too.
 */
export interface GitAction extends GitActionRuntime {
  id: GitActionId;
  label: string;
  pendingLabel: string;
  successLabel: string;
  /** Why it would do nothing at the moment. Then it is still offered, and says so when it is chosen. */
  unavailableMessage?: string;
  /** A menu draws a line above it. */
  startsGroup: boolean;
}

export interface GitActions {
  /** What makes sense next. */
  primary: GitAction | null;
  /**
   * May repeat the primary action: when "push" comes first, its row stays in the list. Only
   * "archive-workspace" is taken out when it is primary.
   */
  secondary: readonly GitAction[];
  /**
   * All other actions, which can't be carried out now. A menu that was opened while one of them still could be keeps
   * its row.
   */
  withdrawn: readonly GitAction[];
}

/**
 * Has the full shape with nothing in it, so a reader of the lists needs no check for null.
 */
export const noGitActions: GitActions = { primary: null, secondary: [], withdrawn: [] };

/** How a repository's branches usually reach its base. */
export type ShipDefault = "pr" | "merge";

/** What is known of a checkout and its change request. Null: there is none, or it is not known. */
export interface GitActionsInput {
  /** The host can ask the forge. */
  forgeFeaturesEnabled: boolean;
  forge: Pick<ForgePresentation, "brandLabel" | "changeRequestAbbrev" | "changeRequestContext">;
  /** The host can have the forge merge by itself. */
  autoMergeActionsEnabled: boolean;
  /**
   * Kept apart from the url, since viewing needs both: a change request without a url can't be
   * opened.
   */
  hasPullRequest: boolean;
  pullRequestUrl: string | null;
  /**
   * Any other state, such as "merged", arrives here as null; pullRequestIsMerged tells of a merge.
   */
  pullRequestState: "open" | "closed" | null;
  pullRequestIsDraft: boolean;
  pullRequestIsMerged: boolean;
  pullRequestMergeable: CheckoutPrStatus["mergeable"];
  /**
   * Null makes the branch counts decide whether a merge is ready, and rules out enabling
   * auto-merge.
   */
  mergeCapability: ForgeMergeCapability | null;
  hasRemote: boolean;
  /** The host has made the checkout, and may give its branch a place on the remote. */
  isRuvakOwnedWorktree: boolean;
  isOnBaseBranch: boolean;
  hasUncommittedChanges: boolean;
  baseRefAvailable: boolean;
  baseRefLabel: string;
  /** Against the base. */
  aheadCount: number;
  behindBaseCount: number;
  /** Against the branch's own remote; null for a branch without one. */
  aheadOfOrigin: number | null;
  /**
   * Null and 0 differ: null means there is nothing to compare with, 0 means nothing to pull. The
   * reasons given to the user depend on it.
   */
  behindOfOrigin: number | null;
  /** The branch is merged and nothing is left to commit. */
  shouldPromoteArchive: boolean;
  shipDefault: ShipDefault;
}

/**
 * Matches the exact lower-case words. Anything else, undefined included, becomes null and so never
 * counts as open.
 */
export function narrowPullRequestState(state: string | undefined): "open" | "closed" | null {
  return state === "open" || state === "closed" ? state : null;
}

/**
 * Derives once the conditions that the primary action, the menu and the reasons share, so that
 * they can't disagree about what is possible.
 */
function judge(input: GitActionsInput) {
  const { mergeCapability: capability, hasUncommittedChanges: isDirty, aheadOfOrigin, behindOfOrigin } = input;
  const hasForge = input.forgeFeaturesEnabled;
  // A branch without a remote counterpart counts as not behind, which leaves a first push
  // possible.
  const behind = behindOfOrigin ?? 0;
  // A branch without a remote counterpart has no count against it. For a checkout made by the host
  // the count against the base stands in: aheadOfOrigin null and aheadCount 1 give something to
  // push. For other checkouts null means nothing to push.
  const hasPushableCommits =
    (aheadOfOrigin ?? 0) > 0 || (input.isRuvakOwnedWorktree && aheadOfOrigin === null && input.aheadCount > 0);
  // Also feeds isReady below: without a capability, a branch that could still take in commits from
  // its base isn't ready to merge.
  const canMergeFromBase = !input.isOnBaseBranch && input.baseRefAvailable && !isDirty && input.behindBaseCount > 0;

  // Filtering the constant keeps its order whatever the forge sends: allowed "rebase" and "merge"
  // give "merge", "rebase". Without a capability all methods stay in.
  const methods = MERGE_METHODS.filter((method) => !capability || capability.allowedMethods.includes(method));
  // Looked up among the allowed methods, so a preference for "squash" that isn't allowed is
  // ignored and the first allowed method is taken.
  const preferred = methods.find((method) => method === capability?.preferredMethod);

  // An unknown mergeability passes here; only a reported conflict rules the merge out. Both direct
  // merging and enabling auto-merge build on this.
  const isWaitingForMerge =
    hasForge &&
    input.hasPullRequest &&
    input.pullRequestState === "open" &&
    !input.pullRequestIsDraft &&
    !input.pullRequestIsMerged &&
    input.pullRequestMergeable !== "CONFLICTING";
  // Needs a capability and auto-merge not yet on. The check for null also narrows the type for the
  // use of capability in canEnablePrAutoMerge below, so it has to stay in this constant.
  const canMergeSomehow =
    capability !== null && !capability.autoMergeEnabled && !capability.mergeBlockedByQueue && methods.length > 0;
  // Where the forge says nothing, the branch itself has to be in order: pushed, and up to date with everything.
  const isReady = capability
    ? canMergeSomehow && capability.directMergeReady
    : input.pullRequestMergeable === "MERGEABLE" && behindOfOrigin === 0 && aheadOfOrigin === 0 && !canMergeFromBase;

  return {
    hasPushableCommits,
    canMergeFromBase,
    methods,
    method: preferred ?? methods[0] ?? MERGE_METHODS[0],
    canPull: input.hasRemote && !isDirty && behind > 0,
    canPush: input.hasRemote && hasPushableCommits && behind === 0,
    canMergePr: isWaitingForMerge && input.aheadCount > 0 && !isDirty && isReady,
    canEnablePrAutoMerge:
      isWaitingForMerge && input.autoMergeActionsEnabled && canMergeSomehow && capability.canEnableAutoMerge,
    hasEnabledPrAutoMerge:
      hasForge && input.hasPullRequest && input.pullRequestUrl !== null && capability?.autoMergeEnabled === true,
    canUsePullRequestActionAsShipDefault:
      !input.isOnBaseBranch &&
      hasForge &&
      (input.hasPullRequest ? input.pullRequestUrl !== null : input.aheadCount > 0),
  };
}
type Judgement = ReturnType<typeof judge>;

/**
 * Both parts are evaluated before a case is chosen, so a result or condition must not rely on an
 * earlier case having ruled out null.
 */
type Case<Result> = readonly [condition: boolean, result: Result];
/** The first case that holds. */
const choose = <Result>(cases: readonly Case<Result>[]): Result | undefined =>
  cases.find(([condition]) => condition)?.[1];

/**
 * Undefined when no case holds, as on a clean base branch that is in step with its remote and
 * wasn't made by the host.
 */
function getPrimaryActionId(input: GitActionsInput, can: Judgement): GitActionId | undefined {
  const isBranch = !input.isOnBaseBranch;
  // Local work comes before the forge: commit, pull and push precede merging the change request.
  // Auto-merge that is already on leads to viewing, ahead of the ship default, so the branch isn't
  // offered for a local merge meanwhile. With shipDefault "merge" the case for "pr" is skipped and
  // a branch with commits gets "merge-branch". Archiving closes the list as the last resort for a
  // checkout made by the host.
  return choose<GitActionId>([
    [input.shouldPromoteArchive, "archive-workspace"],
    [input.hasUncommittedChanges, "commit"],
    [can.canPull, "pull"],
    [can.canPush, "push"],
    [can.canMergePr, `merge-pr-${can.method}`],
    [can.canEnablePrAutoMerge, `enable-pr-auto-merge-${can.method}`],
    [can.hasEnabledPrAutoMerge, "pr"],
    [input.shipDefault === "pr" && can.canUsePullRequestActionAsShipDefault, "pr"],
    [isBranch && input.aheadCount > 0, "merge-branch"],
    [isBranch && can.canMergeFromBase, "merge-from-base"],
    [input.forgeFeaturesEnabled && input.hasPullRequest && input.pullRequestUrl !== null, "pr"],
    [input.isRuvakOwnedWorktree, "archive-workspace"],
  ]);
}

/**
 * Lists pull, push and the like even when they would do nothing, as they can then say why. Merge
 * rows appear only while they are possible. "commit" is never listed, so it shows up only as the
 * primary action.
 */
function listSecondary(input: GitActionsInput, can: Judgement): GitActionId[] {
  // Looser than hasEnabledPrAutoMerge: neither the change request nor its url is asked for.
  const isAutoMerging = input.autoMergeActionsEnabled && input.mergeCapability?.autoMergeEnabled === true;
  return [
    "pull",
    "push",
    "pull-and-push",
    ...(input.isOnBaseBranch
      ? []
      : ([
          "merge-from-base",
          "merge-branch",
          "pr",
          ...(can.canMergePr ? can.methods.map((method) => `merge-pr-${method}` as const) : []),
          ...(can.canEnablePrAutoMerge ? can.methods.map((method) => `enable-pr-auto-merge-${method}` as const) : []),
          ...(isAutoMerging ? (["disable-pr-auto-merge"] as const) : []),
        ] as const)),
    "archive-workspace",
  ];
}

/**
 * Ties the reasons to the English catalogue at compile time, so a key without a text there is a
 * type error. The import is for types only and loads nothing.
 */
type UnavailableKey = keyof typeof import("@/i18n/catalogs/en/git").git.actions.unavailable;

/** For each action why it would do nothing, the first reason that holds. */
function listObstacles(input: GitActionsInput, can: Judgement): Partial<Record<GitActionId, UnavailableKey>> {
  const { mergeCapability, behindOfOrigin, aheadOfOrigin, hasUncommittedChanges: isDirty } = input;
  const hasForge = input.forgeFeaturesEnabled;
  // The same condition picks the labels for "pr", so the reason and the label agree on whether it
  // views or creates.
  const isViewing = input.hasPullRequest && input.pullRequestUrl !== null;
  // The case with an undefined result ends the search on purpose: without a capability there is no
  // reason to give from it. The optional accesses after it are still needed, as all conditions are
  // evaluated at once.
  const mergePr = choose<UnavailableKey | undefined>([
    [!hasForge, "mergePrNoForge"],
    [!input.hasPullRequest, "mergePrMissing"],
    [input.pullRequestIsDraft, "mergePrDraft"],
    [input.pullRequestIsMerged, "mergePrMerged"],
    [input.pullRequestState === "closed", "mergePrClosed"],
    [input.pullRequestMergeable === "CONFLICTING", "mergePrConflicts"],
    [mergeCapability === null, undefined],
    [mergeCapability?.mergeBlockedByQueue === true, "mergePrQueue"],
    [mergeCapability?.directMergeReady === false, "mergePrNotReady"],
  ]);
  // An action with no entry, such as "commit" or enabling auto-merge, has no reason to give. For
  // "pull" a null behindOfOrigin is told as a missing remote, but only after uncommitted changes.
  // For "pull-and-push" the case where both counts are 0 has to precede the one for behind alone,
  // or a branch in sync would only hear that nothing is incoming.
  return {
    pull: choose<UnavailableKey>([
      [!input.hasRemote, "pullNoRemote"],
      [isDirty, "pullDirty"],
      [behindOfOrigin === null, "pullNoRemote"],
      [behindOfOrigin === 0, "pullUpToDate"],
    ]),
    push: choose<UnavailableKey>([
      [!input.hasRemote, "pushNoRemote"],
      [(behindOfOrigin ?? 0) > 0, "pushBehind"],
      [!can.hasPushableCommits, "pushNothing"],
    ]),
    "pull-and-push": choose<UnavailableKey>([
      [!input.hasRemote, "pullAndPushNoRemote"],
      [isDirty, "pullAndPushDirty"],
      [behindOfOrigin === null, "pullAndPushNoIncoming"],
      [behindOfOrigin === 0 && aheadOfOrigin === 0, "pullAndPushInSync"],
      [behindOfOrigin === 0, "pullAndPushNoIncoming"],
      [(aheadOfOrigin ?? 0) === 0, "pullAndPushNothingToPush"],
    ]),
    pr: choose<UnavailableKey>([
      [!hasForge, isViewing ? "viewPrNoForge" : "createPrNoForge"],
      [!isViewing && input.aheadCount === 0, "createPrNoCommits"],
    ]),
    ...Object.fromEntries(directMerges.map((id) => [id, mergePr])),
    "disable-pr-auto-merge": mergeCapability?.canDisableAutoMerge ? undefined : "autoMergeCannotDisable",
    "merge-branch": choose<UnavailableKey>([
      [!input.baseRefAvailable, "mergeNoBase"],
      [isDirty, "mergeDirty"],
      [input.aheadCount === 0, "mergeNothing"],
    ]),
    "merge-from-base": choose<UnavailableKey>([
      [!input.baseRefAvailable, "updateNoBase"],
      [isDirty, "updateDirty"],
      [input.behindBaseCount === 0, "updateCurrent"],
    ]),
  };
}

type Labels = Pick<GitAction, "label" | "pendingLabel" | "successLabel">;

const texts = "workspace.git.actions";

function getTranslatedGitActionLabels(input: GitActionsInput, t: TFunction): Record<GitActionId, Labels> {
  // i18next uses the context to pick a variant of the key, so the wording can follow what the
  // forge calls its change requests.
  const context = { context: input.forge.changeRequestContext };
  const plain = (action: "commit" | "pull" | "push" | "pullAndPush" | "mergeBranch" | "archive"): Labels => ({
    label: t(`${texts}.${action}.label`),
    pendingLabel: t(`${texts}.${action}.pending`),
    successLabel: t(`${texts}.${action}.success`),
  });
  // The methods differ in their label alone; the pending and success texts are shared.
  const merge = (method: MergeMethod): Labels => ({
    label: t(`${texts}.mergePr.${method}`, context),
    pendingLabel: t(`${texts}.mergePr.pending`, context),
    successLabel: t(`${texts}.mergePr.success`, context),
  });
  const autoMerge = (method: "Squash" | "Merge" | "Rebase"): Labels => ({
    label: t(`${texts}.autoMerge.enable${method}`),
    pendingLabel: t(`${texts}.autoMerge.enabling`),
    successLabel: t(`${texts}.autoMerge.enabled`),
  });
  // Used for all three texts below. The menu item recognises viewing by their being equal and
  // closes only then, so a separate pending text would keep the menu open.
  const viewPr = t(`${texts}.viewPr`, context);
  return {
    commit: plain("commit"),
    pull: plain("pull"),
    push: plain("push"),
    "pull-and-push": plain("pullAndPush"),
    pr:
      input.hasPullRequest && input.pullRequestUrl !== null
        ? { label: viewPr, pendingLabel: viewPr, successLabel: viewPr }
        : {
            label: t(`${texts}.createPr.label`, context),
            pendingLabel: t(`${texts}.createPr.pending`, context),
            successLabel: t(`${texts}.createPr.success`, context),
          },
    "merge-pr-squash": merge("squash"),
    "merge-pr-merge": merge("merge"),
    "merge-pr-rebase": merge("rebase"),
    "enable-pr-auto-merge-squash": autoMerge("Squash"),
    "enable-pr-auto-merge-merge": autoMerge("Merge"),
    "enable-pr-auto-merge-rebase": autoMerge("Rebase"),
    // The button says that auto-merge is on, and choosing it turns that off.
    "disable-pr-auto-merge": {
      label: t(`${texts}.autoMerge.enabled`),
      pendingLabel: t(`${texts}.autoMerge.disabling`),
      successLabel: t(`${texts}.autoMerge.disabled`),
    },
    "merge-branch": plain("mergeBranch"),
    "merge-from-base": {
      label: t(`${texts}.mergeFromBase.label`, { baseRef: input.baseRefLabel }),
      pendingLabel: t(`${texts}.mergeFromBase.pending`),
      successLabel: t(`${texts}.mergeFromBase.success`),
    },
    "archive-workspace": plain("archive"),
  };
}

/**
 * Fixed by id and not by position; the menu leaves the line out for its first row.
 */
const groupStarts = new Set<GitActionId>([
  "merge-pr-squash",
  "enable-pr-auto-merge-squash",
  "disable-pr-auto-merge",
  "merge-from-base",
  "archive-workspace",
]);

/** Which actions a repository's checkout offers, which of them comes first, and what each one says of itself. */
export function buildGitActions(
  input: GitActionsInput,
  runtime: Record<GitActionId, GitActionRuntime>,
  t: TFunction,
): GitActions {
  // Has to come first, since the reasons, the refusals and both choices read it.
  const can = judge(input);
  const labels = getTranslatedGitActionLabels(input, t);
  const obstacles = listObstacles(input, can);
  // Values for the placeholders in the reasons, passed whole to each text whichever of them it
  // uses.
  const words = {
    brand: input.forge.brandLabel,
    noun: input.forge.changeRequestAbbrev,
    baseRef: input.baseRefLabel,
  };
  // Direct merges and ending auto-merge are disabled outright when not possible, unlike "pull",
  // which stays open to choice and explains itself. This holds even without a reason, as for an
  // open change request with unknown mergeability and no capability.
  const isRefused = (id: GitActionId) =>
    (id.startsWith("merge-pr-") && !can.canMergePr) ||
    (id === "disable-pr-auto-merge" && !input.mergeCapability?.canDisableAutoMerge);

  const build = (id: GitActionId): GitAction => {
    // Taken out of the rest so that the spread below carries only status, icon and handler.
    const { disabled, ...live } = runtime[id];
    // A runtime that disables the action suppresses the reason, which would explain the wrong
    // thing. A refusal by isRefused doesn't, so such an action can be disabled and still have a
    // message.
    const obstacle = disabled ? undefined : obstacles[id];
    return {
      id,
      ...labels[id],
      ...live,
      disabled: disabled || isRefused(id),
      ...(obstacle && { unavailableMessage: t(`${texts}.unavailable.${obstacle}`, words) }),
      startsGroup: groupStarts.has(id),
    };
  };
  const primary = getPrimaryActionId(input, can);
  // Archiving is shown once only; other primary actions keep their row.
  const secondary = listSecondary(input, can).filter((id) => id !== "archive-workspace" || id !== primary);
  // What neither place shows. On a clean branch that includes "commit".
  const withdrawn = GIT_ACTION_IDS.filter((id) => id !== primary && !secondary.includes(id));
  // Withdrawn actions are built like the others, texts and reason included, and then disabled
  // whatever their runtime says.
  return {
    primary: primary ? build(primary) : null,
    secondary: secondary.map(build),
    withdrawn: withdrawn.map((id) => ({ ...build(id), disabled: true })),
  };
}

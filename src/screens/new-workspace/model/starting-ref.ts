import type { FieldsOf } from "@/client/message-types";
import type { ForgeSearchItem } from "@/protocol/pull-request-messages";
import type { CheckoutStatus } from "@/replica/checkout/checkout-status";

export interface BranchPickerItem {
  kind: "branch";
  /** As people see it. */
  name: string;
  /** As git takes it. */
  refName: string;
  /** As screen readers say it. */
  accessibilityLabel: string;
  /** In seconds since the epoch. */
  committerDate?: number;
  /** How far a local branch is from its origin. */
  divergenceLabel?: string;
}

/** What a new worktree starts from: a branch, or a change request of any forge. */
export type RefPickerItem = BranchPickerItem | { kind: "github-pr"; item: ForgeSearchItem };

type WorktreeSource = Extract<FieldsOf<"workspace.create.request">["source"], { kind: "worktree" }>;
export type CheckoutRequest = Pick<WorktreeSource, "action" | "refName" | "checkoutSource" | "githubPrNumber">;

export function branchNameFromRef(ref: string): string {
  if (ref.startsWith("refs/heads/")) return ref.slice("refs/heads/".length);
  if (!ref.startsWith("refs/remotes/")) return ref;
  const onRemote = ref.slice("refs/remotes/".length);
  return onRemote.slice(onRemote.indexOf("/") + 1);
}

/** The branch that is checked out, as others see it: a worktree starts there when nothing else is chosen. */
export function defaultBasePickerItem(
  checkout: Pick<CheckoutStatus, "currentBranch" | "upstreamRef"> | null,
): BranchPickerItem | null {
  if (!checkout?.currentBranch) return null;
  const refName = checkout.upstreamRef || `refs/heads/${checkout.currentBranch}`;
  const name = branchNameFromRef(refName);
  const place = checkout.upstreamRef ? "upstream branch" : "local branch";
  return { kind: "branch", name, refName, accessibilityLabel: `${name}, ${place}` };
}

export function pickerItemToCheckoutRequest(item: RefPickerItem | null | undefined): CheckoutRequest | undefined {
  if (!item) return undefined;
  if (item.kind === "branch") return { action: "branch-off", refName: item.refName };
  const { number, forge = "github", projectPath, headRefName } = item.item;
  const refName = headRefName?.trim();
  return {
    action: "checkout",
    ...(refName && { refName }),
    checkoutSource: { kind: "change_request", forge, number, ...(projectPath && { projectPath }) },
    ...(forge === "github" && { githubPrNumber: number }),
  };
}

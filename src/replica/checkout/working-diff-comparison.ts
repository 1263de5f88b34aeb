import { createStore } from "zustand/vanilla";
import { normalizeWorkspacePath } from "@/session/workspace-identity";

/** A checkout's changes that are not committed, or all that it has and its base lacks. */
export type WorkingDiffComparison = "uncommitted" | "base";

interface Checkout {
  serverId: string;
  cwd: string;
}

export interface ComparedCheckout extends Checkout {
  /** Two workspaces in one directory choose for themselves. */
  workspaceId?: string | null | undefined;
  /** False until it is known. */
  isDirty: boolean;
}

interface Choice extends Checkout {
  comparison: WorkingDiffComparison;
  isDirtyAtSelection: boolean;
}

/** What people have chosen themselves, by checkout. It lasts as long as the app runs. */
export type WorkingDiffComparisons = ReadonlyMap<string, Choice>;

function normalizeCheckout({ serverId, cwd }: Checkout): Checkout {
  return { serverId: serverId.trim(), cwd: normalizeWorkspacePath(cwd.trim()) ?? "" };
}

function keyOf({ workspaceId, ...checkout }: ComparedCheckout): string {
  const { serverId, cwd } = normalizeCheckout(checkout);
  return JSON.stringify(workspaceId?.trim() ? [serverId, "workspace", workspaceId.trim()] : [serverId, "cwd", cwd]);
}

/** A choice counts only while the checkout is as dirty or clean as it was then. */
export function resolveWorkingDiffComparison(
  choices: WorkingDiffComparisons,
  checkout: ComparedCheckout,
): WorkingDiffComparison {
  return findChosenComparison(choices, checkout) ?? (checkout.isDirty ? "uncommitted" : "base");
}

/** Undefined as long as the checkout decides itself. */
export function findChosenComparison(
  choices: WorkingDiffComparisons,
  checkout: ComparedCheckout,
): WorkingDiffComparison | undefined {
  const choice = choices.get(keyOf(checkout));
  return choice?.isDirtyAtSelection === checkout.isDirty ? choice.comparison : undefined;
}

export const workingDiffComparisons = createStore<WorkingDiffComparisons>()(() => new Map());

export function selectWorkingDiffComparison(checkout: ComparedCheckout, comparison: WorkingDiffComparison): void {
  const choice = { ...normalizeCheckout(checkout), comparison, isDirtyAtSelection: checkout.isDirty };
  workingDiffComparisons.setState((choices) => new Map(choices).set(keyOf(checkout), choice), true);
}

/**
 * To be called with whatever a host says of a checkout. Forgets what was chosen while the checkout was dirty once it is
 * clean, and the other way round: the choice must not return when the checkout changes back.
 */
export function expireWorkingDiffComparisons({ isDirty, ...place }: Checkout & { isDirty: boolean }): void {
  const { serverId, cwd } = normalizeCheckout(place);
  const isOver = (choice: Choice) =>
    choice.serverId === serverId && choice.cwd === cwd && choice.isDirtyAtSelection !== isDirty;
  workingDiffComparisons.setState((choices) => {
    const left = [...choices].filter(([, choice]) => !isOver(choice));
    return left.length === choices.size ? choices : new Map(left);
  }, true);
}

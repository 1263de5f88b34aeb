import type { LastWorkspaceSelection as WorkspaceSelection } from "@/replica/opening-workspaces/last-workspace-selection";
import { buildWorkspaceKey } from "@/session/workspace-identity";

export type { WorkspaceSelection };

/** A workspace whose screen stays mounted. The one on screen is not inactive. */
export interface RetainedWorkspaceEntry {
  selection: WorkspaceSelection;
  inactiveSince: number | null;
}

export const WORKSPACE_DECK_MAX_MOUNTED_WORKSPACES = 10;
export const WORKSPACE_DECK_INACTIVE_TTL_MS = 600_000;

export function resolveWorkspaceDeckRetentionLimit({ isNative }: { isNative: boolean }): number {
  return isNative ? 1 : WORKSPACE_DECK_MAX_MOUNTED_WORKSPACES;
}

type MaybeSelection = WorkspaceSelection | null | undefined;

export function areWorkspaceSelectionsEqual(one: MaybeSelection, other: MaybeSelection): boolean {
  return one?.serverId === other?.serverId && one?.workspaceId === other?.workspaceId;
}

export function areRetainedWorkspaceSelectionListsEqual(
  one: readonly RetainedWorkspaceEntry[],
  other: readonly RetainedWorkspaceEntry[],
): boolean {
  return (
    one.length === other.length &&
    one.every(({ selection, inactiveSince }, index) => {
      const match = other[index];
      return match?.inactiveSince === inactiveSince && areWorkspaceSelectionsEqual(selection, match.selection);
    })
  );
}

/** The workspace on screen first, then the others as they were left, without those left too long ago or too many. */
export function reconcileRetainedWorkspaceSelections({
  currentEntries,
  activeSelection,
  now,
  maxMountedWorkspaces = WORKSPACE_DECK_MAX_MOUNTED_WORKSPACES,
  inactiveTtlMs = WORKSPACE_DECK_INACTIVE_TTL_MS,
}: {
  currentEntries: readonly RetainedWorkspaceEntry[];
  activeSelection: WorkspaceSelection | null;
  now: number;
  maxMountedWorkspaces?: number;
  inactiveTtlMs?: number;
}): readonly RetainedWorkspaceEntry[] {
  const limit = Math.max(maxMountedWorkspaces, activeSelection ? 1 : 0);
  const entries = new Map<string, RetainedWorkspaceEntry>();
  if (activeSelection) {
    entries.set(buildWorkspaceKey(activeSelection), { selection: activeSelection, inactiveSince: null });
  }
  for (const { selection, inactiveSince } of currentEntries) {
    const since = inactiveSince ?? now;
    const key = buildWorkspaceKey(selection);
    if (entries.size >= limit || entries.has(key) || now - since >= inactiveTtlMs) continue;
    entries.set(key, { selection, inactiveSince: since });
  }
  const next = [...entries.values()];
  return areRetainedWorkspaceSelectionListsEqual(next, currentEntries) ? currentEntries : next;
}

/** In how many ms the next one has been left for too long. */
export function getNextWorkspaceDeckExpirationDelay({
  entries,
  activeSelection,
  now,
  inactiveTtlMs = WORKSPACE_DECK_INACTIVE_TTL_MS,
}: {
  entries: readonly RetainedWorkspaceEntry[];
  activeSelection: WorkspaceSelection | null;
  now: number;
  inactiveTtlMs?: number;
}): number | null {
  const delays = entries.flatMap(({ selection, inactiveSince }) =>
    inactiveSince === null || areWorkspaceSelectionsEqual(selection, activeSelection)
      ? []
      : Math.max(0, inactiveSince + inactiveTtlMs - now),
  );
  return delays.length > 0 ? Math.min(...delays) : null;
}

/** Not by use: a screen that changes its place among the others would be moved, and lose what it scrolled to. */
export function orderWorkspaceSelectionsForStableRender(selections: readonly WorkspaceSelection[]) {
  return selections.toSorted((a, b) => buildWorkspaceKey(a).localeCompare(buildWorkspaceKey(b)));
}

/** Until its host has said which workspaces there are, none is gone. */
export function shouldKeepWorkspaceDeckEntryMounted(entry: {
  isActive: boolean;
  hasHydratedWorkspaces: boolean;
  workspaceExists: boolean;
}): boolean {
  return entry.isActive || !entry.hasHydratedWorkspaces || entry.workspaceExists;
}

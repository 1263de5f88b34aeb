import { createStore } from "zustand/vanilla";
import { buildWorkspaceTabPersistenceKey, type WorkspacePlace } from "@/session/workspace-identity";

/**
 * The keys of the workspaces that the person is archiving right now. They stay out of sight, whatever the host still
 * says. Each change makes a new set, so that screens can follow it.
 */
export const workspaceArchives = createStore<ReadonlySet<string>>()(() => new Set());

/** To be called before the workspace is hidden; until its host has removed it, or the archiving has failed. */
export function markWorkspaceArchivePending(workspace: WorkspacePlace): void {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  if (key) workspaceArchives.setState((archives) => new Set(archives).add(key), true);
}

export function clearWorkspaceArchivePending(workspace: WorkspacePlace): void {
  if (!isWorkspaceArchivePending(workspace)) return;
  const key = buildWorkspaceTabPersistenceKey(workspace);
  workspaceArchives.setState((archives) => new Set([...archives].filter((archive) => archive !== key)), true);
}

export function isWorkspaceArchivePending(workspace: WorkspacePlace): boolean {
  const key = buildWorkspaceTabPersistenceKey(workspace);
  return key !== null && workspaceArchives.getState().has(key);
}

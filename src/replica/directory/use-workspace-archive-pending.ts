/*
 * Tells a component whether the given workspace is marked as being archived, looked up by its key.
 */
import { useStore } from "zustand";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { isWorkspaceArchivePending, workspaceArchives } from "./workspace-archive-pending";

export function useWorkspaceArchivePending(workspace: WorkspacePlace): boolean {
  return useStore(workspaceArchives, () => isWorkspaceArchivePending(workspace));
}

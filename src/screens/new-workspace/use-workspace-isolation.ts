/*
 * Settles between the project's own folder and a worktree: a choice made here goes before the
 * remembered one, and "local" is the last resort.
 */
import { useState } from "react";
import type { WorkspaceStructureHost } from "@/replica/workspace/workspace-structure";
import { useFormPreferences } from "@/providers/form/use-form-preferences";

export type Isolation = "local" | "worktree";

/** Whether a workspace uses the project's own folder. The last choice is offered again, wherever it is possible. */
export function useWorkspaceIsolation({
  supportsMultiplicity,
  worktreeSupport,
}: {
  supportsMultiplicity: boolean;
  worktreeSupport: WorkspaceStructureHost["worktreeSupport"];
}) {
  const { preferences, updatePreferences } = useFormPreferences();
  const [chosen, setChosen] = useState<Isolation>();
  const canCreateWorktree = supportsMultiplicity && worktreeSupport !== "unsupported";
  const wanted = chosen ?? preferences.isolation ?? "local";
  // Only the result is narrowed, `wanted` stays: a choice of "worktree" reads as "local" on a host
  // without support and returns with one that has it.
  const effectiveIsolation: Isolation = canCreateWorktree ? wanted : "local";
  return {
    effectiveIsolation,
    canCreateWorktree,
    showRefPicker: !supportsMultiplicity || effectiveIsolation === "worktree",
    setIsolation: (isolation: Isolation) => {
      setChosen(isolation);
      // Saving may fail without harm to this screen, as `chosen` already holds the value.
      updatePreferences({ isolation }).catch((error: unknown) => {
        console.warn("[NewWorkspace] The choice could not be remembered", error);
      });
    },
  };
}

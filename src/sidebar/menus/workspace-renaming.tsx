import { createContext, use, useState, type ReactNode } from "react";
import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";
import { useSidebarEntries } from "../model/sidebar-model-provider";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import { WorkspaceRenameModal } from "./workspace-rename-modal";

interface Renaming {
  /** As it was when the dialog opened; it stays while the dialog fades. */
  workspace: SidebarWorkspaceEntry | null;
  isOpen: boolean;
}

const RenamingContext = createContext<StoreApi<Renaming> | null>(null);

/**
 * Holds the one rename dialog of a list. A row is another one once its workspace is in another group, which happens
 * whenever an agent comes to its end: a dialog in the row would go with it, and with what was typed.
 */
export function WorkspaceRenamingProvider({ children }: { children: ReactNode }) {
  const [renaming] = useState(() => createStore<Renaming>(() => ({ workspace: null, isOpen: false })));
  return (
    <RenamingContext value={renaming}>
      {children}
      <RenameDialog renaming={renaming} />
    </RenamingContext>
  );
}

function RenameDialog({ renaming }: { renaming: StoreApi<Renaming> }) {
  const { workspace: opened, isOpen } = useStore(renaming);
  const current = useSidebarEntries((entries) => opened && entries.get(opened.workspaceKey));
  return (
    opened && (
      <WorkspaceRenameModal
        visible={isOpen}
        workspace={current ?? opened}
        testID={`sidebar-workspace-rename-modal-${opened.workspaceKey}`}
        onClose={() => renaming.setState({ isOpen: false })}
      />
    )
  );
}

export function useWorkspaceRenaming(workspace: SidebarWorkspaceEntry): { isRenaming: boolean; rename: () => void } {
  const renaming = use(RenamingContext);
  if (!renaming) throw new Error("A row must stand within a list.");
  const isRenaming = useStore(
    renaming,
    ({ workspace: renamed, isOpen }) => isOpen && renamed?.workspaceKey === workspace.workspaceKey,
  );
  return { isRenaming, rename: () => renaming.setState({ workspace, isOpen: true }) };
}

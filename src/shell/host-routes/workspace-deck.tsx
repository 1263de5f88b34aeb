import { useEffect, useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isNative } from "@/device/platform";
import { useActiveWorkspaceSelection } from "@/replica/workspace/go-to-workspace";
import { useHasHydratedWorkspaces, useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { WorkspaceScreen } from "@/screens/first-light/workspace-screen";
import { RetainedPanel } from "@/ui/retained-panel";
import {
  areWorkspaceSelectionsEqual,
  getNextWorkspaceDeckExpirationDelay,
  getWorkspaceSelectionKey,
  orderWorkspaceSelectionsForStableRender,
  reconcileRetainedWorkspaceSelections,
  resolveWorkspaceDeckRetentionLimit,
  shouldKeepWorkspaceDeckEntryMounted,
  type RetainedWorkspaceEntry,
  type WorkspaceSelection,
} from "@/workspace/deck/deck-retention";

const maxMountedWorkspaces = resolveWorkspaceDeckRetentionLimit({ isNative });

/** The workspaces whose screens are mounted. */
function useRetainedWorkspaces(activeSelection: WorkspaceSelection | null) {
  const [stored, setStored] = useState<readonly RetainedWorkspaceEntry[]>([]);
  const [now, setNow] = useState(Date.now);
  const entries = reconcileRetainedWorkspaceSelections({
    currentEntries: stored,
    activeSelection,
    now,
    maxMountedWorkspaces,
  });
  if (entries !== stored) {
    setStored(entries);
    // The moment at which the one before was left.
    setNow(Date.now());
  }
  useEffect(() => {
    const delay = getNextWorkspaceDeckExpirationDelay({ entries, activeSelection, now: Date.now() });
    if (delay === null) return;
    const timer = setTimeout(() => setNow(Date.now()), delay + 1);
    return () => clearTimeout(timer);
  }, [entries, activeSelection]);
  const remove = (gone: WorkspaceSelection) =>
    setStored((before) => before.filter(({ selection }) => !areWorkspaceSelectionsEqual(selection, gone)));
  return { entries, remove };
}

/** Keeps the workspaces that were open lately, so that going back to one shows it at once, as it was left. */
export function WorkspaceDeck({ recoveryRequested }: { recoveryRequested: boolean }) {
  const activeSelection = useActiveWorkspaceSelection();
  const { entries, remove } = useRetainedWorkspaces(activeSelection);
  return (
    <View style={styles.deck}>
      {orderWorkspaceSelectionsForStableRender(entries.map(({ selection }) => selection)).map((selection) => {
        const isActive = areWorkspaceSelectionsEqual(selection, activeSelection);
        return (
          <WorkspaceDeckEntry
            key={getWorkspaceSelectionKey(selection)}
            selection={selection}
            isActive={isActive}
            recoveryRequested={isActive && recoveryRequested}
            onUnmountInactive={remove}
          />
        );
      })}
    </View>
  );
}

interface EntryProps {
  selection: WorkspaceSelection;
  isActive: boolean;
  recoveryRequested: boolean;
  onUnmountInactive: (selection: WorkspaceSelection) => void;
}

function WorkspaceDeckEntry({ selection, isActive, recoveryRequested, onUnmountInactive }: EntryProps) {
  const { serverId, workspaceId } = selection;
  const hasHydratedWorkspaces = useHasHydratedWorkspaces(serverId);
  const workspaceExists = useWorkspaceExists(serverId, workspaceId);
  const isKept = shouldKeepWorkspaceDeckEntryMounted({ isActive, hasHydratedWorkspaces, workspaceExists });
  useEffect(() => {
    if (!isKept) onUnmountInactive(selection);
  });
  if (!isKept) return null;
  return (
    <RetainedPanel active={isActive} testID={`workspace-deck-entry-${getWorkspaceSelectionKey(selection)}`}>
      <WorkspaceScreen
        serverId={serverId}
        workspaceId={workspaceId}
        isRouteFocused={isActive}
        recoveryRequested={recoveryRequested}
      />
    </RetainedPanel>
  );
}

const styles = StyleSheet.create({ deck: { flex: 1 } });

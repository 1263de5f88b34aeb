import { useEffect, useMemo, useLayoutEffect, useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { waitForFirstScreens } from "@/base/fetch-order";
import { isNative } from "@/device/platform";
import { useDirectoryDemand } from "@/host-runtime/across-hosts/use-directory-demand";
import { useHosts } from "@/host-runtime/use-hosts";
import { useHasHydratedWorkspaces, useWorkspaceExists } from "@/replica/workspace/use-workspaces";
import { RenderProfile } from "@/rich-text/render-profile";
import { WorkspaceScreen } from "@/screens/workspace/workspace-screen";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { RetainedPanel } from "@/ui/retained-panel";
import {
  areWorkspaceSelectionsEqual,
  getNextWorkspaceDeckExpirationDelay,
  orderWorkspaceSelectionsForStableRender,
  reconcileRetainedWorkspaceSelections,
  resolveWorkspaceDeckRetentionLimit,
  shouldKeepWorkspaceDeckEntryMounted,
  type RetainedWorkspaceEntry,
  type WorkspaceSelection,
} from "@/workspace/deck/deck-retention";
import { fetchOtherPanels } from "../fetch-other-panels";
import "../register-panels";

/** After so long the first workspace is there, and code can be fetched that only others need. */
const CALM_MS = 1000;

const maxMountedWorkspaces = resolveWorkspaceDeckRetentionLimit({ isNative });

/** The workspaces whose screens are mounted. */
function useRetainedWorkspaces(activeSelection: WorkspaceSelection | null) {
  const [entries, setEntries] = useState<readonly RetainedWorkspaceEntry[]>(() =>
    activeSelection ? [{ selection: activeSelection, inactiveSince: null }] : [],
  );
  // Before the paint, so that the workspace gone to is shown at once. Does nothing while nothing changes.
  useLayoutEffect(() => {
    const reconcile = () =>
      setEntries((currentEntries) =>
        reconcileRetainedWorkspaceSelections({
          currentEntries,
          activeSelection,
          now: Date.now(),
          maxMountedWorkspaces,
        }),
      );
    reconcile();
    const delay = getNextWorkspaceDeckExpirationDelay({ entries, activeSelection, now: Date.now() });
    if (delay === null) return;
    const timer = setTimeout(reconcile, delay + 1);
    return () => clearTimeout(timer);
  }, [entries, activeSelection]);
  const remove = (gone: WorkspaceSelection) =>
    setEntries((before) => before.filter(({ selection }) => !areWorkspaceSelectionsEqual(selection, gone)));
  return { entries, remove };
}

export interface WorkspaceDeckProps {
  /** The workspace on screen. */
  selection: WorkspaceSelection | null;
  /** Someone has asked for an agent in it, so it may be worth bringing back. */
  recoveryRequested: boolean;
}

/** Keeps the workspaces that were open lately, so that going back to one shows it at once, as it was left. */
export function WorkspaceDeck({ selection: activeSelection, recoveryRequested }: WorkspaceDeckProps) {
  const { entries, remove } = useRetainedWorkspaces(activeSelection);
  // Asks the host for its workspaces. A list of them does so too, but there is none when a link or a notification opens
  // one.
  const serverId = activeSelection?.serverId;
  useDirectoryDemand(useMemo(() => (serverId ? [serverId] : []), [serverId]));
  useEffect(() => {
    const timer = setTimeout(() => void waitForFirstScreens().then(fetchOtherPanels), CALM_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View style={styles.deck}>
      <RenderProfile id="WorkspaceDeck">
        {orderWorkspaceSelectionsForStableRender(entries.map(({ selection }) => selection)).map((selection) => {
          const isActive = areWorkspaceSelectionsEqual(selection, activeSelection);
          return (
            <WorkspaceDeckEntry
              key={buildWorkspaceKey(selection)}
              selection={selection}
              isActive={isActive}
              recoveryRequested={isActive && recoveryRequested}
              onUnmountInactive={remove}
            />
          );
        })}
      </RenderProfile>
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
  const isHostSaved = useHosts().some((host) => host.serverId === serverId);
  const isKept =
    isHostSaved && shouldKeepWorkspaceDeckEntryMounted({ isActive, hasHydratedWorkspaces, workspaceExists });
  useEffect(() => {
    if (!isKept) onUnmountInactive(selection);
  });
  if (!isKept) return null;
  return (
    <RetainedPanel active={isActive} testID={`workspace-deck-entry-${buildWorkspaceKey(selection)}`}>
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

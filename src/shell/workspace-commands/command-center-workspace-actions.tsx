/*
 * Registers the active workspace's commands with the command center and draws nothing itself.
 * Three nested components narrow the work: the first waits until the center is open, the second
 * until a workspace is selected, and the third gathers its tabs, labels, git actions and setup.
 * These go into one builder, whose list is registered under the source "workspace". The hooks that
 * follow this state therefore run only while the center is open.
 */
import { useTranslation } from "react-i18next";
import { supportsDesktopPaneSplits } from "@/device/platform";
import { useGitActionRunner } from "@/git/actions/use-git-action-runner";
import { useGitActions } from "@/git/actions/use-git-actions";
import { useWorkspaceClipboardActions } from "@/git/actions/use-workspace-clipboard-actions";
import { firstOfEach } from "@/base/first-of-each";
import { useWorkspaceLabelProjection } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { buildWorkspaceLabelPickerRows } from "@/replica/directory/workspace-labels/workspace-label-catalogs";
import { workspaceLabelErrorMessage } from "@/replica/directory/workspace-labels/workspace-label-error-message";
import { workspaceLabels } from "@/replica/directory/workspace-labels/workspace-labels-controller";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { useHostFeature } from "@/session/host-features";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { findPaneById } from "@/session/workspace-layout/layout";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { shouldShowWorkspaceSetup } from "@/session/workspace-setup/setup-store";
import { useKnownWorkspaceSetup } from "@/session/workspace-setup/use-setup-store";
import { useCommandCenterActions } from "@/ui/commands/use-command-center-actions";
import { clearCommandCenterFocusRestoreElement } from "@/ui/keyboard/command-center-focus-restore";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { useToast } from "@/ui/overlays/toast";
import { resolveShortcutKeysForAction } from "@/ui/shortcuts/shortcut-help";
import { useKeyboardShortcutOverrides } from "@/ui/shortcuts/use-keyboard-shortcut-overrides";
import { getShortcutPlatform } from "@/ui/shortcuts/use-shortcut-keys";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { getWorkspaceBrowsers } from "@/workspace/browser/workspace-browsers";
import { buildWorkspaceCommandCenterContributions } from "./workspace-command-center-contributions";

/**
 * Offers what can be done with the workspace on screen. Nothing is drawn or followed until the command center is open.
 */
export function CommandCenterWorkspaceActions() {
  // This is the only subscription that lasts while the center is closed; the others live in the
  // components below.
  const isOpen = useKeyboardShortcutsStore((state) => state.commandCenterOpen);
  return isOpen && <CommandsOnScreen />;
}

function CommandsOnScreen() {
  const selection = useActiveWorkspaceSelection();
  // The key remounts everything when the selection moves to another workspace, so no hook state is
  // carried over from the one before.
  return selection && <CommandsOf key={buildWorkspaceKey(selection)} place={selection} />;
}

function useTabs(place: WorkspacePlace) {
  const layout = useWorkspaceLayoutStore((state) => state.getWorkspaceLayout(buildWorkspaceKey(place)));
  // The focused pane may not be found. The fallbacks below then report no tabs, an index of -1 and
  // no kind.
  const pane = findPaneById(layout.root, layout.focusedPaneId);
  // Also -1 when the focused tab is not among the pane's tabs. Reading the tabs at -1 gives
  // undefined, which becomes a null kind.
  const activeIndex = pane?.tabs.findIndex(({ tabId }) => tabId === pane.focusedTabId) ?? -1;
  return { count: pane?.tabs.length ?? 0, activeIndex, activeKind: pane?.tabs[activeIndex]?.target.kind ?? null };
}

function useWorkspaceLabelCatalog({ serverId, workspaceId }: WorkspacePlace, assigned: string[]) {
  const toast = useToast();
  const { labels, targetHost } = useWorkspaceLabelProjection(serverId);
  // Labels are offered only while the host is online. Otherwise the result is null, which is not
  // the same as an empty list of labels.
  const rows = targetHost?.status === "online" ? buildWorkspaceLabelPickerRows({ labels, assigned }) : null;
  return {
    labels: rows && firstOfEach(rows, ({ name }) => name),
    toggleLabel(name: string, isAssigned: boolean): void {
      // A label is looked up by name alone and the first match is taken, which is why the rows are
      // keyed by name as well.
      const label = labels.find((each) => each.name === name);
      // The projection may have changed since the command was offered; a name that is gone is
      // passed over without a message.
      if (!label) return;
      workspaceLabels
        .setAssignment({ serverId, workspaceId, label, assigned: isAssigned })
        .catch((error: unknown) => toast.error(workspaceLabelErrorMessage(error)));
    },
  };
}

/**
 * A component only so that it can use hooks; its effect is the registration at the end.
 */
function CommandsOf({ place }: { place: WorkspacePlace }): null {
  const { t } = useTranslation();
  const { serverId, workspaceId } = place;
  const dispatcher = useKeyboardActionDispatcher();
  // Read through the store's hook, so a changed shortcut renders this again and the commands get
  // the new keys.
  const overrides = useKeyboardShortcutOverrides((state) => state.overrides);
  const isCompact = useIsCompactFormFactor();
  // Picks only the fields that the commands need. An empty directory becomes null, and the result
  // itself may be absent, so each use below has a fallback.
  const workspace = useWorkspaceFields(serverId, workspaceId, (fields) => ({
    workspaceDirectory: fields.workspaceDirectory || null,
    currentBranch: fields.gitRuntime?.currentBranch ?? null,
    isPinned: Boolean(fields.pinnedAt),
    labels: fields.labels ?? [],
  }));
  // Hooks cannot be skipped, so an empty path is passed while there is no directory.
  const { gitActions, isGit } = useGitActions({ serverId, cwd: workspace?.workspaceDirectory ?? "" });
  const runGitAction = useGitActionRunner();
  const clipboard = useWorkspaceClipboardActions();
  const setup = useKnownWorkspaceSetup(place);
  // Several hooks are called inside this argument: useHostFeature, useTabs and
  // useWorkspaceLabelCatalog. It must be reached on every render, so an early return above it
  // would break the order of hooks.
  const actions = buildWorkspaceCommandCenterContributions({
    t,
    gitActions,
    isGit,
    canSplitPanes: supportsDesktopPaneSplits() && !isCompact,
    hasFocusMode: !isCompact,
    canOpenBrowserTabs: getWorkspaceBrowsers() !== null,
    canPin: useHostFeature(serverId, "workspacePinning"),
    canShowSetup: shouldShowWorkspaceSetup(setup),
    tabs: useTabs(place),
    currentBranch: workspace?.currentBranch ?? null,
    isPinned: workspace?.isPinned ?? false,
    ...useWorkspaceLabelCatalog(place, workspace?.labels ?? []),
    // The person's own overrides are passed along with the platform, so the keys shown for a
    // command take both into account.
    getKeys: (helpId) => resolveShortcutKeysForAction(helpId, overrides, getShortcutPlatform()),
    dispatch(action) {
      // The new tab or pane is to have the focus, not what had it before.
      clearCommandCenterFocusRestoreElement();
      dispatcher.dispatch(action);
    },
    runGitAction,
    // Does nothing while the workspace's fields are absent; the same holds for the branch name.
    copyPath: () => workspace && clipboard.copyPath(workspace),
    copyBranchName: () => workspace && clipboard.copyBranchName(workspace),
  });
  // Without a directory the commands are disabled as a whole, which also covers the empty path
  // given to the git actions above.
  useCommandCenterActions({ sourceId: "workspace", enabled: Boolean(workspace?.workspaceDirectory), actions });
  return null;
}

/*
 * Draws one workspace and joins its parts. The workspace record, its tab layout and its terminals
 * are read by server and workspace id, then combined into one `actions` object through which
 * menus, panes and keys open, launch and rename things. The pane layout lives in a store under the
 * workspace key, so callbacks that get only this key work on the same layout that is drawn here.
 * All hooks run before the return that shows the route gate, and new ones must go above it too,
 * because React needs the same hooks in the same order on each render.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { ScreenHeader } from "@/chrome/header/screen-header";
import { SidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import { supportsDesktopPaneSplits } from "@/device/platform";
import { DiffDocumentWorkspaceCacheProvider } from "@/diff/surface/diff-workspace-cache-provider";
import { WorkspaceGitActions } from "@/git/actions/workspace-git-actions";
import { useHasPullRequest, usePullRequestAutoAdd } from "@/git/pull-request/use-open-pull-request-once";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { PluginHeaderButtons } from "@/plugins/buttons/plugin-header-buttons";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { RenderProfile } from "@/rich-text/render-profile";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { collectAllPanes, collectAllTabs } from "@/session/workspace-layout/layout";
import { useWorkspaceLayoutStore } from "@/session/workspace-layout/use-layout-store";
import { FloatingPanelPortalHost, FloatingPanelPortalHostNameProvider } from "@/ui/autocomplete/floating-panel-portal";
import { AfterAMoment } from "@/ui/after-a-moment";
import { DrawnNext } from "@/ui/drawn-next";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { useToast } from "@/ui/overlays/toast";
import { useSettings } from "@/ui/settings/use-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { showCreatedTerminal } from "@/workspace/actions/open-tabs";
import { resolvePaneInUse } from "@/workspace/actions/pane-in-use";
import { findRenamingTab, renameTab, type RenamingTab } from "@/workspace/actions/rename-tab";
import { getWorkspaceBrowsers } from "@/workspace/browser/workspace-browsers";
import { useWorkspaceBrowsers } from "@/workspace/browser/use-workspace-browsers";
import { NewTabLauncherProvider } from "@/workspace/launcher/new-tab-launcher";
import { buildWorkspaceKeyboardHandlerId } from "@/workspace/tab-strip/tab-menu-entries";
import { WorkspaceOpenInEditorButton } from "@/workspace/open-in-editor/workspace-open-in-editor-button";
import { WorkspaceScriptsButton } from "@/workspace/scripts/workspace-scripts-button";
import { useWorkspaceTerminals } from "@/workspace/terminals/use-workspace-terminals";
import { openImportSession } from "../projects/import-session/import-session-store";
import { useRouteState } from "./gates/use-route-state";
import { WorkspaceRouteGate } from "./gates/workspace-route-gate";
import { WorkspaceDocumentTitleEffectSlot } from "./header/document-title";
import { WorkspaceExplorerToggle } from "./header/explorer-toggle";
import { deriveWorkspaceHeaderFields } from "./header/header-fields";
import type { HeaderRoom } from "./header/use-header-room";
import { WorkspaceHeader } from "./header/workspace-header";
import { WorkspaceHeaderMenu } from "./header/workspace-header-menu";
import { WorkspaceTabRenameModal } from "./tab-rename-modal";
import { useOpenAgentTabLabels } from "./tabs/use-open-agent-tab-labels";
import { useReconciledTabs } from "./tabs/use-reconciled-tabs";
import { useShownAgents } from "./tabs/use-shown-agents";
import { useWorkspaceActions } from "./use-workspace-actions";
import { useWorkspaceSetup } from "./use-workspace-setup";
import { useWorkspaceUpkeep } from "./use-workspace-upkeep";
import { WorkspacePanes } from "./workspace-panes";

interface Props extends WorkspacePlace {
  /** Of the workspaces that stay mounted, this is the one on screen. */
  isRouteFocused: boolean;
  /** Someone wants to see an agent in it, so it may be worth bringing back. */
  recoveryRequested: boolean;
}

/**
 * Derived once for the module, so a screen whose workspace is not known yet gets the same object
 * on each render.
 */
const noFields = deriveWorkspaceHeaderFields({
  name: "",
  title: null,
  projectDisplayName: "",
  projectCustomName: null,
});

/** A workspace: its panes, and in them its agents and whatever else was opened. It stays in one workspace for good. */
export function WorkspaceScreen({ serverId, workspaceId, isRouteFocused, recoveryRequested }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  // State keeps the object of the first render, so its identity is stable for the hooks and
  // children that receive it. Later props would not reach it, while `serverId` and `workspaceId`
  // are also used directly below: showing another workspace takes a new mount, not new props.
  const [place] = useState({ serverId, workspaceId });
  const workspaceKey = buildWorkspaceKey(place);
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  // The selector takes only what this screen needs from the descriptor. An empty
  // `workspaceDirectory` becomes null here, so the code below has one value to test for "no
  // directory".
  const workspace = useWorkspaceFields(serverId, workspaceId, (descriptor) => ({
    fields: deriveWorkspaceHeaderFields(descriptor),
    directory: descriptor.workspaceDirectory || null,
    scripts: descriptor.scripts,
  }));
  // These defaults fill in only for undefined, which is the case when the workspace itself is
  // null. A known workspace without a directory keeps its null.
  const { fields = noFields, directory = null, scripts = [] } = workspace ?? {};
  // Tells a workspace without a directory from one that is not known: a descriptor with the
  // directory "" gives true, a null workspace gives false although `directory` is null in both
  // cases.
  const isMissingDirectory = workspace !== null && directory === null;
  const hasWorkspace = workspace !== null;
  const route = useRouteState({ ...place, hasWorkspace, recoveryRequested });
  useWorkspaceUpkeep({ place, isRouteFocused, hasWorkspace, directory });
  const hasSetup = useWorkspaceSetup({ place, client, isRouteFocused });

  const isCompact = useIsCompactFormFactor();
  // Panes stand side by side only where the platform supports it and the window is wide enough; a
  // desktop window made compact falls back to one pane.
  const isSplit = supportsDesktopPaneSplits() && !isCompact;
  // The stored desktop flag is left as it is but does not count in a compact layout. Otherwise the
  // header, which focus mode hides, would be gone there too.
  const focusModeEnabled = useStore(getPanelStore(), ({ desktop }) => desktop.focusModeEnabled) && !isCompact;
  const preferences = useSettings(({ openInSidePane }) => openInSidePane);
  const pullRequestOpenLocation = useSettings((settings) => settings.pullRequestOpenLocation);

  // Workspaces that stay mounted in the background do not look for pull requests. The same flag
  // governs detection and the automatic adding, so the two cannot disagree about when they run.
  const canDetectPullRequest = isRouteFocused && fields.isGitCheckout && isSplit;
  const hasPullRequest = useHasPullRequest({ serverId, cwd: directory ?? "", enabled: canDetectPullRequest });
  usePullRequestAutoAdd({ workspaceKey, hasPullRequest, enabled: canDetectPullRequest });

  // Must come before `useWorkspaceActions`, which is given the result. What happens to a terminal
  // is reported through the callbacks: new ones go into this workspace's layout, problems become
  // toasts.
  const terminals = useWorkspaceTerminals({
    ...place,
    client,
    isConnected,
    isRouteFocused,
    workspaceDirectory: directory,
    isMissingWorkspaceDirectory: isMissingDirectory,
    workspaceScripts: scripts,
    // The destination comes with the created terminal, so it lands where it was asked for, even if
    // another pane has come into use meanwhile.
    onTerminalCreated: ({ terminalId, destination }) => showCreatedTerminal(workspaceKey, terminalId, destination),
    // A script's terminal comes without a destination, so it is given the plain "open" one.
    onScriptTerminalSelected: (terminalId) => showCreatedTerminal(workspaceKey, terminalId, { kind: "open" }),
    onWorkspacePathUnavailable: () => toast.error(t("workspace.header.toasts.workspacePathUnavailable")),
    onTerminalCreateQueued: () => toast.show(t("workspace.header.toasts.terminalQueued")),
    onTerminalCreateFailed: toast.error,
  });
  // Null means that no rename is under way. The tab is held here rather than in the dialog,
  // because the request comes from `actions` and the dialog is drawn at the end.
  const [renamingTab, setRenamingTab] = useState<RenamingTab | null>(null);
  // Without a directory there is no checkout at all, so whoever receives it has one null to test
  // instead of a half-filled object.
  const checkout = directory === null ? null : { serverId, cwd: directory, isGit: fields.isGitCheckout };
  const actions = useWorkspaceActions({
    place,
    terminals,
    view: {
      isCompact,
      isGitCheckout: fields.isGitCheckout,
      checkout,
      preferences,
      pullRequestOpenLocation,
      hasSetup,
    },
    // The tab's target is looked up among the current terminals when renaming is asked for, and
    // the result is kept until the dialog closes.
    onRenameTab: ({ target }) => setRenamingTab(findRenamingTab(target, { serverId, terminals: terminals.terminals })),
  });
  const { opener, copy, keys, closingTabIds } = actions;

  const layout = useWorkspaceLayoutStore((state) => state.getWorkspaceLayout(workspaceKey));
  // Selects just the pane id, so other changes to the restoration record do not render this screen
  // again. A workspace without such a record gives undefined.
  const restorePaneId = useWorkspaceLayoutStore(
    ({ focusRestorationByWorkspace }) => focusRestorationByWorkspace[workspaceKey]?.restorePaneId,
  );
  useWorkspaceBrowsers(workspaceId, layout, (url) => opener.openBrowser({ url }));
  const tabs = collectAllTabs(layout.root);
  // Resolved once and shared by the shown agents, the panes, the document title and the editor
  // button, so that all of them mean the same pane and tab.
  const paneInUse = resolvePaneInUse(layout, restorePaneId);
  const { activeTab } = paneInUse;
  useReconciledTabs({ place, isRouteFocused, tabs, terminals });
  // Only panes that can be seen count as showing their agents. With three panes on a wide desktop
  // all three are passed; in focus mode or a compact layout it is just the pane in use.
  useShownAgents({
    place,
    isRouteFocused,
    panes: isSplit && !focusModeEnabled ? collectAllPanes(layout.root) : [paneInUse.pane],
    activeTarget: activeTab?.target,
  });
  // Without a connection the client is withheld. Tabs that are being closed are left out: of A, B
  // and C with B closing, labels are kept up for A and C.
  useOpenAgentTabLabels({
    place,
    client: isConnected ? client : null,
    tabs: tabs.filter(({ tabId }) => !closingTabIds.has(tabId)),
  });
  // Several workspaces can be mounted at once, so the handler id contains the place to keep them
  // apart, and only the one on screen is enabled to take keys.
  useKeyboardActionHandler({
    handlerId: buildWorkspaceKeyboardHandlerId({ name: "workspace", ...place }),
    actions: keys.actionIds,
    enabled: isRouteFocused,
    priority: 100,
    handle: keys.handle,
  });

  const { state } = route;
  // While reconnecting, the panes stay up like in a ready workspace; any other state replaces them
  // with the gate.
  if (state.kind !== "ready" && state.kind !== "reconnecting") {
    return (
      <View style={styles.screen}>
        <ScreenHeader left={<SidebarMenuToggle />} />
        <WorkspaceRouteGate serverId={serverId} state={state} needsPerson={route.needsPerson} actions={route.actions} />
        {isRouteFocused && (
          <AfterAMoment>
            <WorkspaceDocumentTitleEffectSlot {...place} tab={null} />
          </AfterAMoment>
        )}
      </View>
    );
  }

  // Null without a directory, since an import needs a `cwd`. The panes get this value as it is,
  // while the header menu also demands a connection.
  const openImportSheet =
    directory === null
      ? null
      : () =>
          openImportSession({
            serverId,
            workspace: {
              workspaceId,
              cwd: directory,
              // The imported agent is opened as a tab of this workspace as soon as its id is
              // reported.
              onImportedAgent: (agentId) => opener.openTarget({ kind: "agent", agentId }),
            },
          });
  const explorerScope = { isCompact, workspaceKey, checkout };
  // One answer for the header menu, the script links and the launcher, so that none of them offers
  // a browser tab where there are no workspace browsers.
  const canShowBrowser = getWorkspaceBrowsers() !== null;
  // Each action is null while its condition is unmet, such as a branch name to copy or a setup to
  // show. The create entries are passed only in a compact layout.
  const menu = (
    <WorkspaceHeaderMenu
      actions={{
        onCopyPath: directory === null ? null : () => void copy.copyWorkspacePath(directory),
        onCopyBranchName: fields.currentBranchName ? () => void copy.copyBranchName(fields.currentBranchName) : null,
        onImportSession: isConnected ? openImportSheet : null,
        onShowSetup: hasSetup ? opener.openSetup : null,
      }}
      create={
        isCompact
          ? {
              serverId,
              // Wrapped so that whatever the menu passes to its handler does not reach `openDraft`
              // as an argument.
              onNewAgent: () => opener.openDraft(),
              onNewBrowser: canShowBrowser ? () => opener.openBrowser() : null,
              // The `profile` key is added only when one was chosen: without it the launch is just
              // `{ kind: "terminal" }`, not an object with an undefined profile.
              onNewTerminal: (profile) =>
                opener.launch({ kind: "terminal", ...(profile && { profile }) }, { kind: "open" }),
              isTerminalBusy: terminals.isCreating,
            }
          : null
      }
    />
  );
  // A function, because the form depends on the room that the header reports while drawing:
  // "menus" gives the ghost button, any other value the split one.
  const renderScriptsButton = (room: HeaderRoom) => (
    <WorkspaceScriptsButton
      {...place}
      scripts={scripts}
      liveTerminalIds={terminals.liveTerminalIds}
      onScriptTerminalStarted={(terminalId) => terminals.handleScriptTerminalStarted(terminalId)}
      onViewTerminal={terminals.handleViewScriptTerminal}
      onOpenUrlInBrowserTab={canShowBrowser ? (url) => opener.openBrowser({ url }) : undefined}
      presentation={room === "menus" ? "ghost" : "split"}
    />
  );
  // The provider and the host below must use this same name, or panels would look for a host that
  // is not there. The key in it keeps the panels of mounted workspaces apart.
  const floatingPanels = `workspace-floating-panels:${workspaceKey}`;
  // The header's right side shrinks with its room. At "name" only the explorer toggle is left; at
  // "menus" the git actions take the form "menu", at "plugins" the form "labels", and other values
  // are passed on unchanged.
  return (
    <NewTabLauncherProvider
      value={{
        launch: opener.launch,
        showChanges: fields.isGitCheckout,
        showPullRequest: hasPullRequest,
        showBrowser: canShowBrowser,
        terminalDisabled: terminals.isCreating,
      }}
    >
      <RenderProfile id="WorkspaceScreenContent">
        <DiffDocumentWorkspaceCacheProvider>
          <View style={styles.screen}>
            <FloatingPanelPortalHostNameProvider hostName={floatingPanels}>
              <WorkspacePanes
                place={place}
                isRouteFocused={isRouteFocused}
                isCompact={isCompact}
                focusModeEnabled={focusModeEnabled}
                layout={layout}
                tabs={tabs}
                paneInUse={paneInUse}
                isMissingDirectory={isMissingDirectory}
                openImportSheet={openImportSheet}
                header={
                  focusModeEnabled ? null : (
                    <WorkspaceHeader
                      serverId={serverId}
                      fields={fields}
                      isCompact={isCompact}
                      menu={menu}
                      renderRight={(room) => (
                        <>
                          <DrawnNext>
                            {room !== "name" && <PluginHeaderButtons {...place} hasRoom={room === "plugins"} />}
                            {room !== "name" && renderScriptsButton(room)}
                            {room !== "name" && directory && (
                              <>
                                {!isCompact && (
                                  <WorkspaceOpenInEditorButton
                                    serverId={serverId}
                                    cwd={directory}
                                    activeFile={activeTab?.target.kind === "file" ? activeTab.target : null}
                                  />
                                )}
                                <WorkspaceGitActions
                                  {...place}
                                  cwd={directory}
                                  currentBranchName={fields.currentBranchName}
                                  form={room === "menus" ? "menu" : room === "plugins" ? "labels" : room}
                                />
                              </>
                            )}
                          </DrawnNext>
                          {directory && <WorkspaceExplorerToggle place="header" scope={explorerScope} />}
                        </>
                      )}
                    />
                  )
                }
                explorerToggle={<WorkspaceExplorerToggle place="explorer" scope={explorerScope} />}
                actions={actions}
              />
            </FloatingPanelPortalHostNameProvider>
            <FloatingPanelPortalHost name={floatingPanels} />
            {isRouteFocused && <WorkspaceDocumentTitleEffectSlot {...place} tab={activeTab} />}
            <WorkspaceTabRenameModal
              renamingTab={isRouteFocused ? renamingTab : null}
              onClose={() => setRenamingTab(null)}
              onSubmit={async (name) => {
                // The state can be null by type, and there is nothing to rename then.
                if (!renamingTab) return;
                // Awaited before the terminals are invalidated, so that they are not read again
                // with the old name. If renaming fails, the error goes to the dialog and the
                // invalidation is skipped.
                await renameTab({ serverId, t }, renamingTab, name);
                if (renamingTab.kind === "terminal") terminals.invalidateTerminals();
              }}
            />
          </View>
        </DiffDocumentWorkspaceCacheProvider>
      </RenderProfile>
    </NewTabLauncherProvider>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ screen: { flex: 1, backgroundColor: colors.surface0 } }));

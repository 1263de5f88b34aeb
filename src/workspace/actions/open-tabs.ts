import { pathBelow } from "@/base/absolute-path";
import {
  openPreferredWorkspacePreview,
  openPreferredWorkspaceTarget,
  openWorkspaceTargetBeside,
} from "@/panels/open-targets/open-workspace-target";
import type { PaneContextValue } from "@/panels/panes/pane-context";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { selectWorkspaceDirectory } from "@/replica/workspace/workspace-selectors";
import { sessionStore } from "@/session/session-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { getWorkspaceLayoutStore } from "@/session/workspace-layout/get-layout-store";
import { findTab, type WorkspaceTabPlacement } from "@/session/workspace-layout/layout";
import { generateDraftId } from "@/session/workspace-tabs/draft-keys";
import { normalizeWorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { createWorkspaceFileTabTarget, type WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import type { OpenInSidePanePreferences } from "@/ui/settings/client-settings";
import type { WorkspaceTabLaunchRequest } from "../launcher/launch-catalog";
import type { WorkspaceTabLaunchDestination, WorkspaceTerminalCreateInput } from "../terminals/terminal-creation";
import { findPaneInUse } from "./pane-in-use";

/** What keeps the pages that browser tabs show. */
export interface WorkspaceBrowsers {
  create: (initialUrl?: string) => string;
  remove: (browserId: string) => void;
}

export interface TabOpenerDeps {
  place: WorkspacePlace;
  /** The window and the person's preferences as they are now. */
  getForm: () => { isCompact: boolean; preferences: OpenInSidePanePreferences };
  createTerminal: (input: WorkspaceTerminalCreateInput) => void;
  /** Null where no tab can show a page. */
  browsers: WorkspaceBrowsers | null;
  /** So that the file's panel goes to the lines that are asked for, though it is there already. */
  onFileOpened: (tabId: string) => void;
}

const layouts = () => getWorkspaceLayoutStore().getState();
const inPane = (paneId: string | undefined): WorkspaceTabPlacement =>
  paneId ? { mode: "pane", paneId } : { mode: "focused" };

/**
 * For a terminal that was asked for some time ago. If its tab is gone by now, or holds what the person has chosen since,
 * it gets one in the background.
 */
export function showCreatedTerminal(
  workspaceKey: string,
  terminalId: string,
  destination: WorkspaceTabLaunchDestination,
): void {
  const target = { kind: "terminal" as const, terminalId };
  if (destination.kind === "replace") {
    const { tabId } = destination;
    const isStillEmpty = findTab(layouts().getWorkspaceLayout(workspaceKey).root, tabId)?.target.kind === "new_tab";
    if (isStillEmpty) layouts().replaceTab(workspaceKey, tabId, target);
  } else layouts().openTab({ workspaceKey, target, intent: "reveal", placement: inPane(destination.paneId) });
}

/** Every way in which the tabs of a workspace open. */
export function createTabOpener({ place, getForm, createTerminal, browsers, onFileOpened }: TabOpenerDeps) {
  const workspaceKey = buildWorkspaceKey(place);

  /** Goes to the tab that was opened or found. */
  function arrive(tabId: string | null, target: WorkspaceTabTarget): void {
    if (!tabId) return;
    if (target.kind === "file") onFileOpened(tabId);
    layouts().focusTab(workspaceKey, tabId);
  }

  function reveal(target: WorkspaceTabTarget, paneId?: string, parentTabId?: string): void {
    const parent = parentTabId && { parentTabId };
    arrive(layouts().openTab({ workspaceKey, target, intent: "reveal", placement: inPane(paneId), ...parent }), target);
  }

  /** A page that found no tab would stay for ever. */
  function withBrowser(initialUrl: string | undefined, open: (target: WorkspaceTabTarget) => string | null): void {
    if (!browsers) return;
    const browserId = browsers.create(initialUrl);
    if (!open({ kind: "browser", browserId })) browsers.remove(browserId);
  }

  function launch(request: WorkspaceTabLaunchRequest, destination: WorkspaceTabLaunchDestination): void {
    const open = (target: WorkspaceTabTarget) =>
      destination.kind === "replace"
        ? layouts().replaceTab(workspaceKey, destination.tabId, target)
        : layouts().openTab({ workspaceKey, target, intent: "new", placement: inPane(destination.paneId) });
    switch (request.kind) {
      case "agent":
        return void open({ kind: "draft", draftId: generateDraftId() });
      case "terminal":
        return createTerminal({ ...(request.profile && { profile: request.profile }), destination });
      case "browser":
        return withBrowser(undefined, open);
      case "target":
        return void open(request.target);
    }
  }

  return {
    launch,
    openTarget: reveal,
    openDraft: (paneId?: string) => reveal({ kind: "draft", draftId: generateDraftId() }, paneId),
    openNewTab: (paneId?: string) =>
      void layouts().openTab({ workspaceKey, target: { kind: "new_tab" }, intent: "new", placement: inPane(paneId) }),
    openBrowser: ({ paneId, url }: { paneId?: string; url?: string } = {}) =>
      withBrowser(url, (target) =>
        layouts().openTab({ workspaceKey, target, intent: "reveal", placement: inPane(paneId) }),
      ),
    openSetup: () => reveal({ kind: "setup", workspaceId: place.workspaceId }),

    /** What a panel can open from its tab. */
    forTab(tabId: string, paneId: string | undefined) {
      const asked = { workspaceKey, parentTabId: tabId };
      return {
        openTab: (target) => reveal(target, paneId, tabId),
        openPreferredTarget(target, source) {
          const { pane } = findPaneInUse(workspaceKey);
          const opening = { ...place, ...getForm(), ...asked, target, source, lastMainPaneId: pane.id };
          arrive(openPreferredWorkspacePreview(opening), target);
        },
        openTargetToSide: (target) => arrive(openWorkspaceTargetBeside({ ...asked, target }), target),
        openFileInWorkspace({ location, disposition }) {
          const directory = selectWorkspaceDirectory(sessionStore.getState(), place.serverId, place.workspaceId);
          // One file has one name, or it would open in two tabs.
          const path = (directory && pathBelow(directory, location.path)) || location.path;
          const normalized = normalizeWorkspaceFileLocation({ ...location, path });
          if (!normalized) return;
          if (paneId) layouts().focusPane(workspaceKey, paneId);
          const target = createWorkspaceFileTabTarget(normalized);
          if (disposition === "side") return arrive(openWorkspaceTargetBeside({ ...asked, target }), target);
          // The explorer lies over the tabs there.
          if (getForm().isCompact) getPanelStore().getState().showMobileAgent();
          if (disposition !== "preferred") return reveal(target, undefined, tabId);
          arrive(openPreferredWorkspaceTarget({ ...getForm(), ...asked, target, source: "chatFiles" }), target);
        },
      } satisfies Partial<PaneContextValue>;
    },
  };
}
export type TabOpener = ReturnType<typeof createTabOpener>;

import { createContext, use } from "react";
import type { PanelHost } from "@/session/workspace-tabs/panel-hosts";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import type { WorkspaceTabKind, WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import type { OpenInSidePanePreferences } from "@/ui/settings/client-settings";

/** What a panel knows of its tab, and what it can do in the workspace. The operations stay the same for good. */
export interface PaneContextValue {
  serverId: string;
  workspaceId: string;
  /** "explorer" only where panes stand side by side. */
  host: PanelHost;
  tabId: string;
  target: WorkspaceTabTarget;
  /** What this panel has kept with `setCurrentTabState`. */
  state?: unknown;
  /** Counts how often a file was opened in this tab, so that its lines are gone to again. */
  fileNavigationRevision: number;
  openTab: (target: WorkspaceTabTarget) => void;
  /** Where the person wants to have what comes from such a place. */
  openPreferredTarget: (target: WorkspaceTabTarget, source: keyof OpenInSidePanePreferences) => void;
  /** Only in the explorer beside the panes: opens it among them. */
  openTargetToSide?: (target: WorkspaceTabTarget) => void;
  /** Asks first, where something would be lost. */
  closeCurrentTab: () => void;
  retargetCurrentTab: (target: WorkspaceTabTarget) => void;
  setCurrentTabState: (state: unknown) => void;
  /** "side" opens it beside, "preferred" where the person wants files to open, anything else in the pane in use. */
  openFileInWorkspace: (request: { location: WorkspaceFileLocation; disposition: string }) => void;
  /** Absent where nothing can be imported. */
  openImportSheet?: () => void;
}

const PaneContext = createContext<PaneContextValue | null>(null);
export const PaneProvider = PaneContext.Provider;

export function usePaneContext(): PaneContextValue {
  const value = use(PaneContext);
  if (!value) throw new Error("PaneContext is required");
  return value;
}

/** The target of a panel that shows one kind only. */
export function usePaneTarget<Kind extends WorkspaceTabKind>(kind: Kind): Extract<WorkspaceTabTarget, { kind: Kind }> {
  const { target } = usePaneContext();
  if (target.kind !== kind) throw new Error(`A panel for ${kind} cannot show ${target.kind}`);
  return target as Extract<WorkspaceTabTarget, { kind: Kind }>;
}

/** Whether the person works in this panel. */
export interface PaneFocusContextValue {
  isWorkspaceFocused: boolean;
  /** Its pane is the one in use, and its tab the one that the pane shows. */
  isPaneFocused: boolean;
  /** `isWorkspaceFocused` and `isPaneFocused`. */
  isInteractive: boolean;
  focusPane: () => void;
}

const PaneFocusContext = createContext<PaneFocusContextValue | null>(null);
export const PaneFocusProvider = PaneFocusContext.Provider;

export function usePaneFocus(): PaneFocusContextValue {
  const value = use(PaneFocusContext);
  if (!value) throw new Error("PaneFocusContext is required");
  return value;
}

function doNothing(): void {}

export function createPaneFocusContextValue({
  isWorkspaceFocused,
  isPaneFocused,
  onFocusPane = doNothing,
}: {
  isWorkspaceFocused: boolean;
  isPaneFocused: boolean;
  onFocusPane?: () => void;
}): PaneFocusContextValue {
  const isInteractive = isWorkspaceFocused && isPaneFocused;
  return { isWorkspaceFocused, isPaneFocused, isInteractive, focusPane: onFocusPane };
}

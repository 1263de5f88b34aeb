/*
 * Turns a tab into plain data for its menu, and builds ids for close buttons and keyboard
 * handlers. The entries hold callbacks that call the given actions only when chosen, so building
 * the list changes nothing. Entries that depend on the tab's kind come first, then those that
 * close parts of its row, then a reload for agents, and last the closing of the tab itself. The
 * two id functions only build strings and share no state with the menu.
 */
import type { TFunction } from "i18next";
import type { ComponentType } from "react";
import { encodeFilePathForPathSegment, encodeWorkspaceIdForPathSegment } from "@/navigation/path-segment";
import type { WorkspacePaneTabDescriptor } from "@/panels/panes/pane-state";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { buildDeterministicWorkspaceTabId } from "@/session/workspace-tabs/workspace-tab-ids";
import { ArrowLeftToLine, ArrowRightToLine, Copy, CopyX, Pencil, RotateCw, X } from "@/ui/icons";
import type { WorkspaceTabActions } from "./workspace-tab-actions";

export type WorkspaceTabMenuEntry =
  | { kind: "separator"; key: string }
  | {
      kind: "item";
      key: string;
      label: string;
      icon: ComponentType<{ size: number; color: string }>;
      /** The beginning of what the row would copy. */
      hint?: string;
      tooltip?: string;
      disabled?: boolean;
      testID: string;
      onSelect: () => void;
    };

/** Whose menu it is, and what it does. */
export interface WorkspaceTabMenu {
  t: TFunction;
  surface: "desktop" | "mobile";
  tab: WorkspacePaneTabDescriptor;
  /** The tabs of the row that the menu belongs to, in its order. */
  tabs: readonly WorkspacePaneTabDescriptor[];
  menuTestIDBase: string;
  actions: WorkspaceTabActions;
}

/** What can be done to a tab, wherever its menu opens. */
export function buildWorkspaceTabMenuEntries(input: WorkspaceTabMenu): WorkspaceTabMenuEntry[] {
  const { t, surface, tab, tabs, menuTestIDBase, actions } = input;
  const { tabId, target } = tab;
  // The place in this row decides what is disabled: of three tabs, the one at 0 has nothing before
  // it and the one at 2 nothing after it.
  const index = tabs.findIndex((other) => other.tabId === tabId);
  type Item = Extract<WorkspaceTabMenuEntry, { kind: "item" }>;
  // Fills in the kind and the test id. The suffix is the key unless one is given, and is taken out
  // so that it doesn't end up in the entry: with the base "menu", the key "rename" gives
  // "menu-rename".
  const item = (entry: Omit<Item, "kind" | "testID"> & { suffix?: string }): WorkspaceTabMenuEntry => {
    const { suffix = entry.key, ...rest } = entry;
    return { ...rest, kind: "item", testID: `${menuTestIDBase}-${suffix}` };
  };
  // Built for each tab but used for agents and terminals only. The separator belongs to it, so
  // other kinds of tab get no line before the closing entries.
  const rename: WorkspaceTabMenuEntry[] = [
    item({
      key: "rename",
      label: t("workspace.tabs.menu.rename"),
      icon: Pencil,
      onSelect: () => actions.onRenameTab(tab),
    }),
    { kind: "separator", key: "rename-separator" },
  ];
  const own: WorkspaceTabMenuEntry[] = [];
  if (target.kind === "agent") {
    const { agentId } = target;
    own.push(
      item({
        key: "copy-resume-command",
        label: t("workspace.tabs.menu.copyResumeCommand"),
        icon: Copy,
        onSelect: () => actions.onCopyResumeCommand(agentId),
      }),
      item({
        key: "copy-agent-id",
        label: t("workspace.tabs.menu.copyAgentId"),
        icon: Copy,
        hint: agentId.slice(0, 7),
        // The hint shows seven characters, but the action gets the whole id.
        onSelect: () => actions.onCopyAgentId(agentId),
      }),
      ...rename,
    );
  } else if (target.kind === "terminal") {
    const { terminalId } = target;
    own.push(
      item({
        key: "copy-terminal-id",
        label: t("workspace.tabs.menu.copyTerminalId"),
        icon: Copy,
        hint: terminalId.slice(0, 7),
        onSelect: () => actions.onCopyTerminalId(terminalId),
      }),
      ...rename,
    );
  } else if (target.kind === "file") {
    const { path } = target;
    const label = t("workspace.tabs.menu.copyFilePath");
    own.push(item({ key: "copy-file-path", label, icon: Copy, onSelect: () => actions.onCopyFilePath(path) }));
  }
  // Changes only the wording and the test ids of the two entries that close one side. Their keys,
  // order and actions are the same on both surfaces, so "close-before" has the test id suffix
  // "close-above" on mobile and "close-left" on desktop.
  const isMobile = surface === "mobile";
  return [
    ...own,
    item({
      key: "close-before",
      suffix: isMobile ? "close-above" : "close-left",
      label: t(isMobile ? "workspace.tabs.menu.closeAbove" : "workspace.tabs.menu.closeLeft"),
      icon: ArrowLeftToLine,
      disabled: index <= 0,
      // The row is passed along because left and right have a meaning only in the order of these
      // tabs.
      onSelect: () => actions.onCloseTabsToLeft(tabId, tabs),
    }),
    item({
      key: "close-after",
      suffix: isMobile ? "close-below" : "close-right",
      label: t(isMobile ? "workspace.tabs.menu.closeBelow" : "workspace.tabs.menu.closeRight"),
      icon: ArrowRightToLine,
      disabled: index === tabs.length - 1,
      onSelect: () => actions.onCloseTabsToRight(tabId, tabs),
    }),
    item({
      key: "close-others",
      label: t("workspace.tabs.menu.closeOthers"),
      icon: CopyX,
      disabled: tabs.length <= 1,
      onSelect: () => actions.onCloseOtherTabs(tabId, tabs),
    }),
    ...(target.kind === "agent"
      ? [
          item({
            key: "reload-agent",
            label: t("workspace.tabs.menu.reloadAgent"),
            tooltip: t("workspace.tabs.menu.reloadAgentTooltip"),
            icon: RotateCw,
            onSelect: () => actions.onReloadAgent(target.agentId),
          }),
        ]
      : []),
    item({ key: "close", label: t("workspace.tabs.menu.close"), icon: X, onSelect: () => actions.onCloseTab(tabId) }),
  ];
}

/**
 * Without an id nothing is appended: "draft" alone gives "workspace-draft-close", and with the id
 * "d1" it gives "workspace-draft-close-d1".
 */
const named = (name: string, id?: string) => `workspace-${name}-close${id === undefined ? "" : `-${id}`}`;

export function getCloseButtonTestId({ tabId, target }: Pick<WorkspacePaneTabDescriptor, "tabId" | "target">): string {
  // A function, so that the id is built only for the kinds that need it. It comes from the target
  // and not from the tab's own id.
  const encodedId = () => encodeFilePathForPathSegment(buildDeterministicWorkspaceTabId(target));
  switch (target.kind) {
    case "agent":
      return named("agent", target.agentId);
    case "terminal":
      return named("terminal", target.terminalId);
    case "draft":
      return named("draft", target.draftId);
    case "browser":
      return named("browser", target.browserId);
    case "setup":
      return named("setup", encodeWorkspaceIdForPathSegment(target.workspaceId));
    case "provider_subagent":
      return named("provider-subagent", target.subagentId);
    case "commit_diff":
      return named("commit-diff", encodeFilePathForPathSegment(target.sha));
    case "working_diff":
    // Both kinds share one name, so only the encoded id can tell their buttons apart.
    case "changes_tree":
      return named("working-diff", encodedId());
    case "plugin":
      return named("plugin", encodedId());
    case "new_tab":
      return named("new-tab", tabId);
    case "file":
      return named("file", encodeFilePathForPathSegment(target.path));
    // Kinds without a case of their own get no id, so two tabs of such a kind would have the same
    // test id.
    default:
      return named(target.kind);
  }
}

/** Several workspaces and panes are mounted at once, and each has keys of its own. */
export function buildWorkspaceKeyboardHandlerId({
  name,
  serverId,
  workspaceId,
  paneId,
}: WorkspacePlace & { name: string; paneId?: string }): string {
  // A pane id that is missing or blank leaves no trailing colon: "tabs", "s1", "w1" and " p2 "
  // give "tabs:s1:w1:p2", and without the pane "tabs:s1:w1".
  return [name, serverId, workspaceId, paneId?.trim()].filter(Boolean).join(":");
}

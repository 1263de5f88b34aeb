/*
 * Turns what a workspace can open now into ordered groups of menu items: built-in panels, then
 * plugin panels, then terminal profiles. Inside, an item first carries a request along with the
 * facts needed to filter it; at the end those are stripped, and the request is bound into a launch
 * function that asks just for a destination. Launcher, plugins and profiles all come from the
 * caller and nothing is kept between calls, so a changed flag shows up only when the catalog is
 * built again.
 */
import type { TFunction } from "i18next";
import { getExplorerView } from "@/panels/explorer-sidebar/explorer-views";
import { getPanelRegistration, type PanelIcon } from "@/panels/registry/panel-registry";
import { resolvePluginIcon } from "@/plugins/icons/plugin-icon";
import type { InstalledPlugin } from "@/plugins/records/installed-plugin";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { panelSupportsHost, type PanelHost } from "@/session/workspace-tabs/panel-hosts";
import { pluginPanelSupportsLocation } from "@/session/workspace-tabs/plugin-panel-locations";
import type { WorkspaceTabKind, WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { Globe, SquarePen, SquareTerminal } from "@/ui/icons";
import { getTerminalProfileIcon } from "../terminal-profiles/terminal-profiles";
import type { WorkspaceTabLaunchDestination } from "../terminals/terminal-creation";

/** Something that a new tab can become. */
export type WorkspaceTabLaunchRequest =
  | { kind: "agent" }
  | { kind: "terminal"; profile?: TerminalProfile }
  | { kind: "browser" }
  | { kind: "target"; target: WorkspaceTabTarget };

/** What a workspace can open now, and what opens it. */
export interface NewTabLauncherValue {
  /**
   * The request says what to open and the destination says where. A catalog item has the first
   * fixed, and whoever shows the item supplies the second when it is chosen.
   */
  launch: (request: WorkspaceTabLaunchRequest, destination: WorkspaceTabLaunchDestination) => void;
  /** Whether the workspace is a checkout of git, and so has changes to show. */
  showChanges: boolean;
  /**
   * False leaves the item out of the catalog altogether, as with the browser below.
   * terminalDisabled differs: terminals stay listed and are marked disabled.
   */
  showPullRequest: boolean;
  showBrowser: boolean;
  /** A terminal is being made. */
  terminalDisabled: boolean;
}

export interface WorkspaceTabLaunchItem {
  /**
   * Must be unique across groups, since menus that flatten them use it as a key. Prefixes see to
   * that: "files" for a built-in, "plugin:a:b" for panel b of plugin a, "terminal-profile:x" for
   * profile x.
   */
  id: string;
  label: string;
  icon?: PanelIcon;
  /** In place of the icon: that of a terminal profile, which may have none. */
  terminalIconKey?: string | undefined;
  /** The action's row in the list of shortcuts. */
  shortcutActionId?: string;
  disabled: boolean;
  /** What the explorer shows and hides with it. */
  toggleTarget: WorkspaceTabTarget | null;
  launch: (destination: WorkspaceTabLaunchDestination) => void;
}

export interface WorkspaceTabLaunchGroup {
  id: string;
  /**
   * Null for the built-in and the plugin groups; the terminal profiles have one.
   */
  label: string | null;
  items: WorkspaceTabLaunchItem[];
  /** Something to do with the whole group. */
  accessory?: { id: string; label: string; run: () => void };
}

/** For the work itself, or for what stands beside it. */
export type WorkspaceTabLaunchPurpose = "primary" | "supporting";

/**
 * The order in these lists is the order on offer. The literal types also feed BuiltInLaunchKey, so
 * a name added here does not compile until buildBuiltIns has an entry for it. Changes and diff are
 * separate panels: the tree is offered as supporting, the working diff as primary.
 */
const builtInOrders = {
  primary: ["agent", "terminal", "diff", "files", "browser", "pullRequest"],
  supporting: ["changes", "files", "pullRequest"],
} as const;
export type BuiltInLaunchKey = (typeof builtInOrders)[WorkspaceTabLaunchPurpose][number];

export const getBuiltInLaunchOrder = (purpose: WorkspaceTabLaunchPurpose): readonly BuiltInLaunchKey[] =>
  builtInOrders[purpose];

/**
 * An item before it is bound to a launcher. panelKind is tested against the host and request is
 * what will be launched; withLaunch removes both, and hidden too.
 */
interface BuiltIn extends Omit<WorkspaceTabLaunchItem, "launch"> {
  panelKind: WorkspaceTabKind;
  request: WorkspaceTabLaunchRequest;
  /**
   * Left out means visible, since the filter tests for !hidden.
   */
  hidden?: boolean;
}

/** An item for a panel that there is one of. It is called as its tab is. */
function forPanel(kind: "changes_tree" | "working_diff" | "files" | "pull_request", t: TFunction) {
  const { presentation } = getPanelRegistration(kind);
  // Thrown while the whole catalog is being built, even for a panel that is hidden or not in the
  // order asked for, because buildBuiltIns makes all its entries first.
  if (!presentation) throw new Error(`Panel ${kind} has no launch presentation`);
  const target = { kind };
  return {
    label: presentation.label(t),
    icon: presentation.icon,
    disabled: false,
    panelKind: kind,
    request: { kind: "target" as const, target },
    toggleTarget: null,
  };
}

/**
 * Makes every entry whatever the purpose; the choice is made afterwards. Shared defaults are
 * spread first, so the fields after them win, as terminalDisabled does over the plain false. For
 * changes and files the toggle target comes from the explorer's view while the request keeps the
 * one from forPanel. Both must name the same tab, or the explorer's switch would not recognise
 * what it has opened.
 */
function buildBuiltIns(t: TFunction, launcher: NewTabLauncherValue): Record<BuiltInLaunchKey, BuiltIn> {
  const { showChanges, showPullRequest, showBrowser, terminalDisabled } = launcher;
  const plain = { disabled: false, toggleTarget: null };
  return {
    agent: {
      ...plain,
      id: "agent",
      label: t("workspace.tabs.fallback.agent"),
      icon: SquarePen,
      shortcutActionId: "workspace-tab-target-agent",
      panelKind: "draft",
      request: { kind: "agent" },
    },
    terminal: {
      ...plain,
      id: "terminal",
      label: t("workspace.tabs.fallback.terminal"),
      icon: SquareTerminal,
      shortcutActionId: "workspace-terminal-new",
      disabled: terminalDisabled,
      panelKind: "terminal",
      request: { kind: "terminal" },
    },
    changes: {
      ...forPanel("changes_tree", t),
      id: "changes",
      toggleTarget: getExplorerView("changes").target,
      hidden: !showChanges,
    },
    diff: {
      ...forPanel("working_diff", t),
      id: "diff",
      shortcutActionId: "workspace-tab-target-changes",
      hidden: !showChanges,
    },
    files: {
      ...forPanel("files", t),
      id: "files",
      shortcutActionId: "workspace-tab-target-files",
      toggleTarget: getExplorerView("files").target,
    },
    browser: {
      ...plain,
      id: "browser",
      label: t("workspace.tabs.fallback.browser"),
      icon: Globe,
      shortcutActionId: "workspace-tab-target-browser",
      panelKind: "browser",
      request: { kind: "browser" },
      hidden: !showBrowser,
    },
    pullRequest: { ...forPanel("pull_request", t), id: "pull-request", hidden: !showPullRequest },
  };
}

/** A panel about an agent is opened from where that agent is. */
function buildPluginPanelItems(plugins: CatalogInput["plugins"], host: PanelHost): BuiltIn[] {
  // Every host but the explorer counts as "workspace" here.
  const location = host === "explorer" ? "explorer" : "workspace";
  return plugins.flatMap(({ id: pluginId, workspacePanels }) =>
    workspacePanels
      .filter((panel) => panel.context === "workspace" && pluginPanelSupportsLocation(panel, location))
      .map(({ id: panelId, title, icon }) => {
        // The same object is the toggle target and the request's target, so the tab that is opened
        // is the one the switch later looks for. It needs both ids, as two plugins may use the
        // same panel id.
        const target = { kind: "plugin", pluginId, panelId, context: "workspace" } as const;
        return {
          id: `plugin:${pluginId}:${panelId}`,
          label: title,
          icon: resolvePluginIcon(icon),
          disabled: false,
          panelKind: "plugin",
          toggleTarget: target,
          request: { kind: "target", target },
        };
      }),
  );
}

interface CatalogInput {
  t: TFunction;
  launcher: NewTabLauncherValue;
  purpose: WorkspaceTabLaunchPurpose;
  host: PanelHost;
  /** The plugins of this host. */
  plugins: readonly Pick<InstalledPlugin, "id" | "workspacePanels">[];
  /**
   * When empty, the whole terminal group is left out, and with it the accessory for editing
   * profiles.
   */
  profiles: readonly TerminalProfile[];
  editProfiles: () => void;
}

/** All that can be opened, in the order in which it is offered. */
export function buildWorkspaceTabLaunchCatalog(input: CatalogInput): WorkspaceTabLaunchGroup[] {
  const { t, launcher, purpose, host, profiles } = input;
  // Asked for the built-ins and once for the terminal profiles. Plugin panels do not pass through
  // it, having been filtered by their own locations.
  const isOffered = (kind: WorkspaceTabKind) => panelSupportsHost(kind, host);
  // Taking the three names out is what keeps them off the finished item; the rest is copied as it
  // stands. A new internal field of BuiltIn must be taken out here as well.
  const withLaunch = ({ request, panelKind: _kind, hidden: _hidden, ...item }: BuiltIn): WorkspaceTabLaunchItem => ({
    ...item,
    launch: (destination) => launcher.launch(request, destination),
  });

  const builtIns = buildBuiltIns(t, launcher);
  // Ordered first and filtered second, so what is left out does not disturb the rest. For primary
  // with showChanges and showPullRequest false, showBrowser true and a host that takes all these
  // kinds, this gives agent, terminal, files, browser.
  const items = getBuiltInLaunchOrder(purpose)
    .map((key) => builtIns[key])
    .filter(({ hidden, panelKind }) => !hidden && isOffered(panelKind));
  // Stays in the result even when it has no items, unlike the two groups after it.
  const tabs: WorkspaceTabLaunchGroup = { id: "tabs", label: null, items: items.map(withLaunch) };
  const panels = buildPluginPanelItems(input.plugins, host);
  const groups =
    panels.length > 0 ? [tabs, { id: "plugin-panels", label: null, items: panels.map(withLaunch) }] : [tabs];
  if (profiles.length === 0 || !isOffered("terminal")) return groups;
  // Profile items set no icon, so their picture comes from terminalIconKey. They are disabled
  // together with the plain terminal item, and differ from it in that their request carries the
  // profile.
  const terminals: WorkspaceTabLaunchGroup = {
    id: "terminal-profiles",
    label: t("workspace.tabs.actions.terminalProfilesMenu"),
    items: profiles.map((profile) =>
      withLaunch({
        id: `terminal-profile:${profile.id}`,
        label: profile.name,
        terminalIconKey: getTerminalProfileIcon(profile),
        disabled: launcher.terminalDisabled,
        panelKind: "terminal",
        toggleTarget: null,
        request: { kind: "terminal", profile },
      }),
    ),
    accessory: {
      id: "edit-terminal-profiles",
      label: t("workspace.tabs.actions.editTerminalProfiles"),
      run: input.editProfiles,
    },
  };
  return [...groups, terminals];
}

/*
 * Builds the command center's entries for one workspace from a plain snapshot of its state,
 * without reading any store. Small builders return short command records for views, tabs, panes
 * and the workspace itself, leaving out those that do not apply. One inner function then turns the
 * records into contributions, looking up shortcut keys and changing action ids into dispatch
 * calls. Labels take a path of their own, because they are choices with a mark and not plain
 * actions. Everything that happens on choosing an entry goes through callbacks of the input.
 */
import type { TFunction } from "i18next";
import type { ComponentType } from "react";
import type { GitAction, GitActionId, GitActions } from "@/git/actions/git-action-model";
import type { TextKey } from "@/i18n/i18n";
import { explorerViews, isExplorerViewOffered, type ExplorerView } from "@/panels/explorer-sidebar/explorer-views";
import type { WorkspaceLabelColor } from "@/protocol/workspace-labels";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";
import { getCommandCenterIcon } from "@/ui/commands/command-center-icon";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import {
  Archive,
  ArrowDownUp,
  ChevronLeft,
  ChevronRight,
  Columns2,
  Copy,
  Download,
  File,
  FileDiff,
  GitBranch,
  GitCommitHorizontal,
  GitMerge,
  GitPullRequest,
  Globe,
  ListTodo,
  Maximize,
  PanelRight,
  Pencil,
  Pin,
  PinOff,
  RotateCw,
  Rows2,
  SquarePen,
  SquareTerminal,
  Upload,
  X,
} from "@/ui/icons";
import type { ShortcutDisplayChord } from "@/ui/keyboard/format-shortcut";
import type { KeyboardAction } from "@/ui/keyboard/keyboard-action-dispatcher";
import { getLabelCommandCenterIcon } from "@/ui/workspace-labels/workspace-label-dot";

type Glyph = ComponentType<{ size: number; color: string }>;

/**
 * The flags decide which commands exist at all: a command whose flag is false is missing from the
 * result, not shown as disabled.
 */
export interface WorkspaceCommandCenterInput {
  t: TFunction;
  gitActions: GitActions;
  isGit: boolean;
  /**
   * Adds the whole group of pane commands, and also the two further ways to open the pull request.
   */
  canSplitPanes: boolean;
  /** A compact window has nothing beside the work that could be hidden. */
  hasFocusMode: boolean;
  canOpenBrowserTabs: boolean;
  canPin: boolean;
  canShowSetup: boolean;
  /** The pane in use: how many tabs it has, which of them is shown (-1: none), and what that shows. */
  tabs: { count: number; activeIndex: number; activeKind: WorkspaceTabTarget["kind"] | null };
  currentBranch: string | null;
  isPinned: boolean;
  /** Null while labels cannot be changed. */
  labels: readonly { name: string; color: WorkspaceLabelColor; assigned: boolean }[] | null;
  /** The keys for a row of the list of shortcuts. */
  getKeys: (helpId: string) => ShortcutDisplayChord | null;
  dispatch: (action: KeyboardAction) => void;
  runGitAction: (action: GitAction) => void;
  copyPath: () => void;
  copyBranchName: () => void;
  /**
   * The second argument is the state that is wanted, not the present one.
   */
  toggleLabel: (name: string, assigned: boolean) => void;
}

/**
 * Spread into each contribution here, so that commands and labels share one group. Plugin entries
 * use group rank 5.
 */
const place = { group: "workspace", groupRank: -1 };

/**
 * The short form in which the builders below write a command. `describe` fills in what is the same
 * for all of them.
 */
interface Command {
  id: string;
  rank: number;
  title: string;
  icon: Glyph;
  /** With spaces between them. */
  keywords: string;
  /** What it is called in the list of shortcuts. */
  help?: string;
  /**
   * When left out, the command gets the visibility "query" instead of "always".
   */
  isAlwaysListed?: boolean;
  /** The id of an action of the workspace, or what to do. */
  run: string | (() => void);
  /** Further fields of the action. */
  details?: object;
}

/**
 * An action without an entry here gets the pull request icon in `describeGit`.
 */
const gitGlyphs: Partial<Record<GitActionId, Glyph>> = {
  commit: GitCommitHorizontal,
  pull: Download,
  push: Upload,
  "pull-and-push": ArrowDownUp,
  "merge-branch": GitMerge,
  "merge-from-base": GitMerge,
  "archive-workspace": Archive,
};

/** What the command center can do with the workspace on screen. */
export function buildWorkspaceCommandCenterContributions(
  input: WorkspaceCommandCenterInput,
): CommandCenterContribution[] {
  const { t, gitActions, canSplitPanes, tabs, labels, getKeys, dispatch } = input;
  const sectionTitle = t("workspace.header.actions.workspaceActions");

  // A string in `run` is dispatched in the scope "workspace", with `details` spread in last. The
  // command for the previous tab thus sends the id "workspace.tab.navigate-relative" with a
  // `delta` of -1. A function in `run` is used as it is, which is the way out for commands that
  // need another scope or no dispatch.
  function describe(command: Command): CommandCenterContribution {
    const { id, rank, title, icon, keywords, help, isAlwaysListed, run, details } = command;
    // Without `help` nothing is looked up, and when there are no keys the field is left out of the
    // presentation instead of being set to null.
    const shortcutKeys = help ? getKeys(help) : null;
    return {
      ...place,
      id,
      rank,
      keywords: keywords.split(" "),
      visibility: isAlwaysListed ? "always" : "query",
      presentation: {
        kind: "action",
        title,
        sectionTitle,
        icon: getCommandCenterIcon(icon),
        ...(shortcutKeys && { shortcutKeys }),
      },
      run: typeof run === "string" ? () => dispatch({ id: run, scope: "workspace", ...details }) : run,
    };
  }

  // Git actions bring their own label and are run by `runGitAction`, not by the dispatcher. The id
  // doubles as a search word, so "commit" gets the keywords "commit" and "git". Only archiving
  // asks for shortcut keys, under its own id.
  const describeGit = (action: GitAction, rank: number, isAlwaysListed: boolean): Command => ({
    id: `git:${action.id}`,
    rank,
    title: action.label,
    icon: gitGlyphs[action.id] ?? GitPullRequest,
    keywords: `${action.id} git`,
    isAlwaysListed,
    ...(action.id === "archive-workspace" && { help: action.id }),
    run: () => input.runGitAction(action),
  });

  // The primary action gets rank 1 and is always listed. It is skipped among the secondary ones,
  // since its id would otherwise occur twice. The skipped place still counts: if the secondary
  // actions are push and commit and push is primary, commit gets rank 101.
  const { primary } = gitActions;
  // Ranks are fixed by hand and spread over several builders, so a new command needs a look at all
  // of them: 0 to 6 and 14 to 15 open things, 20 to 26 concern the workspace, 30 to 40 the tabs,
  // 50 to 62 the panes, and secondary git actions start at 100.
  const commands: Command[] = [
    {
      id: "tab:new-agent",
      rank: 0,
      title: t("workspace.tabs.actions.newAgent"),
      icon: SquarePen,
      keywords: "tab new agent chat",
      help: "workspace-tab-target-agent",
      isAlwaysListed: true,
      run: "workspace.agent.new",
    },
    ...(primary ? [describeGit(primary, 1, true)] : []),
    {
      id: "tab:new-terminal",
      rank: 2,
      title: t("workspace.tabs.actions.newTerminal"),
      icon: SquareTerminal,
      keywords: "terminal shell console",
      help: "workspace-terminal-new",
      run: "workspace.terminal.new",
    },
    ...(input.canOpenBrowserTabs ? [describeBrowser(t)] : []),
    ...buildViewCommands(input),
    ...(tabs.count > 0 ? buildTabCommands(input) : []),
    ...(canSplitPanes ? buildPaneCommands(t) : []),
    ...gitActions.secondary.flatMap((action, index) =>
      action.id === primary?.id ? [] : [describeGit(action, 100 + index, false)],
    ),
    ...buildOwnCommands(input),
  ];

  // Null labels give no entries, just like an empty list. The name is one keyword even if it has
  // spaces, whereas the keywords of a command are split at each space. The name is also part of
  // the id, so two labels with the same name would collide.
  const choices = (labels ?? []).map(({ name, color, assigned }, index): CommandCenterContribution => ({
    ...place,
    id: `workspace:label:${name}`,
    rank: 30 + index,
    keywords: ["label", "tag", name],
    visibility: "query",
    presentation: {
      kind: "choice",
      path: [t("workspaceLabels.title"), name],
      icon: getLabelCommandCenterIcon(color),
      selected: assigned,
      testId: `command-center-workspace-label-${name}`,
    },
    // A label that is assigned asks for false, one that is not asks for true.
    run: () => input.toggleLabel(name, !assigned),
  }));
  return [...commands.map(describe), ...choices];
}

/**
 * Has no `help`, so it shows no shortcut keys, and it is not always listed.
 */
const describeBrowser = (t: TFunction): Command => ({
  id: "tab:new-browser",
  rank: 3,
  title: t("workspace.tabs.actions.newBrowser"),
  icon: Globe,
  keywords: "browser web preview",
  run: "workspace.browser.new",
});

/** The workspace's own views. */
function buildViewCommands({ t, isGit, canSplitPanes }: WorkspaceCommandCenterInput): Command[] {
  // These ranks hold for the plain way of opening a view. The placements beside it pass their own
  // rank.
  const titles = {
    changes: { title: t("workspace.tabs.actions.changes"), icon: FileDiff, rank: 4 },
    files: { title: t("workspace.tabs.actions.files"), icon: File, rank: 5 },
    "pull-request": { title: t("workspace.tabs.actions.pullRequest"), icon: GitPullRequest, rank: 6 },
  };
  // The placement enters the id only when it is not the usual one: `open("files")` gives
  // "tab:open:files" with rank 5, while `open("pull-request", "side-pane", 14)` gives
  // "tab:open:pull-request:side-pane". That keeps the three entries for the pull request apart.
  // All of them dispatch the same action and differ in `details`.
  const open = (
    target: ExplorerView["command"],
    placement: "supporting" | "side-pane" | "focused-pane" = "supporting",
    rank = titles[target].rank,
  ): Command => {
    const { title, icon } = titles[target];
    const texts = {
      supporting: "shell.commandCenter.open",
      "side-pane": "shell.commandCenter.openInSidePane",
      "focused-pane": "shell.commandCenter.openInFocusedPane",
    } as const;
    const isBeside = placement !== "supporting";
    return {
      id: `tab:open:${target}${isBeside ? `:${placement}` : ""}`,
      rank,
      title: t(texts[placement], { name: title }),
      icon,
      keywords: `open ${target} tab ${placement}${isBeside ? " pane" : ""}`,
      run: "workspace.tab.open",
      details: { target, placement },
    };
  };
  // Which views exist depends on whether the workspace is a git one, and the additional pull
  // request entries below need that view to be among them.
  const offered = explorerViews.filter((view) => isExplorerViewOffered(view, isGit)).map(({ command }) => command);
  return [
    ...offered.map((command) => open(command)),
    ...(canSplitPanes && offered.includes("pull-request")
      ? [open("pull-request", "side-pane", 14), open("pull-request", "focused-pane", 15)]
      : []),
  ];
}

/**
 * Both directions share one action, told apart by `delta`: -1 for the previous tab and 1 for the
 * next.
 */
const go = (delta: number, help: string) => ({ run: "workspace.tab.navigate-relative", details: { delta }, help });

/** What concerns the tab that is shown in the pane in use. */
function buildTabCommands({ t, tabs: { count, activeIndex, activeKind } }: WorkspaceCommandCenterInput): Command[] {
  // If no tab is shown, the kind is null, so both flags are false and the commands for a
  // particular kind of tab drop out.
  const isAgent = activeKind === "agent";
  const hasName = isAgent || activeKind === "terminal";
  // The name serves twice: "close-left" becomes the id "tab:close-left" and the action
  // "workspace.tab.close-left". Since `more` is spread last, it can replace either, as "previous"
  // and "next" do with the `run` they get from `go`.
  const tab = (
    name: string,
    rank: number,
    title: TextKey,
    icon: Glyph,
    keywords: string,
    more?: Partial<Command>,
  ): Command => ({
    id: `tab:${name}`,
    rank,
    title: t(title),
    icon,
    keywords: `tab ${keywords}`,
    run: `workspace.tab.${name}`,
    ...more,
  });
  // The terminal texts are also picked for other kinds of tab, but they are not used there,
  // because `hasName` is false.
  const rename = isAgent ? "workspace.tabs.menu.renameAgent" : "workspace.tabs.menu.renameTerminal";
  const copyId = isAgent ? "workspace.tabs.menu.copyAgentId" : "workspace.tabs.menu.copyTerminalId";
  // With three tabs and the middle one shown (index 1), closing to the left, to the right and the
  // others are all offered. At index 0 nothing lies to the left, and at index 2 nothing to the
  // right. At -1 neither side is offered, while closing the others depends on the count alone.
  const candidates: (Command | false)[] = [
    tab("previous", 30, "settings.shortcuts.help.previousTab", ChevronLeft, "previous switch navigate", {
      ...go(-1, "workspace-tab-prev"),
    }),
    tab("next", 31, "settings.shortcuts.help.nextTab", ChevronRight, "next switch navigate", {
      ...go(1, "workspace-tab-next"),
    }),
    tab("close-current", 32, "settings.shortcuts.help.closeCurrentTab", X, "close current", {
      help: "workspace-tab-close-current",
    }),
    hasName && tab("rename-current", 33, rename, Pencil, "rename current"),
    hasName && tab("copy-id", 34, copyId, Copy, "copy id"),
    isAgent && tab("reload-current", 35, "workspace.tabs.menu.reloadAgent", RotateCw, "agent reload"),
    isAgent &&
      tab("copy-resume-command", 36, "workspace.tabs.menu.copyResumeCommand", Copy, "agent copy resume command"),
    activeKind === "file" && tab("copy-file-path", 37, "workspace.tabs.menu.copyFilePath", Copy, "file copy path"),
    activeIndex > 0 && tab("close-left", 38, "workspace.tabs.menu.closeLeft", X, "close left"),
    activeIndex >= 0 &&
      activeIndex < count - 1 &&
      tab("close-right", 39, "workspace.tabs.menu.closeRight", X, "close right"),
    count > 1 && tab("close-others", 40, "workspace.tabs.menu.closeOthers", X, "close others"),
  ];
  // Conditions that failed have left `false` in the list. Comparing with it, unlike passing
  // `Boolean`, lets TypeScript see that only commands remain.
  return candidates.filter((candidate) => candidate !== false);
}

/**
 * Called only when panes can be split, so nothing in here checks for that again.
 */
function buildPaneCommands(t: TFunction): Command[] {
  // The position of a direction sets its ranks: 52 to 55 for moving the focus and 56 to 59 for
  // moving the tab. A fifth direction would run into 56 and 60, which are taken. The side also
  // ends up in the action ids, as in "workspace.pane.focus.left".
  const directions = [
    ["left", "settings.shortcuts.help.focusPaneLeft", "settings.shortcuts.help.moveTabLeft"],
    ["right", "settings.shortcuts.help.focusPaneRight", "settings.shortcuts.help.moveTabRight"],
    ["up", "settings.shortcuts.help.focusPaneUp", "settings.shortcuts.help.moveTabUp"],
    ["down", "settings.shortcuts.help.focusPaneDown", "settings.shortcuts.help.moveTabDown"],
  ] as const;
  return [
    {
      id: "pane:split-right",
      rank: 50,
      title: t("workspace.tabs.actions.splitRight"),
      icon: Columns2,
      keywords: "split pane vertical",
      help: "workspace-pane-split-right",
      run: "workspace.pane.split.right",
    },
    {
      id: "pane:split-down",
      rank: 51,
      title: t("workspace.tabs.actions.splitDown"),
      icon: Rows2,
      keywords: "split pane horizontal",
      help: "workspace-pane-split-down",
      run: "workspace.pane.split.down",
    },
    ...directions.flatMap(([side, focus, move], index): Command[] => [
      {
        id: `pane:focus-${side}`,
        rank: 52 + index,
        title: t(focus),
        icon: Maximize,
        keywords: `pane focus ${side}`,
        run: `workspace.pane.focus.${side}`,
      },
      {
        id: `pane:move-tab-${side}`,
        rank: 56 + index,
        title: t(move),
        icon: ArrowDownUp,
        keywords: `pane tab move ${side}`,
        run: `workspace.pane.move-tab.${side}`,
      },
    ]),
    {
      id: "pane:close",
      rank: 60,
      title: t("settings.shortcuts.help.closePane"),
      icon: X,
      keywords: "pane close",
      help: "workspace-pane-close",
      run: "workspace.pane.close",
    },
    {
      id: "pane:focus-mode-toggle",
      rank: 62,
      title: t("settings.shortcuts.help.toggleFocusMode"),
      icon: Maximize,
      keywords: "pane focus mode toggle",
      help: "toggle-focus",
      run: "workspace.focus.toggle",
    },
  ];
}

/** What concerns the workspace as a whole. */
function buildOwnCommands(input: WorkspaceCommandCenterInput): Command[] {
  const { t, canPin, isPinned, currentBranch, canShowSetup, dispatch } = input;
  // At most one of the two builders adds the focus mode command. Here it has rank 26 and an id of
  // its own, but it sends the same action and shows the same keys as the one among the panes.
  const isFocusModeApart = input.hasFocusMode && !input.canSplitPanes;
  // The filter at the end removes nothing but `false`. That is why the branch is wrapped in
  // `Boolean`: a bare null or empty string would stay in the list and break `describe`.
  const candidates: (Command | false)[] = [
    canPin && {
      id: "workspace:pin",
      rank: 20,
      title: t(isPinned ? "sidebar.workspace.actions.unpin" : "sidebar.workspace.actions.pin"),
      icon: isPinned ? PinOff : Pin,
      keywords: "pin unpin favorite sticky",
      help: "pin-workspace",
      isAlwaysListed: true,
      // Written as a function because this action belongs to the scope "sidebar", while a string
      // would be sent to "workspace". The one action serves both pinning and unpinning, and only
      // title and icon follow the present state.
      run: () => dispatch({ id: "workspace.pin", scope: "sidebar" }),
    },
    {
      id: "workspace:rename",
      rank: 21,
      // "Rename" alone could be the tab as well.
      title: t("sidebar.workspace.rename.title"),
      icon: Pencil,
      keywords: "rename title name label",
      run: "workspace.rename",
    },
    {
      id: "workspace:copy-path",
      rank: 22,
      title: t("workspace.header.actions.copyPath"),
      icon: Copy,
      keywords: "copy path directory folder cwd",
      run: input.copyPath,
    },
    Boolean(currentBranch) && {
      id: "workspace:copy-branch-name",
      rank: 23,
      title: t("workspace.header.actions.copyBranchName"),
      icon: GitBranch,
      keywords: `copy branch git ${currentBranch}`,
      run: input.copyBranchName,
    },
    canShowSetup && {
      id: "workspace:show-setup",
      rank: 24,
      title: t("workspace.header.actions.showSetup"),
      icon: ListTodo,
      keywords: "setup provision install bootstrap",
      run: "workspace.setup.show",
    },
    {
      id: "workspace:toggle-explorer-sidebar",
      rank: 25,
      title: t("workspace.tabs.explorerSidebar.toggle"),
      icon: PanelRight,
      keywords: "toggle sidebar explorer files changes",
      help: "toggle-right-sidebar",
      // Also needs the scope "sidebar", so a plain action id would not do.
      run: () => dispatch({ id: "sidebar.toggle.right", scope: "sidebar" }),
    },
    // Where panes can be split, it stands with them.
    isFocusModeApart && {
      id: "workspace:toggle-focus-mode",
      rank: 26,
      title: t("settings.shortcuts.help.toggleFocusMode"),
      icon: Maximize,
      keywords: "toggle focus zen distraction fullscreen",
      help: "toggle-focus",
      run: "workspace.focus.toggle",
    },
  ];
  return candidates.filter((candidate) => candidate !== false);
}

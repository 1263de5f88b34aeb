import { router, usePathname } from "expo-router";
import { useTranslation } from "react-i18next";
import { buildOpenProjectRoute, buildSchedulesRoute, buildSessionsRoute } from "@/navigation/app-routes";
import { buildSettingsRoute } from "@/navigation/settings-routes";
import { useOpenAddProject } from "@/navigation/use-add-project-flow";
import { toggleAgentList } from "@/panels/panel-state/toggle-agent-list";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { getCommandCenterIcon } from "@/ui/commands/command-center-icon";
import type { CommandCenterContribution } from "@/ui/commands/command-center-registry";
import { useCommandCenterActions } from "@/ui/commands/use-command-center-actions";
import {
  CalendarClock,
  CircleDashed,
  Folder,
  FolderPlus,
  History,
  House,
  Keyboard,
  PanelLeft,
  Plus,
  Settings,
} from "@/ui/icons";
import { clearCommandCenterFocusRestoreElement } from "@/ui/keyboard/command-center-focus-restore";
import type { ShortcutDisplayChord } from "@/ui/keyboard/format-shortcut";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { useKeyboardShortcutsAvailable } from "@/ui/keyboard/use-keyboard-shortcuts-available";
import { useShortcutKeys } from "@/ui/shortcuts/use-shortcut-keys";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

const group = { group: "actions", groupRank: 0 };

const withKeys = (shortcutKeys: ShortcutDisplayChord | null) => shortcutKeys && { shortcutKeys };

/** What the command center offers on every screen. */
export function CommandCenterRootActions() {
  const { t } = useTranslation();
  const dispatcher = useKeyboardActionDispatcher();
  const newWorkspaceKeys = useShortcutKeys("new-workspace");
  const settingsKeys = useShortcutKeys("toggle-settings");
  const shortcutsKeys = useShortcutKeys("show-shortcuts");
  const sidebarKeys = useShortcutKeys("toggle-left-sidebar");
  const hasShortcuts = useKeyboardShortcutsAvailable();
  const isCompact = useIsCompactFormFactor();
  const pathname = usePathname();
  const look = { kind: "action", sectionTitle: t("shell.commandCenter.actions") } as const;
  const openAddProject = useOpenAddProject();
  const addProjectKeys = useShortcutKeys("new-agent");
  const groupMode = useSidebarView((view) => view.groupMode);
  const otherMode = groupMode === "project" ? "status" : "project";
  const actions: CommandCenterContribution[] = [
    {
      ...group,
      id: "add-project",
      rank: 0,
      visibility: "query",
      keywords: ["open", "project", "folder", "workspace", "repo"],
      presentation: {
        ...look,
        title: t("shell.commandCenter.addProject"),
        icon: getCommandCenterIcon(FolderPlus),
        ...withKeys(addProjectKeys),
      },
      run() {
        clearCommandCenterFocusRestoreElement();
        openAddProject();
      },
    },
    {
      ...group,
      id: "sidebar-grouping",
      rank: 8,
      visibility: "query",
      keywords: ["group", "grouping", "sort", "sidebar", "project", "status"],
      presentation: {
        ...look,
        title: t(otherMode === "status" ? "shell.commandCenter.groupByStatus" : "shell.commandCenter.groupByProject"),
        icon: getCommandCenterIcon(otherMode === "status" ? CircleDashed : Folder),
      },
      run: () => getSidebarViewStore().getState().setGroupMode(otherMode),
    },
    {
      ...group,
      id: "new-workspace",
      rank: 1,
      visibility: "always",
      keywords: ["new", "workspace", "worktree", "branch"],
      presentation: {
        ...look,
        title: t("sidebar.actions.newWorkspace"),
        icon: getCommandCenterIcon(Plus),
        ...withKeys(newWorkspaceKeys),
      },
      run: () => void dispatcher.dispatch({ id: "workspace.new", scope: "sidebar" }),
    },
    {
      ...group,
      id: "home",
      rank: 3,
      visibility: "query",
      keywords: ["home", "start", "pair", "device", "providers"],
      presentation: { ...look, title: t("shell.commandCenter.home"), icon: getCommandCenterIcon(House) },
      run() {
        clearCommandCenterFocusRestoreElement();
        // Not `push`: a home screen that is there already would then replace the current screen in the browser's
        // history.
        router.navigate(buildOpenProjectRoute());
      },
    },
    {
      ...group,
      id: "history",
      rank: 4,
      visibility: "always",
      keywords: ["history", "sessions", "recent"],
      presentation: { ...look, title: t("sidebar.sections.sessions"), icon: getCommandCenterIcon(History) },
      run() {
        clearCommandCenterFocusRestoreElement();
        router.navigate(buildSessionsRoute());
      },
    },
    {
      ...group,
      id: "schedules",
      rank: 5,
      visibility: "always",
      keywords: ["schedules", "scheduled", "automation", "recurring"],
      presentation: {
        ...look,
        title: t("sidebar.sections.schedules"),
        icon: getCommandCenterIcon(CalendarClock),
      },
      run() {
        clearCommandCenterFocusRestoreElement();
        router.navigate(buildSchedulesRoute());
      },
    },
    {
      ...group,
      id: "settings",
      rank: 6,
      visibility: "always",
      keywords: ["settings", "preferences", "config", "configuration"],
      presentation: {
        ...look,
        title: t("sidebar.actions.settings"),
        icon: getCommandCenterIcon(Settings),
        ...withKeys(settingsKeys),
      },
      run() {
        clearCommandCenterFocusRestoreElement();
        router.push(buildSettingsRoute());
      },
    },
    {
      ...group,
      id: "toggle-left-sidebar",
      rank: 8,
      visibility: "query",
      keywords: ["toggle", "sidebar", "left", "panel", "workspaces"],
      presentation: {
        ...look,
        title: t("settings.shortcuts.help.toggleLeftSidebar"),
        icon: getCommandCenterIcon(PanelLeft),
        ...withKeys(sidebarKeys),
      },
      run() {
        clearCommandCenterFocusRestoreElement();
        toggleAgentList({ pathname, isCompact });
      },
    },
  ];
  if (hasShortcuts)
    actions.push({
      ...group,
      id: "keyboard-shortcuts",
      rank: 7,
      visibility: "always",
      keywords: ["keyboard", "shortcuts", "keys", "hotkeys"],
      presentation: {
        ...look,
        title: t("sidebar.help.shortcuts"),
        icon: getCommandCenterIcon(Keyboard),
        ...withKeys(shortcutsKeys),
      },
      run: () => keyboardShortcutsStore.getState().setShortcutsDialogOpen(true),
    });
  useCommandCenterActions({ sourceId: "root", enabled: true, actions });
  return null;
}

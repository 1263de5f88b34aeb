/*
 * Lists the app's own rows of the sidebar, with what each shows and what a press on it does.
 * `useSidebarNavItems` puts them before the plugins' items and applies the stored order and
 * visibility, and `NavRow` draws them, handing its dispatcher to `press`. Only an entry with a
 * `route` can be marked as the current page.
 */
import { router } from "expo-router";
import type { ComponentType } from "react";
import { buildSchedulesRoute, buildSessionsRoute } from "@/navigation/app-routes";
import type { KeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { CalendarClock, History, Plus, Search } from "@/ui/icons";

export interface SidebarNavEntry {
  /**
   * Stored preferences are matched by this key, so an entry whose key changes counts as new:
   * shown, and placed last.
   */
  key: string;
  label: "sidebar.actions.newWorkspace" | `sidebar.sections.${"sessions" | "search" | "schedules"}`;
  icon: ComponentType<{ size: number; color: string }>;
  /** Whose keys do the same, by their row in the list of shortcuts. */
  shortcut: string | null;
  testID: string;
  /** The screen that it leads to. */
  route?: string;
  press: (dispatcher: KeyboardActionDispatcher) => void;
}

/** In the order that they have until the person changes it. */
export const builtinNavItems: readonly SidebarNavEntry[] = [
  {
    key: "new-workspace",
    label: "sidebar.actions.newWorkspace",
    icon: Plus,
    shortcut: "new-workspace",
    testID: "sidebar-global-new-workspace",
    press: (dispatcher) => void dispatcher.dispatch({ id: "workspace.new", scope: "sidebar" }),
  },
  {
    key: "history",
    label: "sidebar.sections.sessions",
    icon: History,
    shortcut: null,
    testID: "sidebar-sessions",
    route: buildSessionsRoute(),
    // The same path as in `route`, so that the row is lit once the screen is open.
    press: () => router.navigate(buildSessionsRoute()),
  },
  {
    key: "search",
    label: "sidebar.sections.search",
    icon: Search,
    shortcut: "toggle-command-center",
    testID: "sidebar-search",
    press: () => keyboardShortcutsStore.getState().setCommandCenterOpen(true),
  },
  {
    key: "schedules",
    label: "sidebar.sections.schedules",
    icon: CalendarClock,
    shortcut: null,
    testID: "sidebar-schedules",
    route: buildSchedulesRoute(),
    press: () => router.navigate(buildSchedulesRoute()),
  },
];

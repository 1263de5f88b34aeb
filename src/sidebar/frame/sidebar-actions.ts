/*
 * Builds the two sets of actions that presses in the sidebar run, one for the column and one for
 * the drawer. Both come from the same factory and differ only in the step that goes first.
 * Components receive a set as a prop, so they need not know which frame they stand in.
 */
import { router } from "expo-router";
import { addProjectFlowStore } from "@/navigation/add-project-flow-store";
import {
  buildSettingsAddHostRoute,
  buildSettingsHostSectionRoute,
  buildSettingsRoute,
} from "@/navigation/settings-routes";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { sessionImport } from "./session-import";

export interface SidebarActions {
  /** For presses within the sidebar that lead elsewhere: comes before everything else. */
  onBeforeNavigate: (() => void) | undefined;
  addProject: () => void;
  importSession: () => void;
  openSettings: () => void;
  addHost: () => void;
  openHostOverview: (serverId: string) => void;
}

function createSidebarActions(onBeforeNavigate?: () => void): SidebarActions {
  // Puts the first step before an action and hands the arguments on unchanged, so callers of these
  // actions must not run onBeforeNavigate themselves.
  const after =
    <Args extends unknown[]>(act: (...args: Args) => void) =>
    (...args: Args) => {
      onBeforeNavigate?.();
      act(...args);
    };
  // The sets are built once, when the module loads, so stores and the import port are looked up at
  // the press. With no importer present, importSession does nothing beyond the first step.
  return {
    onBeforeNavigate,
    addProject: after(() => addProjectFlowStore.getState().open()),
    importSession: after(() => sessionImport.current?.()),
    openSettings: after(() => router.push(buildSettingsRoute())),
    addHost: after(() => router.push(buildSettingsAddHostRoute(Date.now()))),
    openHostOverview: after((serverId) => router.push(buildSettingsHostSectionRoute(serverId, "host"))),
  };
}

export const columnActions = createSidebarActions();

/** A drawer covers the screen: it closes first. */
export const drawerActions = createSidebarActions(() => getPanelStore().getState().showMobileAgent());

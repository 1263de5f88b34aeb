/*
 * Connects the keyboard with what the app can do. listenToKeys hands a matched shortcut to the
 * runner, which has it turned into a route from the path, the form factor, the open dialogs and
 * the workspace anchor, and then carries the route out. The boolean answer travels back to the
 * listener, which decides by it whether the focused control still gets the key. The listener
 * outlives renders and reaches current values through effect events.
 */
import { usePathname } from "expo-router";
import { useEffect, useEffectEvent, useRef } from "react";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { isWorkspaceFocusModeEnabled, toggleAgentList } from "@/panels/panel-state/toggle-agent-list";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import { useKeyboardShortcutsAvailable } from "@/ui/keyboard/use-keyboard-shortcuts-available";
import { useAppSettings } from "@/ui/settings/use-app-settings";
import type { KeyboardShortcutMatch } from "@/ui/shortcuts/resolve-keyboard-shortcut";
import { getShortcutPlatform } from "@/ui/shortcuts/use-shortcut-keys";
import { getNextThemePreference } from "@/ui/theme/theme-options";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useHasAppChrome } from "../use-has-app-chrome";
import { listenToKeys, publishBrowserKeyboardPolicy } from "./listen-to-keys";
import { routeKeyboardShortcut, type ShortcutCallbackName } from "./route-keyboard-shortcut";
import { runKeyboardShortcutRoute } from "./run-keyboard-shortcut-route";
import { WorkspaceShortcutTargetsSubscriber } from "./workspace-shortcut-targets-subscriber";

function useShortcutCallbacks(pathname: string, isCompact: boolean): Record<ShortcutCallbackName, () => void> {
  const dispatcher = useKeyboardActionDispatcher();
  const { settings, updateSettings } = useAppSettings();
  const toggleList = () => toggleAgentList({ pathname, isCompact });
  return {
    "toggle-agent-list": toggleList,
    "toggle-both-sidebars"() {
      // A false answer means that nothing took the action, and then the agent list alone is
      // toggled.
      if (!dispatcher.dispatch({ id: "sidebar.toggle.both", scope: "sidebar" })) toggleList();
    },
    "cycle-theme"() {
      const theme = getNextThemePreference(settings.theme);
      void updateSettings({ theme });
    },
  };
}

/** Gives back what carries out a shortcut. */
function useShortcutRunner(pathname: string) {
  const isMobile = useIsCompactFormFactor();
  const dispatcher = useKeyboardActionDispatcher();
  const callbacks = useShortcutCallbacks(pathname, isMobile);
  const selection = useActiveWorkspaceSelection();
  // The workspace from which the next shortcut counts. It changes as soon as a key leads to another one, before that is
  // on screen, so that two quick presses go two workspaces on.
  const anchor = useRef(selection);
  useEffect(() => {
    // Without a selection the anchor stays, so a shortcut still counts from the last workspace.
    if (selection) anchor.current = selection;
  }, [selection]);

  return ({ action, payload }: KeyboardShortcutMatch, event: KeyboardEvent | null): boolean => {
    // Read at the press, so changes in this store don't render the component.
    const { sidebarShortcutWorkspaceTargets, commandCenterOpen, shortcutsDialogOpen } =
      keyboardShortcutsStore.getState();
    const route = routeKeyboardShortcut(
      { action, payload },
      {
        pathname,
        isMobile,
        sidebarShortcutTargets: sidebarShortcutWorkspaceTargets,
        navigationActiveWorkspace: anchor.current,
        commandCenterOpen,
        shortcutsDialogOpen,
      },
    );
    // The route carries the workspace it leads to and so serves as the anchor itself, until the
    // effect above puts the next selection in its place.
    if (route.kind === "navigate-workspace") anchor.current = route;
    const isHandled = runKeyboardShortcutRoute(route, { dispatcher, callbacks, event });
    // A handled action such as sidebar.toggle.left ends focus mode; one that found nothing to do
    // leaves it on.
    if (isHandled && action.startsWith("sidebar.") && isWorkspaceFocusModeEnabled(pathname))
      getPanelStore().getState().exitFocusMode();
    return isHandled;
  };
}

/**
 * These work in a compact window too, although that is taken to have no keyboard: it may be a wide one that was made
 * narrow.
 */
const compactActions = ["sidebar.toggle.right"];

/** Listens to the keyboard wherever the app has its frame, and in the settings. */
export function KeyboardShortcuts() {
  const pathname = usePathname();
  const isOnSettings = pathname.startsWith("/settings");
  // The hook stands on the left of the || so that it is called on every render; on the right it
  // would be skipped in the settings and break the order of hooks.
  const hasShortcuts = useHasAppChrome() || isOnSettings;
  const hasAll = useKeyboardShortcutsAvailable();
  // As an effect event this sees the latest path without being a dependency. Otherwise a change of
  // page would set up the listener anew and lose a chord that is half pressed.
  const run = useEffectEvent(useShortcutRunner(pathname));
  const isOnSettingsNow = useEffectEvent(() => isOnSettings);
  useEffect(() => {
    // Publishes an empty policy, so pages in tabs keep all their keys, and returns no cleanup.
    if (!hasShortcuts) return publishBrowserKeyboardPolicy();
    return listenToKeys({
      ...getShortcutPlatform(),
      // Wrapped in a function because an effect event is meant to be called from the effect, not
      // handed on.
      run: (match, event) => run(match, event),
      isOnSettings: () => isOnSettingsNow(),
      actions: hasAll ? undefined : compactActions,
    });
  }, [hasShortcuts, hasAll]);
  return hasShortcuts && <WorkspaceShortcutTargetsSubscriber />;
}

import { router } from "expo-router";
import { addProjectFlowStore } from "@/navigation/add-project-flow-store";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { navigateToLastWorkspace, navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { setCommandCenterFocusRestoreElement } from "@/ui/keyboard/command-center-focus-restore";
import type { KeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher";
import { keyboardShortcutsStore } from "@/ui/keyboard/keyboard-shortcuts-store";
import type { KeyboardShortcutRoute, ShortcutCallbackName } from "./route-keyboard-shortcut";

interface RunContext {
  dispatcher: KeyboardActionDispatcher;
  callbacks: Record<ShortcutCallbackName, () => void>;
  /** Null for a key from a page in a tab of the desktop window. */
  event: KeyboardEvent | null;
}

/** Does what a shortcut leads to. False when there was nothing to do: then the key is the focused control's. */
export function runKeyboardShortcutRoute(
  route: KeyboardShortcutRoute,
  { dispatcher, callbacks, event }: RunContext,
): boolean {
  switch (route.kind) {
    case "none":
      return false;
    case "open-project-picker":
      // The project picker would open on top of the command center.
      keyboardShortcutsStore.getState().setCommandCenterOpen(false);
      addProjectFlowStore.getState().open();
      return true;
    case "dispatch":
      return dispatcher.dispatch(route.action);
    case "navigate-workspace":
      navigateToWorkspace({ serverId: route.serverId, workspaceId: route.workspaceId });
      return true;
    case "navigate-last-workspace":
      if (!navigateToLastWorkspace()) router.replace(buildOpenProjectRoute());
      return true;
    case "router-push":
      router.push(route.route);
      return true;
    case "router-back":
      router.back();
      return true;
    case "callback":
      callbacks[route.name]();
      return true;
    case "command-center-toggle":
      // While it is open, the person is typing in the command center itself.
      if (route.nextOpen && !keyboardShortcutsStore.getState().commandCenterOpen)
        setCommandCenterFocusRestoreElement(findTypingPlace(event?.target));
      keyboardShortcutsStore.getState().setCommandCenterOpen(route.nextOpen, route.scope);
      return true;
    case "shortcuts-dialog-toggle":
      keyboardShortcutsStore.getState().setShortcutsDialogOpen(route.nextOpen);
      return true;
  }
}

/** The field around the key's target, or what has the focus: in the desktop window that can be a whole page. */
function findTypingPlace(target: EventTarget | null | undefined): HTMLElement | null {
  const field =
    target instanceof Element ? target.closest<HTMLElement>("textarea, input, [contenteditable=true]") : null;
  if (field) return field;
  return [target, document.activeElement].find((element) => element instanceof HTMLElement) ?? null;
}

/*
 * Decides what a matched shortcut leads to from its action, its payload and a snapshot of the app,
 * and returns that as a plain value for runKeyboardShortcutRoute to carry out. Actions that depend
 * on the payload or the snapshot are settled in the switch of routeKeyboardShortcut; those with a
 * fixed result come from a table filled once, when the module loads. An unknown action or a
 * payload without the needed field gives none, which the runner answers with false, so that the
 * key stays with the focused control.
 */
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { buildSettingsRoute } from "@/navigation/settings-routes";
import type { KeyboardAction } from "@/ui/keyboard/keyboard-action-dispatcher";
import type { CommandCenterScope, WorkspaceShortcutTarget } from "@/ui/keyboard/keyboard-shortcuts-store";
import type { KeyboardShortcutPayload } from "@/ui/shortcuts/resolve-keyboard-shortcut";

/** What a shortcut leads to. */
export type KeyboardShortcutRoute =
  | { kind: "none" | "navigate-last-workspace" | "router-back" | "open-project-picker" }
  | { kind: "dispatch"; action: KeyboardAction }
  | ({ kind: "navigate-workspace" } & WorkspaceShortcutTarget)
  | { kind: "router-push"; route: ReturnType<typeof buildSettingsRoute> }
  | { kind: "callback"; name: ShortcutCallbackName }
  | { kind: "command-center-toggle"; nextOpen: boolean; scope?: CommandCenterScope }
  | { kind: "shortcuts-dialog-toggle"; nextOpen: boolean };

/**
 * A name added here also needs a function in the callbacks given to runKeyboardShortcutRoute,
 * whose record is keyed by this type.
 */
export type ShortcutCallbackName = "toggle-agent-list" | "toggle-both-sidebars" | "cycle-theme";

/** The app as it is when the key is pressed. */
export interface KeyboardShortcutRouteContext {
  pathname: string;
  /** The window is compact. */
  isMobile: boolean;
  /** Where the numbers from 1 on lead. */
  sidebarShortcutTargets: readonly WorkspaceShortcutTarget[];
  /** From where the next and the previous workspace are counted. */
  navigationActiveWorkspace: WorkspaceShortcutTarget | null;
  commandCenterOpen: boolean;
  shortcutsDialogOpen: boolean;
}

interface MatchedShortcut {
  action: string;
  payload: KeyboardShortcutPayload | null;
}

/**
 * One object shared by all dead ends, just as the table hands out the same routes at each press: a
 * caller must not change what it gets.
 */
const none: KeyboardShortcutRoute = { kind: "none" };

/** Actions that components carry out under the same name. */
const dispatchedActions: Record<Exclude<KeyboardAction["scope"], "message-input">, readonly string[]> = {
  global: ["agent.interrupt"],
  sidebar: ["workspace.new", "workspace.archive", "workspace.pin", "worktree.new", "sidebar.toggle.right"],
  workspace: [
    "workspace.project.pick",
    "workspace.terminal.new",
    "workspace.tab.menu.open",
    ...["agent", "browser", "changes", "files"].map((target) => `workspace.tab.target.${target}`),
    ...["split.right", "split.down", "close"].map((change) => `workspace.pane.${change}`),
    ...["left", "right", "up", "down"].flatMap((side) => [
      `workspace.pane.focus.${side}`,
      `workspace.pane.move-tab.${side}`,
    ]),
  ],
};

/**
 * Each listed id is dispatched under its own name, so "workspace.pane.focus.left" gives that id
 * with the scope "workspace". The entries after the spread are for actions whose dispatched id
 * differs, or that lead to something other than a dispatch.
 */
const routes = new Map<string, KeyboardShortcutRoute>([
  ...Object.entries(dispatchedActions).flatMap(([scope, ids]) =>
    ids.map((id) => [id, dispatch({ id, scope: scope as KeyboardAction["scope"] })] as const),
  ),
  ["workspace.tab.close.current", dispatch({ id: "workspace.tab.close-current", scope: "workspace" })],
  ["view.toggle.focus", dispatch({ id: "workspace.focus.toggle", scope: "workspace" })],
  ["sidebar.toggle.left", { kind: "callback", name: "toggle-agent-list" }],
  ["sidebar.toggle.both", { kind: "callback", name: "toggle-both-sidebars" }],
  ["theme.cycle", { kind: "callback", name: "cycle-theme" }],
  ["agent.new", { kind: "open-project-picker" }],
]);

/**
 * Has to stay a function declaration: the table above calls it while the module loads, before this
 * line is reached, when a const would not be set yet.
 */
function dispatch(action: KeyboardAction): KeyboardShortcutRoute {
  return { kind: "dispatch", action };
}

function goTo(target: WorkspaceShortcutTarget | undefined): KeyboardShortcutRoute {
  return target ? { kind: "navigate-workspace", ...target } : none;
}

/** To the next or the previous workspace in the sidebar, and from its one end to the other. */
export function routeWorkspaceNavigateRelative(
  payload: KeyboardShortcutPayload | null,
  context: KeyboardShortcutRouteContext,
): KeyboardShortcutRoute {
  if (!payload || !("delta" in payload)) return none;
  const { sidebarShortcutTargets: targets, navigationActiveWorkspace, pathname } = context;
  const current = navigationActiveWorkspace ?? parseHostWorkspaceRouteFromPathname(pathname);
  // Both ids must match, so equal workspace ids on two servers are kept apart. Without a current
  // workspace the first comparison fails, and the place is -1.
  const place = targets.findIndex(
    ({ serverId, workspaceId }) => serverId === current?.serverId && workspaceId === current.workspaceId,
  );
  if (place < 0) return goTo(payload.delta > 0 ? targets[0] : targets.at(-1));
  // With three targets, 2 + 1 gives 3 % 3 = 0, the first. 0 - 1 gives -1 % 3 = -1, which at()
  // counts from the end, so the last; square brackets would give undefined there.
  return goTo(targets.at((place + payload.delta) % targets.length));
}

/** Says what a matched shortcut leads to, and does nothing yet. */
export function routeKeyboardShortcut(
  { action, payload }: MatchedShortcut,
  context: KeyboardShortcutRouteContext,
): KeyboardShortcutRoute {
  const { pathname, isMobile } = context;
  const isOnSettings = pathname.startsWith("/settings");
  const leaveSettings: KeyboardShortcutRoute = { kind: isMobile ? "router-back" : "navigate-last-workspace" };
  switch (action) {
    case "agent.interrupt":
      // In a compact window the action goes on to the table instead and is dispatched, even from
      // the settings.
      if (isOnSettings && !isMobile) return leaveSettings;
      break;
    case "settings.toggle":
      return isOnSettings ? leaveSettings : { kind: "router-push", route: buildSettingsRoute() };
    case "workspace.navigate.index":
      // Numbers start at 1 and places at 0, so 3 reads place 2. A number past the end reads
      // undefined and becomes none.
      return payload && "index" in payload ? goTo(context.sidebarShortcutTargets[payload.index - 1]) : none;
    case "workspace.navigate.relative":
      return routeWorkspaceNavigateRelative(payload, context);
    case "workspace.tab.navigate.index":
      if (!payload || !("index" in payload)) return none;
      // The number is passed on as it came, without the subtraction done for workspaces above.
      return dispatch({ id: "workspace.tab.navigate-index", scope: "workspace", index: payload.index });
    case "workspace.tab.navigate.relative":
      if (!payload || !("delta" in payload)) return none;
      return dispatch({ id: "workspace.tab.navigate-relative", scope: "workspace", delta: payload.delta });
    case "message-input.action":
      if (!payload || !("kind" in payload)) return none;
      return dispatch({ id: `message-input.${payload.kind}`, scope: "message-input" });
    case "command-center.toggle":
      return { kind: "command-center-toggle", nextOpen: !context.commandCenterOpen };
    case "command-center.files":
      // Asked before the open state: within a workspace, a command center that is already open is
      // given the scope "files" too.
      if (parseHostWorkspaceRouteFromPathname(pathname))
        return { kind: "command-center-toggle", nextOpen: true, scope: "files" };
      // Nothing else may open on top of it, and a browser would print the page.
      if (context.commandCenterOpen) return { kind: "command-center-toggle", nextOpen: true };
      return dispatch({ id: "workspace.project.pick", scope: "workspace" });
    case "shortcuts.dialog.toggle":
      return { kind: "shortcuts-dialog-toggle", nextOpen: !context.shortcutsDialogOpen };
  }
  return routes.get(action) ?? none;
}

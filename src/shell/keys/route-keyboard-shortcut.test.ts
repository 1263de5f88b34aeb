/*
 * Checks routing as a plain function: a matched shortcut and a description of the app go in, and
 * the route that comes back is compared, with nothing carried out. The first table steps around a
 * sidebar of three workspaces. The second lays small changes over one shared context, whose path
 * names neither a workspace nor the settings, so a row has to bring its own path to reach those
 * branches.
 */
import { expect, test } from "vitest";
import { routeKeyboardShortcut } from "./route-keyboard-shortcut";

/**
 * The order matters: a, b and c answer to the numbers 1, 2 and 3, and a step past c comes back to
 * a.
 */
const targets = ["a", "b", "c"].map((workspaceId) => ({ serverId: "s", workspaceId }));
const context = {
  pathname: "/open-project",
  isMobile: false,
  sidebarShortcutTargets: targets,
  navigationActiveWorkspace: null,
  commandCenterOpen: false,
  shortcutsDialogOpen: false,
};

// Without an active workspace, or with one that is not in the list, a step forward starts at the
// first target and a step back at the last.
test.each([
  ["next", "c", 1, "a"],
  ["previous", "a", -1, "c"],
  ["next", undefined, 1, "a"],
  ["previous", "gone", -1, "c"],
])("the %s workspace of %s", (_, workspaceId, delta, next) => {
  const navigationActiveWorkspace = workspaceId ? { serverId: "s", workspaceId } : null;
  const route = routeKeyboardShortcut(
    { action: "workspace.navigate.relative", payload: { delta: delta as 1 } },
    { ...context, navigationActiveWorkspace },
  );
  expect(route).toMatchObject({ kind: "navigate-workspace", workspaceId: next });
});

const onSettings = { pathname: "/settings/general" };
const onWorkspace = { pathname: "/h/s/workspace/a" };

test.each([
  ["workspace.navigate.index", { index: 3 }, {}, { kind: "navigate-workspace", serverId: "s", workspaceId: "c" }],
  ["workspace.navigate.index", { index: 7 }, {}, { kind: "none" }],
  ["workspace.navigate.relative", { delta: 1 }, { sidebarShortcutTargets: [] }, { kind: "none" }],
  ["agent.interrupt", null, {}, { kind: "dispatch", action: { id: "agent.interrupt", scope: "global" } }],
  ["agent.interrupt", null, onSettings, { kind: "navigate-last-workspace" }],
  ["settings.toggle", null, onSettings, { kind: "navigate-last-workspace" }],
  ["settings.toggle", null, { ...onSettings, isMobile: true }, { kind: "router-back" }],
  ["command-center.files", null, onWorkspace, { kind: "command-center-toggle", nextOpen: true, scope: "files" }],
  [
    "command-center.files",
    null,
    {},
    { kind: "dispatch", action: { id: "workspace.project.pick", scope: "workspace" } },
  ],
  ["command-center.files", null, { commandCenterOpen: true }, { kind: "command-center-toggle", nextOpen: true }],
  [
    "message-input.action",
    { kind: "focus" },
    {},
    { kind: "dispatch", action: { id: "message-input.focus", scope: "message-input" } },
  ],
  ["no.such.action", null, {}, { kind: "none" }],
] as const)("%s with %o in %o", (action, payload, change, route) => {
  // An extra property with a value fails here, so a row without a scope also shows that none was
  // set.
  expect(routeKeyboardShortcut({ action, payload }, { ...context, ...change })).toEqual(route);
});

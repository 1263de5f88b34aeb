/*
 * Checks the two functions that decide what a workspace's screen shows: one turns the state of an
 * inspection and a restore into a recovery model, the other turns the host, the workspace and that
 * model into a kind of screen. The rows state only what differs from a base input.
 */
import { expect, test } from "vitest";
import { resolveWorkspaceRecoveryModel, type RecoveryModelInput } from "./recovery-model";
import { resolveWorkspaceRouteState, type RouteStateInput } from "./route-state";

const data = { kind: "recoverable" as const, workspaceId: "w", workspaceName: "csv", action: "restore", branch: null };
/**
 * By itself this input resolves to a recoverable workspace in the phase "ready"; the rows depart
 * from there.
 */
const asked: RecoveryModelInput = {
  isAsked: true,
  hasServerInfo: true,
  supportsRecovery: true,
  inspection: { isPending: false, error: null, data },
  restore: { isPending: false, error: null },
};
const restoring = { restore: { isPending: true, error: null } };

test.each<[string, Partial<RecoveryModelInput>, object]>([
  ["nobody asks", { isAsked: false }, { kind: "idle" }],
  ["the host has not said what it can", { hasServerInfo: false, supportsRecovery: false }, { kind: "checking" }],
  ["an old host", { supportsRecovery: false }, { kind: "needsHostUpgrade" }],
  ["an archived one", {}, { kind: "recoverable", phase: "ready" }],
  ["restoring goes on though nobody asks any more", { ...restoring, isAsked: false }, { phase: "restoring" }],
  ["a failure", { restore: { isPending: false, error: "No disk" } }, { phase: "failed", error: "No disk" }],
  [
    "a newer host's way",
    { inspection: { isPending: false, error: null, data: { ...data, action: "beam" } } },
    { kind: "unsupportedAction" },
  ],
  [
    "asked again after an error",
    { inspection: { isPending: true, error: null, data: undefined } },
    { kind: "checking" },
  ],
])("recovery: %s", (_, change, model) => {
  // The spread is shallow, so a row that changes the inspection or the restore has to give that
  // whole object. The match is partial, so a row names only the fields it is about.
  expect(resolveWorkspaceRecoveryModel({ ...asked, ...change })).toMatchObject(model);
});

/**
 * By itself this resolves to "missing": the host is online, its list has come, and the workspace
 * is not in it.
 */
const gone: RouteStateInput = {
  hostName: "Studio",
  connectionStatus: "online",
  lastError: null,
  hasWorkspace: false,
  hasHydratedWorkspaces: true,
  recovery: { kind: "idle" },
};
/**
 * A restore under way, which should win over "ready" but not over a lost connection.
 */
const recovery = resolveWorkspaceRecoveryModel({ ...asked, ...restoring });

test.each<[Partial<RouteStateInput>, string]>([
  [{ hasWorkspace: true }, "ready"],
  [{ hasWorkspace: true, connectionStatus: "offline" }, "reconnecting"],
  [{ hasWorkspace: true, recovery }, "archived"],
  [{}, "missing"],
  [{ hasHydratedWorkspaces: false }, "loading"],
  [{ connectionStatus: "error", recovery }, "unreachable"],
  [{ recovery: { kind: "unsupportedAction" } }, "recoveryUnavailable"],
])("%o shows %s", (change, kind) => {
  expect(resolveWorkspaceRouteState({ ...gone, ...change }).kind).toBe(kind);
});

/*
 * Decides what a workspace's screen shows, from the host's connection, the presence of the
 * workspace and the recovery model. The order of the checks is the rule: a known workspace is
 * settled first, then a host that is away, then a list that has not come, and only after these
 * does the recovery model decide. The function keeps no state, and each result carries the fields
 * that belong to its kind.
 */
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import type { RecoverableWorkspace, WorkspaceRecoveryModel } from "./recovery-model";

interface Host {
  hostName: string;
}
interface HostAway extends Host {
  connectionStatus: HostConnectionStatus;
  lastError: string | null;
}

/** What a workspace's screen can show. */
export type WorkspaceRouteState =
  | { kind: "ready" }
  /** The workspace stays on screen meanwhile. */
  | ({ kind: "reconnecting" } & HostAway)
  | ({ kind: "unreachable" } & HostAway)
  | ({ kind: "loading" | "missing" | "needsHostUpgrade" } & Host)
  | ({ kind: "archived"; recovery: RecoverableWorkspace } & Host)
  | ({ kind: "recoveryUnavailable"; message: string } & Host)
  | ({ kind: "recoveryInspectionFailed"; error: string } & Host);

export interface RouteStateInput extends HostAway {
  /** The host lists it, or the device remembers it. */
  hasWorkspace: boolean;
  /** The host's list has come. */
  hasHydratedWorkspaces: boolean;
  recovery: WorkspaceRecoveryModel;
}

export function resolveWorkspaceRouteState(input: RouteStateInput): WorkspaceRouteState {
  const { hostName, connectionStatus, lastError, recovery } = input;
  const away = { hostName, connectionStatus, lastError };
  const isOnline = connectionStatus === "online";
  // A known workspace never gets past this block, so a lost connection gives "reconnecting" here
  // and "unreachable" only below.
  if (input.hasWorkspace) {
    if (!isOnline) return { kind: "reconnecting", ...away };
    // The host may list it again before it has finished.
    if (recovery.kind === "recoverable" && recovery.phase === "restoring")
      return { kind: "archived", hostName, recovery };
    return { kind: "ready" };
  }
  // This comes before the recovery model, so even a restore under way gives "unreachable" once the
  // host is away.
  if (!isOnline) return { kind: "unreachable", ...away };
  // Until the list has come, the absence of the workspace proves nothing, so "missing" has to
  // wait.
  if (!input.hasHydratedWorkspaces) return { kind: "loading", hostName };
  // Each kind of the model has its case; one without would leave the switch and return undefined.
  switch (recovery.kind) {
    case "idle":
      return { kind: "missing", hostName };
    case "checking":
      return { kind: "loading", hostName };
    case "needsHostUpgrade":
      return { kind: "needsHostUpgrade", hostName };
    case "recoverable":
      return { kind: "archived", hostName, recovery };
    case "unavailable":
      return { kind: "recoveryUnavailable", hostName, message: recovery.message };
    case "unsupportedAction":
      return { kind: "recoveryUnavailable", hostName, message: "Update Ruvak to recover this workspace." };
    case "inspectionFailed":
      return { kind: "recoveryInspectionFailed", hostName, error: recovery.error };
  }
}

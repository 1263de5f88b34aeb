import type { WorkspaceRecoveryState } from "@/protocol/workspace-records";

type Recoverable = Extract<WorkspaceRecoveryState, { kind: "recoverable" }>;

export interface RecoverableWorkspace {
  kind: "recoverable";
  /** "restore" makes its folder anew. */
  action: "restore" | "unarchive";
  workspaceName: string;
  branch: string | null;
  phase: "ready" | "restoring" | "failed";
  error: string | null;
}

/** Whether a workspace that its host lists no longer can come back. */
export type WorkspaceRecoveryModel =
  /** "idle": it is not asked for. */
  | { kind: "idle" | "checking" | "needsHostUpgrade" | "unsupportedAction" }
  | { kind: "inspectionFailed"; error: string }
  | { kind: "unavailable"; message: string }
  | RecoverableWorkspace;

export interface RecoveryModelInput {
  /** Someone asks, and the host is there to answer. */
  isAsked: boolean;
  hasServerInfo: boolean;
  supportsRecovery: boolean;
  inspection: { isPending: boolean; error: string | null; data: WorkspaceRecoveryState | undefined };
  restore: { isPending: boolean; error: string | null };
}

const isSupported = (state: Recoverable): state is Recoverable & Pick<RecoverableWorkspace, "action"> =>
  state.action === "restore" || state.action === "unarchive";

export function resolveWorkspaceRecoveryModel(input: RecoveryModelInput): WorkspaceRecoveryModel {
  const { inspection, restore } = input;
  const { data } = inspection;
  const recoverable = data?.kind === "recoverable" && isSupported(data) ? data : null;
  // While it is being restored the screen says so, even if the host is lost meanwhile.
  if (recoverable && restore.isPending) return describe(recoverable, "restoring", null);
  if (!input.isAsked) return { kind: "idle" };
  if (!input.hasServerInfo) return { kind: "checking" };
  if (!input.supportsRecovery) return { kind: "needsHostUpgrade" };
  if (inspection.isPending) return { kind: "checking" };
  if (inspection.error !== null) return { kind: "inspectionFailed", error: inspection.error };
  if (recoverable) return describe(recoverable, restore.error === null ? "ready" : "failed", restore.error);
  if (data?.kind === "unavailable") return { kind: "unavailable", message: data.message };
  return { kind: data ? "unsupportedAction" : "checking" };
}

function describe(
  { action, workspaceName, branch }: Recoverable & Pick<RecoverableWorkspace, "action">,
  phase: RecoverableWorkspace["phase"],
  error: string | null,
): RecoverableWorkspace {
  return { kind: "recoverable", action, workspaceName, branch, phase, error };
}

/*
 * Brings two sorts of subagent into one row type and derives from a row whether it is finished and
 * what is shown of it. `toManagedRow` and `toProviderRow` build the rows; the functions after them
 * only read, and tell the sorts apart by `kind`.
 */
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { parseTime } from "@/session/parse-time";
import { providerSubagentLifecycleStatus } from "@/session/provider-subagents/provider-subagent-store";
import type { ProviderSubagentDescriptor } from "@/protocol/timeline-messages";
import { deriveAgentStateBucket } from "@/protocol/agent-state-bucket";
import { resolveWorkspaceAgentTabLabel } from "../panel/agent-tab-label";

interface CommonFields {
  id: string;
  provider: string;
  title: string | null;
  description: string | null;
  subtitle: string | null;
  createdAt: Date;
}

/** An agent that another one has started, on its own or inside its provider. */
export type SubagentRow =
  | (CommonFields & Pick<AgentSnapshot, "status" | "turn"> & { kind: "ruvak"; pendingPermissionCount: number })
  | (CommonFields & { kind: "provider"; parentAgentId: string; status: ProviderSubagentDescriptor["status"] });

export function toManagedRow({ id, provider, title, status, turn, createdAt, ...agent }: AgentSnapshot): SubagentRow {
  const pendingPermissionCount = agent.pendingPermissions.length;
  const fields = { id, provider, title, description: null, subtitle: null, createdAt };
  return { ...fields, kind: "ruvak", status, turn, pendingPermissionCount };
}

export function toProviderRow(subagent: ProviderSubagentDescriptor): SubagentRow {
  const { id, parentAgentId, provider, title, description, subtitle = null, status, createdAt } = subagent;
  const fields = { id, parentAgentId, provider, title, description, subtitle, status };
  // Where the parsed time is null or undefined the epoch stands in, so `createdAt` holds a Date in
  // both kinds of row.
  return { ...fields, kind: "provider", createdAt: parseTime(createdAt) ?? new Date(0) };
}

export function isFinishedSubagent(row: SubagentRow): boolean {
  // For a provider's subagent every status but `running` counts as finished.
  if (row.kind === "provider") return row.status !== "running";
  // A turn that has just begun is known before the agent's new status.
  return row.turn.phase === "idle" && (row.status === "idle" || row.status === "error");
}

/** Null for a name that says nothing. */
export const resolveRowLabel = resolveWorkspaceAgentTabLabel;

/**
 * The turn outranks the status. With an open turn an agent whose status is still `idle` shows as
 * running; once the turn is no longer open, a leftover `running` shows as idle.
 */
function getShownStatus(row: SubagentRow) {
  if (row.kind === "provider") return providerSubagentLifecycleStatus(row.status);
  if (row.turn.phase === "open") return "running";
  return row.status === "running" ? "idle" : row.status;
}

/**
 * The description is preferred as the label, and the title then moves down to the subtitle unless
 * the row has one. Description "Fix tests" with title "Worker" gives that label and that subtitle;
 * the title alone becomes the label and leaves the subtitle empty. With neither, the title state
 * is `loading`.
 */
export function buildSubagentRowPresentationData(row: SubagentRow) {
  const description = resolveRowLabel(row.description);
  const title = resolveRowLabel(row.title);
  const label = description ?? title ?? "";
  const status = getShownStatus(row);
  return {
    label,
    subtitle: resolveRowLabel(row.subtitle) ?? (description && title) ?? "",
    titleState: label ? ("ready" as const) : ("loading" as const),
    statusBucket: deriveAgentStateBucket({
      status,
      requiresAttention: false,
      // A provider answers for its own.
      pendingPermissionCount: row.kind === "ruvak" ? row.pendingPermissionCount : 0,
    }),
  };
}

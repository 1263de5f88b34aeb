import type { AgentSnapshot } from "@/session/agent-snapshot";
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
  | (CommonFields & { kind: "ruvak"; status: AgentSnapshot["status"]; turn: AgentSnapshot["turn"] })
  | (CommonFields & { kind: "provider"; parentAgentId: string; status: ProviderSubagentDescriptor["status"] });

export function toManagedRow({ id, provider, title, status, turn, createdAt }: AgentSnapshot): SubagentRow {
  return { kind: "ruvak", id, provider, title, description: null, subtitle: null, status, turn, createdAt };
}

export function toProviderRow(subagent: ProviderSubagentDescriptor): SubagentRow {
  const { id, parentAgentId, provider, title, description, subtitle = null, status, createdAt } = subagent;
  const fields = { id, parentAgentId, provider, title, description, subtitle, status };
  return { ...fields, kind: "provider", createdAt: new Date(createdAt) };
}

export function isFinishedSubagent({ kind, status }: Pick<SubagentRow, "kind" | "status">): boolean {
  return kind === "ruvak" ? status === "idle" || status === "error" : status !== "running";
}

/** Null for a name that says nothing. */
export const resolveRowLabel = resolveWorkspaceAgentTabLabel;

function getShownStatus(row: SubagentRow) {
  if (row.kind === "provider") return providerSubagentLifecycleStatus(row.status);
  if (row.turn.phase === "open") return "running";
  return row.status === "running" ? "idle" : row.status;
}

export function buildSubagentRowPresentationData(row: SubagentRow) {
  const description = resolveRowLabel(row.description);
  const title = resolveRowLabel(row.title);
  const label = description ?? title ?? "";
  const status = getShownStatus(row);
  return {
    label,
    subtitle: resolveRowLabel(row.subtitle) ?? (description && title) ?? "",
    titleState: label ? ("ready" as const) : ("loading" as const),
    statusBucket: deriveAgentStateBucket({ status, requiresAttention: false, pendingPermissionCount: 0 }),
  };
}

import { cutName } from "../base/cut-name.ts";
import type { AgentPermissionRequest } from "../protocol/agent-permissions.ts";
import type { AgentSnapshotPayload } from "../protocol/agent-records.ts";
import type { ProjectPlacementPayload } from "../protocol/project-records.ts";
import { getParentAgentIdFromLabels } from "../protocol/agent-labels.ts";
import { parseTime } from "./parse-time.ts";
import { TURN_LIVENESS_IDLE, type TurnLiveness } from "./timeline/turn-liveness.ts";

/** Fields that the app holds in another form than the daemon sends, or not at all. */
type ConvertedField =
  | "activeTurn"
  | "archivedAt"
  | "attentionReason"
  | "attentionTimestamp"
  | "createdAt"
  | "effectiveThinkingOptionId"
  | "lastError"
  | "lastUserMessageAt"
  | "providerUnavailable"
  | "requiresAttention"
  | "thinkingOptionId"
  | "updatedAt";

/** One agent of a host. Never changed in place: an agent that did not change stays the same object. */
export interface AgentSnapshot extends Omit<AgentSnapshotPayload, ConvertedField> {
  serverId: string;
  turn: TurnLiveness;
  createdAt: Date;
  updatedAt: Date;
  lastUserMessageAt: Date | null;
  lastActivityAt: Date;
  lastError: string | null;
  thinkingOptionId: string | null;
  requiresAttention: boolean;
  attentionReason: NonNullable<AgentSnapshotPayload["attentionReason"]> | null;
  attentionTimestamp: Date | null;
  archivedAt: Date | null;
  parentAgentId: string | null;
  /** Where the agent is at home; known once the directory has said so. */
  projectPlacement?: ProjectPlacementPayload | null;
}

export function normalizeAgentSnapshot(agent: AgentSnapshotPayload, serverId: string): AgentSnapshot {
  const {
    activeTurn: _activeTurn,
    effectiveThinkingOptionId: _effectiveOption,
    providerUnavailable: _unavailable,
    ...fields
  } = agent;
  const lastUserMessageAt = parseTime(agent.lastUserMessageAt);
  // A time that cannot be read must not keep the agent from being shown or stored: it counts as long ago.
  const updatedAt = parseTime(agent.updatedAt) ?? new Date(0);
  return {
    ...fields,
    title: cutName(agent.title),
    serverId,
    turn: normalizeTurn(agent, lastUserMessageAt),
    createdAt: parseTime(agent.createdAt) ?? new Date(0),
    updatedAt,
    lastUserMessageAt,
    lastActivityAt: updatedAt,
    lastError: agent.lastError ?? null,
    thinkingOptionId: agent.thinkingOptionId ?? null,
    requiresAttention: agent.requiresAttention ?? false,
    attentionReason: agent.attentionReason ?? null,
    attentionTimestamp: parseTime(agent.attentionTimestamp),
    archivedAt: parseTime(agent.archivedAt),
    parentAgentId: getParentAgentIdFromLabels(agent.labels),
  };
}

/** Older daemons do not report turns: there, a running agent is in one that began with the last prompt. */
function normalizeTurn({ activeTurn, status }: AgentSnapshotPayload, lastUserMessageAt: Date | null): TurnLiveness {
  if (activeTurn) {
    const startedAt = parseTime(activeTurn.startedAt);
    return { phase: "open", turnId: activeTurn.turnId, startedAt, cancellationRequestId: null };
  }
  if (activeTurn === null || status !== "running") return TURN_LIVENESS_IDLE;
  return { phase: "open", turnId: null, startedAt: lastUserMessageAt, cancellationRequestId: null };
}

/** The agent as its daemon would send it. What only the app knows is lost. */
export function projectAgentSnapshot(agent: AgentSnapshot): AgentSnapshotPayload {
  const { turn } = agent;
  return {
    id: agent.id,
    provider: agent.provider,
    cwd: agent.cwd,
    ...(agent.workspaceId && { workspaceId: agent.workspaceId }),
    model: agent.model,
    ...(agent.features && { features: agent.features }),
    thinkingOptionId: agent.thinkingOptionId,
    createdAt: agent.createdAt.toISOString(),
    updatedAt: agent.updatedAt.toISOString(),
    lastUserMessageAt: agent.lastUserMessageAt?.toISOString() ?? null,
    status: agent.status,
    ...projectTurn(turn),
    capabilities: agent.capabilities,
    currentModeId: agent.currentModeId,
    availableModes: agent.availableModes,
    pendingPermissions: agent.pendingPermissions,
    persistence: agent.persistence,
    ...(agent.runtimeInfo && { runtimeInfo: agent.runtimeInfo }),
    ...(agent.lastUsage && { lastUsage: agent.lastUsage }),
    ...(agent.lastError && { lastError: agent.lastError }),
    title: agent.title,
    labels: agent.labels,
    requiresAttention: agent.requiresAttention,
    attentionReason: agent.attentionReason,
    attentionTimestamp: agent.attentionTimestamp?.toISOString() ?? null,
    archivedAt: agent.archivedAt?.toISOString() ?? null,
  };
}

function projectTurn(turn: TurnLiveness): Pick<AgentSnapshotPayload, "activeTurn"> {
  if (turn.phase === "idle") return { activeTurn: null };
  if (turn.turnId === null) return {};
  return { activeTurn: { turnId: turn.turnId, startedAt: turn.startedAt?.toISOString() ?? null } };
}

/**
 * The key under which a pending request is held. It is made from the request's id where there is one: the daemon names
 * nothing else when it reports the request as resolved.
 */
export function derivePendingPermissionKey(agentId: string, request: AgentPermissionRequest): string {
  const metadataId = request.metadata?.["id"];
  const name = request.id || (typeof metadataId === "string" && metadataId) || request.name || request.title;
  return `${agentId}:${name || `${request.kind}:${JSON.stringify(request.input ?? request.metadata ?? {})}`}`;
}

import { z } from "zod";
import { AgentCapabilityFlagsSchema, AgentSnapshotPayloadSchema } from "@/protocol/agent-records";
import { ProjectPlacementPayloadSchema } from "@/protocol/project-records";
import { normalizeAgentSnapshot, projectAgentSnapshot, type AgentSnapshot } from "@/session/agent-snapshot";
import { StoredDateSchema } from "./stored-date";

const timestamp = z.iso.datetime();
const CapabilitiesSchema = z.object(AgentCapabilityFlagsSchema.shape);

export const StoredAgentSchema = z.strictObject({
  snapshot: z.strictObject({
    ...AgentSnapshotPayloadSchema.omit({
      features: true,
      runtimeInfo: true,
      lastUsage: true,
      effectiveThinkingOptionId: true,
      providerUnavailable: true,
    }).shape,
    createdAt: timestamp,
    updatedAt: timestamp,
    lastUserMessageAt: timestamp.nullable(),
    attentionTimestamp: timestamp.nullish(),
    archivedAt: timestamp.nullish(),
    activeTurn: z.strictObject({ turnId: z.string(), startedAt: timestamp.nullable() }).nullish(),
    capabilities: CapabilitiesSchema.strict(),
    availableModes: z.tuple([]),
    persistence: z.null(),
  }),
  /** Knows open turns without an id, which the snapshot does not. */
  turn: z
    .discriminatedUnion("phase", [
      z.strictObject({ phase: z.literal("idle") }),
      z.strictObject({
        phase: z.literal("open"),
        turnId: z.string().nullable(),
        startedAt: StoredDateSchema.nullable(),
      }),
    ])
    .optional(),
  projectPlacement: z.strictObject(ProjectPlacementPayloadSchema.shape).nullable(),
  lastActivityAt: StoredDateSchema,
});
export type StoredAgent = z.infer<typeof StoredAgentSchema>;

/**
 * Leaves out what is only needed while the agent is open, when its host sends it again: modes, usage, how to resume the
 * session. The questions that the agent waits on are kept: a host that is asked only for what has changed does not
 * mention an agent that is still waiting.
 */
export function serializeAgent(agent: AgentSnapshot): StoredAgent {
  const { features: _features, runtimeInfo: _info, lastUsage: _usage, ...snapshot } = projectAgentSnapshot(agent);
  const { turn, projectPlacement = null, lastActivityAt } = agent;
  return {
    snapshot: {
      ...snapshot,
      capabilities: CapabilitiesSchema.parse(snapshot.capabilities),
      availableModes: [],
      persistence: null,
    },
    turn: turn.phase === "idle" ? { phase: "idle" } : { phase: "open", turnId: turn.turnId, startedAt: turn.startedAt },
    projectPlacement,
    lastActivityAt,
  };
}

export function deserializeAgent(serverId: string, stored: StoredAgent): AgentSnapshot {
  const { snapshot, turn, projectPlacement, lastActivityAt } = stored;
  const agent = { ...normalizeAgentSnapshot(snapshot, serverId), projectPlacement, lastActivityAt };
  return turn ? { ...agent, turn: { ...turn, cancellationRequestId: null } } : agent;
}

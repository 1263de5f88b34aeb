import { z } from "zod";
import { AgentAttachmentListSchema, AgentAttachmentSchema, AgentImageSchema } from "./agent-attachments.ts";
import { AgentSnapshotPayloadSchema } from "./agent-records.ts";
import { AgentSessionConfigSchema } from "./agent-session-config.ts";
import { JsonObjectSchema } from "./json-value.ts";
import { WorkspaceDescriptorPayloadSchema } from "./workspace-records.ts";

export const CreationKindSchema = z.enum(["workspace", "agent"]);
/** Chosen by the client, so that a repeated request makes nothing twice. */
export const IdempotencyKeySchema = z.string().min(1).max(512);

/** How far one creation has come. */
export const CreationSnapshotSchema = z.object({
  kind: CreationKindSchema,
  idempotencyKey: z.string(),
  /** Grows with every change: the highest one holds. */
  revision: z.int().min(0),
  phase: z.enum(["accepted", "workspace_ready", "agent_ready", "prompt_started", "completed", "failed"]),
  workspaceId: z.string().nullable(),
  agentId: z.string().nullable(),
  workspace: WorkspaceDescriptorPayloadSchema.optional(),
  agent: AgentSnapshotPayloadSchema.optional(),
  error: z.string().nullable(),
  setupSkippedReason: z.string().optional(),
  errorCode: z.string().optional(),
  failedStage: z.enum(["workspace", "agent", "prompt"]).optional(),
  /** The daemon cannot tell whether the step that failed took effect. */
  outcomeUnknown: z.boolean().optional(),
});
export type CreationSnapshot = z.infer<typeof CreationSnapshotSchema>;

/** The payload of "agent.create.update" and "workspace.create.update". */
export const CreationUpdatePayloadSchema = CreationSnapshotSchema.extend({ subscriptionId: z.string().optional() });

/** A pull or merge request whose branch is to be checked out. */
export const ChangeRequestCheckoutSourceSchema = z.object({
  kind: z.literal("change_request"),
  forge: z.string().optional(),
  number: z.int().min(1),
  projectPath: z.string().optional(),
});

/** What a new workspace or worktree hands on to its first agent. */
export const FirstAgentContextSchema = z.object({
  prompt: z.string().optional(),
  attachments: AgentAttachmentListSchema.optional(),
});

/** What every request that makes an agent says of it. */
export const agentCreationFields = {
  config: AgentSessionConfigSchema,
  env: z.record(z.string(), z.string()).optional(),
  /** The agent on whose behalf this one is made. */
  callerAgentId: z.string().optional(),
  initialPrompt: z.string().optional(),
  clientMessageId: z.string().optional(),
  outputSchema: JsonObjectSchema.optional(),
  images: z.array(AgentImageSchema).optional(),
  autoArchive: z.boolean().optional(),
  labels: z.record(z.string(), z.string()).default({}),
};

/** For daemons that take a chosen id; they refuse a bad attachment rather than leave it out. */
export const chosenAgentFields = {
  attachments: z.array(AgentAttachmentSchema).optional(),
  agentId: z.uuid().optional(),
};

export const WorkspaceInitialAgentSchema = z.object({ ...agentCreationFields, ...chosenAgentFields });
export type WorkspaceInitialAgent = z.infer<typeof WorkspaceInitialAgentSchema>;

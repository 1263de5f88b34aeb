import { z } from "zod";
import { request, response } from "./message.ts";
import { AgentProviderSchema } from "./provider-records.ts";

// A loop runs a worker agent on a prompt again and again, until its result passes the checks or a limit is reached.

const text = z.string().nullable();
const words = z.string().trim().min(1);
const count = z.int().min(1);
const LoopStatusSchema = z.enum(["running", "succeeded", "failed", "stopped"]);

export const LoopLogEntrySchema = z.object({
  seq: count,
  timestamp: z.string(),
  /** Null for what concerns the loop itself. */
  iteration: count.nullable(),
  source: z.enum(["loop", "worker", "verifier", "verify-check"]),
  level: z.enum(["info", "error"]),
  text: z.string(),
});

export const LoopVerifyCheckResultSchema = z.object({
  command: z.string(),
  exitCode: z.int(),
  passed: z.boolean(),
  stdout: z.string(),
  stderr: z.string(),
  startedAt: z.string(),
  completedAt: z.string(),
});

export const LoopVerifyPromptResultSchema = z.object({
  passed: z.boolean(),
  reason: z.string(),
  verifierAgentId: text,
  startedAt: z.string(),
  completedAt: z.string(),
});

export const LoopIterationRecordSchema = z.object({
  index: count,
  workerAgentId: text,
  workerStartedAt: z.string(),
  workerCompletedAt: text,
  verifierAgentId: text,
  status: LoopStatusSchema,
  workerOutcome: z.enum(["completed", "failed", "canceled"]).nullable(),
  failureReason: text,
  verifyChecks: z.array(LoopVerifyCheckResultSchema),
  verifyPrompt: LoopVerifyPromptResultSchema.nullable(),
});

export const LoopListItemSchema = z.object({
  id: z.string(),
  name: text,
  status: LoopStatusSchema,
  cwd: z.string(),
  createdAt: z.string(),
  updatedAt: z.string(),
  activeIteration: count.nullable(),
});

export const LoopRecordSchema = LoopListItemSchema.extend({
  prompt: z.string(),
  provider: AgentProviderSchema,
  model: text,
  modeId: text.default(null),
  /** Null: as the loop's own. */
  workerProvider: AgentProviderSchema.nullable(),
  workerModel: text,
  verifierProvider: AgentProviderSchema.nullable(),
  verifierModel: text,
  verifierModeId: text.default(null),
  /** What a verifier agent is asked; null: there is none. */
  verifyPrompt: text,
  /** Commands that must succeed. */
  verifyChecks: z.array(z.string()),
  archive: z.boolean(),
  /** The pause between two iterations. */
  sleepMs: z.int().min(0),
  /** Null, here and below: no limit. */
  maxIterations: count.nullable(),
  maxTimeMs: count.nullable(),
  startedAt: z.string(),
  completedAt: text,
  stopRequestedAt: text,
  iterations: z.array(LoopIterationRecordSchema),
  logs: z.array(LoopLogEntrySchema),
  nextLogSeq: count,
  activeWorkerAgentId: text,
  activeVerifierAgentId: text,
});

const loopAnswer = { loop: LoopRecordSchema.nullable(), error: text };

export const LoopRunRequestSchema = request("loop/run", {
  prompt: words,
  cwd: z.string(),
  provider: AgentProviderSchema.optional(),
  model: words.optional(),
  modeId: words.optional(),
  workerProvider: AgentProviderSchema.optional(),
  workerModel: words.optional(),
  verifierProvider: AgentProviderSchema.optional(),
  verifierModel: words.optional(),
  verifierModeId: words.optional(),
  verifyPrompt: words.optional(),
  verifyChecks: z.array(words).optional(),
  archive: z.boolean().optional(),
  name: words.optional(),
  sleepMs: z.int().min(0).optional(),
  maxIterations: count.optional(),
  maxTimeMs: count.optional(),
});
export const LoopRunResponseSchema = response("loop/run/response", loopAnswer);

export const LoopListRequestSchema = request("loop/list");
export const LoopListResponseSchema = response("loop/list/response", {
  loops: z.array(LoopListItemSchema),
  error: text,
});

export const LoopInspectRequestSchema = request("loop/inspect", { id: words });
export const LoopInspectResponseSchema = response("loop/inspect/response", loopAnswer);

export const LoopLogsRequestSchema = request("loop/logs", {
  id: words,
  /** The `nextCursor` of the answer before; absent: from the start. */
  afterSeq: z.int().min(0).optional(),
});
export const LoopLogsResponseSchema = response("loop/logs/response", {
  ...loopAnswer,
  entries: z.array(LoopLogEntrySchema),
  nextCursor: z.int().min(0),
});

export const LoopStopRequestSchema = request("loop/stop", { id: words });
export const LoopStopResponseSchema = response("loop/stop/response", loopAnswer);

export const loopInboundMessages = [
  LoopRunRequestSchema,
  LoopListRequestSchema,
  LoopInspectRequestSchema,
  LoopLogsRequestSchema,
  LoopStopRequestSchema,
] as const;

export const loopOutboundMessages = [
  LoopRunResponseSchema,
  LoopListResponseSchema,
  LoopInspectResponseSchema,
  LoopLogsResponseSchema,
  LoopStopResponseSchema,
] as const;

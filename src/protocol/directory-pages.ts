import { z } from "zod";

// The lists of agents, workspaces and projects: how a client asks for a page of one, and how it stays in step with it.

const seq = z.int().min(1);

export function sortSchema<const Key extends string>(keys: readonly Key[]) {
  return z.array(z.object({ key: z.enum(keys), direction: z.enum(["asc", "desc"]) }));
}

export const PageRequestSchema = z.object({ limit: z.int().min(1).max(200), cursor: z.string().min(1).optional() });

export const PageInfoSchema = z.object({
  nextCursor: z.string().nullable(),
  prevCursor: z.string().nullable(),
  hasMore: z.boolean(),
});
export type PageInfo = z.infer<typeof PageInfoSchema>;

/** Up to where the client knows a list already. */
export const DirectorySyncCursorSchema = z.object({
  generation: z.string().optional(),
  afterSeq: z.int().min(0).optional(),
});
export type DirectorySyncCursor = z.infer<typeof DirectorySyncCursorSchema>;

export const DirectorySyncRemovalSchema = z.object({ id: z.string(), seq });

export const DirectorySyncResultSchema = z.object({
  /** A new one makes every earlier cursor void. */
  generation: z.string(),
  headSeq: z.int().min(0),
  /** Whether the entries are the whole list, or only what changed after the cursor. */
  mode: z.enum(["snapshot", "changes"]),
  reason: z.enum(["no_cursor", "generation_changed", "cursor_expired", "changes_too_large"]).optional(),
  removals: z.array(DirectorySyncRemovalSchema),
});
export type DirectorySyncResult = z.infer<typeof DirectorySyncResultSchema>;

/** The place of one pushed change in the list's sequence. */
export const directoryChangeFields = { generation: z.string().optional(), seq: seq.optional() };

export const AgentSearchMatchFieldSchema = z.enum(["workspace", "title", "branch", "project"]);
/** Which stretches of one text a search found. */
export const AgentSearchMatchSchema = z.object({
  field: AgentSearchMatchFieldSchema,
  ranges: z.array(z.object({ start: z.int().min(0), length: z.int().min(1) })),
});

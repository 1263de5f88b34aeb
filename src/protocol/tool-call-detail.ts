/*
 * Describes tool calls as data that is checked at run time and typed at compile time.
 * `ToolCallDetailSchema` looks at `type` first and then checks only the matching member, so a
 * value with a `type` outside the union fails to parse. `toUnclassifiedDetail` is the way to keep
 * such a value: it wraps it whole in the `unknown` member, which the same union accepts.
 */
import { z } from "zod";
import { JsonValueSchema } from "./json-value.ts";

/**
 * `as const` keeps the names as literal types. Without it the derived type below would widen to
 * `string`. The `icon` of a `plain_text` detail accepts exactly these, so a name that is taken out
 * here makes details that carry it fail.
 */
export const TOOL_CALL_ICON_NAMES = [
  "wrench",
  "square_terminal",
  "eye",
  "pencil",
  "search",
  "bot",
  "sparkles",
  "brain",
  "mic_vocal",
  "ruvak",
] as const;
export type ToolCallIconName = (typeof TOOL_CALL_ICON_NAMES)[number];

/**
 * `index` counts from 1, so 0 is refused. `exitCode` must be present but may be null, unlike that
 * of `shell`, which may also be left out. A missing `log` is read as "".
 */
const WorktreeSetupCommandSchema = z.object({
  index: z.int().min(1),
  command: z.string(),
  cwd: z.string(),
  log: z.string().default(""),
  status: z.enum(["running", "completed", "failed"]),
  exitCode: z.number().nullable(),
  durationMs: z.number().min(0).optional(),
});

export const WorktreeSetupDetailSchema = z.object({
  type: z.literal("worktree_setup"),
  worktreePath: z.string(),
  branchName: z.string(),
  log: z.string(),
  commands: z.array(WorktreeSetupCommandSchema),
  truncated: z.boolean().optional(),
});

/** What a tool call did, or what a pending permission would let it do. */
export const ToolCallDetailSchema = z.discriminatedUnion("type", [
  WorktreeSetupDetailSchema,
  z.object({
    type: z.literal("shell"),
    command: z.string(),
    cwd: z.string().optional(),
    output: z.string().optional(),
    exitCode: z.number().nullish(),
  }),
  z.object({
    type: z.literal("read"),
    filePath: z.string(),
    content: z.string().optional(),
    offset: z.number().optional(),
    limit: z.number().optional(),
  }),
  z.object({
    type: z.literal("edit"),
    filePath: z.string(),
    oldString: z.string().optional(),
    newString: z.string().optional(),
    unifiedDiff: z.string().optional(),
  }),
  z.object({ type: z.literal("write"), filePath: z.string(), content: z.string().optional() }),
  z.object({
    type: z.literal("search"),
    query: z.string(),
    toolName: z.enum(["search", "grep", "glob", "web_search"]).optional(),
    content: z.string().optional(),
    filePaths: z.array(z.string()).optional(),
    webResults: z.array(z.object({ title: z.string(), url: z.string() })).optional(),
    annotations: z.array(z.string()).optional(),
    numFiles: z.number().optional(),
    numMatches: z.number().optional(),
    durationMs: z.number().optional(),
    durationSeconds: z.number().optional(),
    truncated: z.boolean().optional(),
    mode: z.enum(["content", "files_with_matches", "count"]).optional(),
  }),
  z.object({
    type: z.literal("fetch"),
    url: z.string(),
    prompt: z.string().optional(),
    result: z.string().optional(),
    code: z.number().optional(),
    codeText: z.string().optional(),
    bytes: z.number().optional(),
    durationMs: z.number().optional(),
  }),
  z.object({
    type: z.literal("sub_agent"),
    subAgentType: z.string().optional(),
    description: z.string().optional(),
    childSessionId: z.string().optional(),
    log: z.string(),
    actions: z
      .array(z.object({ index: z.int().min(1), toolName: z.string(), summary: z.string().optional() }))
      .optional(),
  }),
  z.object({
    type: z.literal("plain_text"),
    label: z.string().optional(),
    text: z.string().optional(),
    icon: z.enum(TOOL_CALL_ICON_NAMES).optional(),
  }),
  z.object({ type: z.literal("plan"), text: z.string() }),
  z.object({ type: z.literal("unknown"), input: JsonValueSchema, output: JsonValueSchema }),
]);
/**
 * This is the type after parsing, so the `log` of a setup command is a plain string here, even
 * though the input may omit it.
 */
export type ToolCallDetail = z.infer<typeof ToolCallDetailSchema>;

/** What stands in for a detail of a kind that this version doesn't know: all of it, as it came. */
export function toUnclassifiedDetail(input: unknown): ToolCallDetail {
  // Nothing is parsed or copied: `input` is the caller's own value. `output` is a required key, so
  // null fills it.
  return { type: "unknown", input, output: null };
}

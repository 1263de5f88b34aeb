import { z } from "zod";

// A project's "ruvak.json" has two readings. The raw one travels: it refuses what has the wrong shape and keeps
// what it doesn't know, so that a client can edit the file and lose nothing. The normalised one never fails.

const RuvakLifecycleCommandRawSchema = z.union([z.string(), z.array(z.string())]);

/** The commands that have something to run, unchanged. */
export function normalizeLifecycleCommands(value: unknown): string[] {
  const commands: unknown[] = Array.isArray(value) ? value : [value];
  return commands.filter((command): command is string => typeof command === "string" && command.trim() !== "");
}

function isPortRange(range: string): boolean {
  const [first = 0, last = 0] = range.split("-").map(Number);
  return first >= 1 && last <= 65535 && first <= last;
}

export const RuvakServicePortAllocationSchema = z
  .strictObject({
    range: z
      .string()
      .trim()
      .regex(/^\d{1,5}-\d{1,5}$/, { abort: true })
      .refine(isPortRange, "Expected an inclusive TCP port range from 1-65535")
      .optional(),
    portScript: z.string().trim().min(1).optional(),
  })
  .refine(
    (allocation) => allocation.range !== undefined || allocation.portScript !== undefined,
    "Expected range or portScript",
  );

/** `type` "service" marks a process that the daemon supervises and gives a port. */
export const RuvakScriptEntryRawSchema = z.looseObject({
  type: z.unknown().optional(),
  command: z.unknown().optional(),
  port: z.unknown().optional(),
});
export type RuvakScriptEntryRaw = z.infer<typeof RuvakScriptEntryRawSchema>;

export const RuvakMetadataGenerationEntrySchema = z.looseObject({ instructions: z.string().optional() }).catch({});

/** A project's own instructions for generated texts. Never fails: what is malformed reads as empty. */
export const RuvakMetadataGenerationSchema = z
  .looseObject({
    title: RuvakMetadataGenerationEntrySchema.optional(),
    branchName: RuvakMetadataGenerationEntrySchema.optional(),
    commitMessage: RuvakMetadataGenerationEntrySchema.optional(),
    pullRequest: RuvakMetadataGenerationEntrySchema.optional(),
  })
  .catch({});

const worktreeFields = {
  terminals: z.unknown().optional(),
  servicePorts: RuvakServicePortAllocationSchema.optional(),
};

export const RuvakWorktreeConfigRawSchema = z.looseObject({
  setup: RuvakLifecycleCommandRawSchema.optional(),
  teardown: RuvakLifecycleCommandRawSchema.optional(),
  ...worktreeFields,
});

export const RuvakConfigRawSchema = z.looseObject({
  worktree: RuvakWorktreeConfigRawSchema.optional(),
  scripts: z.record(z.string(), RuvakScriptEntryRawSchema).optional(),
  /** As it stands in the file, malformed parts too, else a save would erase them: read it with the schema above. */
  metadataGeneration: z.unknown().optional(),
});
export type RuvakConfigRaw = z.infer<typeof RuvakConfigRawSchema>;

const lifecycleCommands = z.unknown().optional().transform(normalizeLifecycleCommands);

export const WorktreeConfigSchema = z
  .looseObject({ setup: lifecycleCommands, teardown: lifecycleCommands, ...worktreeFields })
  .catch({ setup: [], teardown: [] });

export const ScriptEntrySchema = RuvakScriptEntryRawSchema.catch({});

export const RuvakConfigSchema = z
  .looseObject({
    worktree: WorktreeConfigSchema.optional(),
    scripts: z.record(z.string(), ScriptEntrySchema).catch({}).optional(),
    metadataGeneration: RuvakMetadataGenerationSchema.optional(),
  })
  .catch({});
export type RuvakConfig = z.infer<typeof RuvakConfigSchema>;

/** Which state of the file was read. Clients hand it back and never compare it. */
export const RuvakConfigRevisionSchema = z.object({ mtimeMs: z.number(), size: z.number() });
export type RuvakConfigRevision = z.infer<typeof RuvakConfigRevisionSchema>;

export const ProjectConfigRpcErrorSchema = z.discriminatedUnion("code", [
  z.object({ code: z.literal("project_not_found") }),
  z.object({ code: z.literal("invalid_project_config") }),
  z.object({
    code: z.literal("stale_project_config"),
    currentRevision: RuvakConfigRevisionSchema.nullable(),
  }),
  z.object({ code: z.literal("write_failed") }),
]);
export type ProjectConfigRpcError = z.infer<typeof ProjectConfigRpcErrorSchema>;

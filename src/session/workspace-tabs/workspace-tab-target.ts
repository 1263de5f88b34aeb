import { z } from "zod";
import {
  RawFileLocationSchema,
  toFileLocation,
  workspaceFileLocationsEqual,
  type WorkspaceFileLocation,
} from "./workspace-file-location.ts";

const id = z.string().trim().min(1);
const choice = id.nullable().catch(null);

export const WorkspaceDraftTabSetupSchema = z.object({
  provider: id,
  cwd: id,
  modeId: choice,
  model: choice,
  thinkingOptionId: choice,
  featureValues: z.record(z.string(), z.unknown()).catch(() => ({})),
});
/** What a new agent starts from, such as the agent that it is forked from. */
export type WorkspaceDraftTabSetup = z.infer<typeof WorkspaceDraftTabSetupSchema>;

const DraftTabTargetSchema = z
  .object({ kind: z.literal("draft"), draftId: id, setup: WorkspaceDraftTabSetupSchema.optional().catch(undefined) })
  .transform(({ setup, ...target }) => ({ ...target, ...(setup && { setup }) }));

const FileTabTargetSchema = RawFileLocationSchema.extend({ kind: z.literal("file") }).transform((raw) =>
  createWorkspaceFileTabTarget(toFileLocation(raw)),
);

const WorkingDiffTabTargetSchema = z
  .object({
    kind: z.literal("working_diff"),
    focusPath: id.optional().catch(undefined),
    /** Counts up, so that a path can be asked for again. */
    focusRequestId: z.number().positive().optional().catch(undefined),
  })
  .transform(({ kind, focusPath, focusRequestId = 0 }) => ({
    kind,
    ...(focusPath && { focusPath: focusPath.replaceAll("\\", "/") }),
    ...(focusRequestId >= 1 && { focusRequestId: Math.floor(focusRequestId) }),
  }));

const PluginPanelSchema = z.object({ kind: z.literal("plugin"), pluginId: id, panelId: id });

const WorkspaceTabTargetSchema = z.union([
  z.discriminatedUnion("kind", [
    DraftTabTargetSchema,
    z.object({ kind: z.literal(["new_tab", "changes_tree", "files", "pull_request"]) }),
    z.object({ kind: z.literal("agent"), agentId: id }),
    z.object({ kind: z.literal("provider_subagent"), parentAgentId: id, subagentId: id }),
    z.object({ kind: z.literal("terminal"), terminalId: id }),
    z.object({ kind: z.literal("browser"), browserId: id }),
    FileTabTargetSchema,
    WorkingDiffTabTargetSchema,
    z.object({ kind: z.literal("setup"), workspaceId: id }),
    z.object({ kind: z.literal("commit_diff"), sha: id }),
  ]),
  PluginPanelSchema.extend({ context: z.literal("workspace") }),
  // Whatever else it says, it belongs to the agent that it names.
  PluginPanelSchema.extend({ context: z.literal("agent").catch("agent"), agentId: id }),
]);
/** What a tab of a workspace shows. */
export type WorkspaceTabTarget = z.infer<typeof WorkspaceTabTargetSchema>;
export type WorkspaceTabKind = WorkspaceTabTarget["kind"];

/** Takes what comes from storage, a plugin or an address. Null where it does not say what to show. */
export function normalizeWorkspaceTabTarget(raw: unknown): WorkspaceTabTarget | null {
  return WorkspaceTabTargetSchema.safeParse(raw).data ?? null;
}

export function createWorkspaceFileTabTarget(location: WorkspaceFileLocation) {
  return { kind: "file" as const, ...location };
}

function haveSameFields(one: object, other: object): boolean {
  const fields = new Map(Object.entries(other));
  const own = Object.entries(one);
  return (
    own.length === fields.size && own.every(([name, value]) => fields.has(name) && Object.is(value, fields.get(name)))
  );
}

function areSetupsEqual(one: WorkspaceDraftTabSetup | undefined, other: WorkspaceDraftTabSetup | undefined): boolean {
  if (!one || !other) return one === other;
  const [{ featureValues, ...choices }, { featureValues: otherValues, ...otherChoices }] = [one, other];
  return haveSameFields(choices, otherChoices) && haveSameFields(featureValues, otherValues);
}

/** Whether two tabs would show the same. A new tab is always one of its own. */
export function workspaceTabTargetsEqual(one: WorkspaceTabTarget, other: WorkspaceTabTarget): boolean {
  if (one.kind === "new_tab") return false;
  if (one.kind === "file" && other.kind === "file") return workspaceFileLocationsEqual(one, other);
  if (one.kind === "draft" && other.kind === "draft")
    return one.draftId === other.draftId && areSetupsEqual(one.setup, other.setup);
  return haveSameFields(one, other);
}

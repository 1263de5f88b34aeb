/*
 * Describes how workspaces, projects and directory checkpoints look when stored, and turns the
 * session's descriptors into that form. The strict schemas refuse unknown keys, so a field added
 * to a descriptor needs a place here or has to be left out when serializing.
 */
import { z } from "zod";
import { WorkspaceProjectDescriptorPayloadSchema } from "@/protocol/project-records";
import {
  WorkspaceDescriptorPayloadSchema,
  WorkspaceGitRuntimePayloadSchema,
  WorkspaceScriptPayloadSchema,
} from "@/protocol/workspace-records";
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";

export const StoredWorkspaceSchema = z.strictObject({
  ...WorkspaceDescriptorPayloadSchema.in.omit({ project: true, syncSeq: true }).shape,
  workspaceDirectory: z.string(),
  statusEnteredAt: z.iso.datetime().nullable(),
  activityAt: z.null(),
  scripts: z.array(z.strictObject(WorkspaceScriptPayloadSchema.shape)),
  gitRuntime: z.strictObject(WorkspaceGitRuntimePayloadSchema.shape).nullish(),
});

export function serializeWorkspace({ project: _project, ...workspace }: WorkspaceDescriptor) {
  // The schema accepts nothing but null here.
  return { ...workspace, activityAt: null };
}

export const StoredProjectSchema = z.strictObject(
  WorkspaceProjectDescriptorPayloadSchema.omit({ syncSeq: true }).shape,
);

export function serializeProject(project: ProjectDescriptor) {
  // An empty key becomes undefined, which JSON leaves out.
  return { ...project, projectKey: project.projectKey || undefined };
}

/**
 * A list without a cursor is valid; one with a cursor needs both parts.
 */
const CursorSchema = z.strictObject({ generation: z.string(), afterSeq: z.int().min(0) }).optional();

const DirectoryCheckpointSchema = z.strictObject({
  agents: CursorSchema,
  workspaces: CursorSchema,
  projects: CursorSchema,
});
/** Up to where the host's changes are known, for each of its lists. */
export type DirectoryCheckpoint = z.infer<typeof DirectoryCheckpointSchema>;

/**
 * A checkpoint with any other version fails to parse.
 */
export const StoredCheckpointSchema = z.strictObject({ version: z.literal(1), cursors: DirectoryCheckpointSchema });

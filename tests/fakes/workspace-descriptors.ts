/*
 * Makes workspace and project descriptors from a minimal payload, which is parsed by the
 * protocol's schema and normalized before the caller's fields are laid over it. The defaults
 * therefore have to satisfy the schema, while the caller's fields are neither parsed nor
 * normalized. Both payloads use the same project id and root, so a default workspace belongs to
 * the default project.
 */
import { WorkspaceProjectDescriptorPayloadSchema } from "../../src/protocol/project-records.ts";
import { WorkspaceDescriptorPayloadSchema } from "../../src/protocol/workspace-records.ts";
import {
  normalizeProjectDescriptor,
  normalizeWorkspaceDescriptor,
  type ProjectDescriptor,
  type WorkspaceDescriptor,
} from "../../src/session/workspace-descriptors.ts";

/** A workspace of which nothing is known but what it must have. */
export function createWorkspace(workspace: Partial<WorkspaceDescriptor> = {}): WorkspaceDescriptor {
  const payload = WorkspaceDescriptorPayloadSchema.parse({
    id: "w",
    name: "main",
    projectId: "p",
    projectDisplayName: "Project",
    projectRootPath: "/p",
    projectKind: "git",
    workspaceKind: "checkout",
    status: "done",
    activityAt: null,
  });
  return { ...normalizeWorkspaceDescriptor(payload), ...workspace };
}

export function createProject(project: Partial<ProjectDescriptor> = {}): ProjectDescriptor {
  const payload = WorkspaceProjectDescriptorPayloadSchema.parse({
    projectId: "p",
    projectDisplayName: "Project",
    projectRootPath: "/p",
    projectKind: "git",
  });
  return { ...normalizeProjectDescriptor(payload), ...project };
}

import type { DaemonClient } from "@/client/daemon-client";
import type { WorkspaceProjectDescriptorPayload } from "@/protocol/project-records";
import { normalizeProjectDescriptor, type ProjectDescriptor } from "@/session/workspace-descriptors";

export type OpenProjectResult =
  | { ok: true; project: WorkspaceProjectDescriptorPayload }
  /** `error` is null when the host was away, or no folder was named. */
  | { ok: false; errorCode: "directory_not_found" | null; error: string | null };

export type OpenProjectFailureReason = "directory_not_found" | "open_failed";

interface ProjectStores {
  upsertProject: (serverId: string, project: ProjectDescriptor) => void;
  setHasHydratedWorkspaces: (serverId: string, hasHydrated: boolean) => void;
}

interface HostOnCall extends ProjectStores {
  serverId: string;
  client: DaemonClient | null;
  isConnected: boolean;
}

interface ProjectAnswer {
  project: WorkspaceProjectDescriptorPayload | null;
  error: string | null;
  errorCode?: "directory_not_found" | null;
}

const failure = (error: string | null, errorCode: "directory_not_found" | null = null): OpenProjectResult => ({
  ok: false,
  errorCode,
  error,
});

/** Shows a project that a host has just answered with, before the host's directory tells of it. */
export function registerProjectDescriptor({
  serverId,
  project,
  upsertProject,
  setHasHydratedWorkspaces,
}: ProjectStores & { serverId: string; project: WorkspaceProjectDescriptorPayload }): boolean {
  const host = serverId.trim();
  if (!host) return false;
  upsertProject(host, normalizeProjectDescriptor(project));
  setHasHydratedWorkspaces(host, true);
  return true;
}

function takeAnswer({ project, error, errorCode }: ProjectAnswer, host: HostOnCall): OpenProjectResult {
  if (error || !project) return failure(error, errorCode);
  registerProjectDescriptor({ ...host, project });
  return { ok: true, project };
}

/** Adds a folder of the host to its projects. Rejects when the host does not answer. */
export async function openProjectDirectly(
  host: HostOnCall & { projectPath: string; canAddProject: boolean },
): Promise<OpenProjectResult> {
  const { client, isConnected, canAddProject } = host;
  const path = host.projectPath.trim();
  if (!host.serverId.trim() || !path || !client || !isConnected) return failure(null);
  if (!canAddProject) return failure("Update the host to add projects without creating a workspace.");
  return takeAnswer(await client.addProject(path), host);
}

export type CloneProtocol = Parameters<DaemonClient["cloneGithubProject"]>[0]["cloneProtocol"];

/** Has the host clone a repository and adds that to its projects. Rejects when the host does not answer. */
export async function cloneGithubProjectDirectly(
  host: HostOnCall & { repo: string; targetDirectory: string; cloneProtocol?: CloneProtocol },
): Promise<OpenProjectResult> {
  const { client, isConnected, cloneProtocol } = host;
  const [repo, targetDirectory] = [host.repo.trim(), host.targetDirectory.trim()];
  if (!host.serverId.trim() || !repo || !targetDirectory || !client || !isConnected) return failure(null);
  const clone = { repo, targetDirectory, ...(cloneProtocol && { cloneProtocol }) };
  return takeAnswer(await client.cloneGithubProject(clone), host);
}

export function getOpenProjectFailureReason(result: OpenProjectResult): OpenProjectFailureReason | null {
  if (result.ok) return null;
  return result.errorCode ?? "open_failed";
}

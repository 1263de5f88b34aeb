/*
 * Removes a project from its hosts in two steps. The readiness check turns hosts into targets, or
 * names those that lack the feature; the removal then checks connections before it asks anyone.
 * Expected trouble comes back as a kind with serverIds.
 */
import type { DaemonClient } from "@/client/daemon-client";
import type { SidebarProject } from "../model/sidebar-projects";

interface Target {
  serverId: string;
  projectId: string;
}

export type ProjectRemoveReadiness =
  | { kind: "ready"; targets: Target[] }
  /** Some host knows no removal: then none is asked. */
  | { kind: "needs_host_update"; serverIds: string[] };

export function getProjectRemoveReadiness(
  { hosts }: Pick<SidebarProject, "hosts">,
  supportsProjectRemove: (serverId: string) => boolean,
): ProjectRemoveReadiness {
  const old = hosts.filter(({ serverId }) => !supportsProjectRemove(serverId));
  if (old.length > 0) return { kind: "needs_host_update", serverIds: old.map(({ serverId }) => serverId) };
  return { kind: "ready", targets: hosts.map(({ serverId, projectId }) => ({ serverId, projectId })) };
}

export interface ProjectRemoveOutcome {
  kind: "removed" | "host_disconnected" | "failed";
  serverIds: string[];
}

/** Asks all hosts at once, or none when one is away. What one has removed stays removed, whatever another says. */
export async function removeProjectFromHosts(
  targets: readonly Target[],
  getClient: (serverId: string) => Pick<DaemonClient, "removeProject" | "isConnected"> | null,
): Promise<ProjectRemoveOutcome> {
  // Each client is fetched once, so the connection check and the request use the same one.
  const asked = targets.map((target) => ({ ...target, client: getClient(target.serverId) }));
  // A null client counts as away, just like a disconnected one.
  const away = asked.filter(({ client }) => !client?.isConnected);
  if (away.length > 0) return { kind: "host_disconnected", serverIds: away.map(({ serverId }) => serverId) };
  // The async callback turns even a synchronous throw into a rejection. Answers keep the order of
  // asked, which the index below relies on.
  const answers = await Promise.allSettled(
    asked.map(async ({ client, projectId }) => client?.removeProject(projectId)),
  );
  const refused = asked.filter((_, index) => answers[index]?.status === "rejected");
  // If "two" refuses, the outcome is failed with ["two"]; if none does, it is removed with both.
  const named = refused.length > 0 ? refused : asked;
  return { kind: refused.length > 0 ? "failed" : "removed", serverIds: named.map(({ serverId }) => serverId) };
}

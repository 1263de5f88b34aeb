import type { PayloadOf } from "@/client/message-types";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import type { ProjectPlacementPayload } from "@/protocol/project-records";
import { derivePendingPermissionKey, normalizeAgentSnapshot, type AgentSnapshot } from "@/session/agent-snapshot";
import type { PendingPermissionEntry } from "@/session/session-state";

/** An agent as its host lists it. */
export interface AgentDirectoryRecord {
  agent: AgentSnapshotPayload;
  project?: ProjectPlacementPayload | null | undefined;
}

export type AgentDirectoryDelta = PayloadOf<"agent_update">;

export const agentIdOf = (delta: AgentDirectoryDelta) => (delta.kind === "remove" ? delta.agentId : delta.agent.id);

/** The agents and the permissions that they wait for, as the session holds them. */
export function buildAgentDirectoryState({ serverId, entries }: { serverId: string; entries: AgentDirectoryRecord[] }) {
  const agents = new Map<string, AgentSnapshot>();
  const pendingPermissions = new Map<string, PendingPermissionEntry>();
  for (const { agent, project } of entries) {
    const { id: agentId, cwd, pendingPermissions: requests } = agent;
    const projectPlacement = resolveProjectPlacement({ projectPlacement: project, cwd });
    agents.set(agentId, { ...normalizeAgentSnapshot(agent, serverId), projectPlacement });
    for (const request of requests) {
      const key = derivePendingPermissionKey(agentId, request);
      pendingPermissions.set(key, { key, agentId, request });
    }
  }
  return { agents, pendingPermissions };
}

/** The fetched list, with what was pushed while it was fetched. */
export function reconcileAgentDirectory(fetched: {
  snapshot: AgentDirectoryRecord[];
  deltas: readonly AgentDirectoryDelta[];
}): AgentDirectoryRecord[] {
  const entries = new Map(fetched.snapshot.map((entry) => [entry.agent.id, entry]));
  for (const delta of fetched.deltas) {
    if (delta.kind === "remove") entries.delete(delta.agentId);
    else {
      const known = entries.get(delta.agent.id);
      const agent = acceptAgentDirectoryUpdate(known?.agent, delta.agent);
      if (agent === delta.agent) entries.set(agent.id, { agent, project: delta.project ?? known?.project });
    }
  }
  return [...entries.values()];
}

/**
 * The record to keep of two: the incoming one unless it is older. One of the same age is taken too, since a change that
 * failed is taken back with the record from before.
 */
export function acceptAgentDirectoryUpdate<Agent extends { updatedAt: string | Date }>(
  current: Agent | undefined,
  incoming: Agent,
): Agent {
  return current && new Date(incoming.updatedAt) < new Date(current.updatedAt) ? current : incoming;
}

/** An agent of which no host has said where it belongs is alone in its directory. */
export function resolveProjectPlacement(agent: {
  projectPlacement: ProjectPlacementPayload | null | undefined;
  cwd: string;
}): ProjectPlacementPayload {
  const { projectPlacement, cwd } = agent;
  const outsideGit = { isGit: false, isRuvakOwnedWorktree: false } as const;
  const unknown = { currentBranch: null, remoteUrl: null, worktreeRoot: null, mainRepoRoot: null };
  return (
    projectPlacement ?? {
      projectKey: cwd,
      projectName: cwd.split("/").at(-1) || cwd,
      checkout: { cwd, ...outsideGit, ...unknown },
    }
  );
}

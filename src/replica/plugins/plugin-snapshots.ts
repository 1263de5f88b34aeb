/*
 * Turns workspace and agent records into the objects handed to plugins. The create functions look
 * in a WeakMap keyed by the record itself, describe the record on a miss, and store the result.
 * This relies on records being replaced when they change: one that is changed in place would go on
 * giving its old snapshot.
 */
import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";

// What plugins get to see: plain, frozen, and the same object for as long as the record behind it is the same.

function describeWorkspace(workspace: WorkspaceDescriptor) {
  const { id, projectId, projectDisplayName, projectRootPath, projectKind, name, title, status, archivingAt } =
    workspace;
  // Object.freeze reaches only the top level, so diffStat is frozen too. It is copied first, or
  // the record's own object would be frozen with it.
  return Object.freeze({
    id,
    projectId,
    projectDisplayName,
    projectRootPath,
    directory: workspace.workspaceDirectory,
    projectKind,
    kind: workspace.workspaceKind,
    name,
    title,
    status,
    statusEnteredAt: workspace.statusEnteredAt?.toISOString() ?? null,
    archivingAt,
    diffStat: workspace.diffStat && Object.freeze({ ...workspace.diffStat }),
  });
}
export type PluginWorkspaceSnapshot = ReturnType<typeof describeWorkspace>;

function describeAgent(agent: AgentSnapshot, workspaceId: string) {
  const { id, provider, status, title, cwd, model, currentModeId, thinkingOptionId } = agent;
  return Object.freeze({
    id,
    workspaceId,
    provider,
    status,
    createdAt: agent.createdAt.toISOString(),
    updatedAt: agent.updatedAt.toISOString(),
    lastActivityAt: agent.lastActivityAt.toISOString(),
    title,
    cwd,
    model,
    currentModeId,
    thinkingOptionId,
    requiresAttention: agent.requiresAttention,
    attentionReason: agent.attentionReason,
    parentAgentId: agent.parentAgentId,
    labels: Object.freeze({ ...agent.labels }),
  });
}
export type PluginAgentSnapshot = ReturnType<typeof describeAgent>;

const workspaceSnapshots = new WeakMap<WorkspaceDescriptor, PluginWorkspaceSnapshot>();
/**
 * The workspace id is part of an agent's snapshot, so the agent alone is not enough as a key. The
 * inner map goes when its agent is collected.
 */
const agentSnapshots = new WeakMap<AgentSnapshot, Map<string, PluginAgentSnapshot>>();

export function createPluginWorkspaceSnapshot(workspace: WorkspaceDescriptor): PluginWorkspaceSnapshot {
  const snapshot = workspaceSnapshots.get(workspace) ?? describeWorkspace(workspace);
  workspaceSnapshots.set(workspace, snapshot);
  return snapshot;
}

export function createPluginAgentSnapshot(agent: AgentSnapshot, workspaceId: string): PluginAgentSnapshot {
  const byWorkspace = agentSnapshots.get(agent) ?? new Map<string, PluginAgentSnapshot>();
  const snapshot = byWorkspace.get(workspaceId) ?? describeAgent(agent, workspaceId);
  // Map.set returns the map, so this one line stores the snapshot under its workspace and the map,
  // which may be new, under its agent.
  agentSnapshots.set(agent, byWorkspace.set(workspaceId, snapshot));
  return snapshot;
}

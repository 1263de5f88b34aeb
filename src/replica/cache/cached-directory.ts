import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { parseAgentRow, parseCheckpointRow, parseProjectRow, parseWorkspaceRow } from "./row-formats";
import type { ReplicaRow } from "./row-store";
import type { DirectoryCheckpoint } from "./stored-directory";

export interface CachedDirectory {
  agents: Map<string, AgentSnapshot>;
  workspaces: Map<string, WorkspaceDescriptor>;
  projects: Map<string, ProjectDescriptor>;
  /** Up to where the host's changes are in here. A list that it does not name has to be asked for whole. */
  checkpoint?: DirectoryCheckpoint | undefined;
}

const cursorNames = { agent: "agents", workspace: "workspaces", project: "projects" } as const;

/** Puts a host's rows together. What invalid rows held the host has to tell anew, so their lists lose their cursors. */
export function buildCachedDirectory(rows: ReplicaRow[]): { directory: CachedDirectory; invalid: ReplicaRow[] } {
  const directory: CachedDirectory = { agents: new Map(), workspaces: new Map(), projects: new Map() };
  const invalid: ReplicaRow[] = [];
  for (const row of rows) {
    try {
      if (row.kind === "agent") directory.agents.set(row.id, parseAgentRow(row));
      else if (row.kind === "workspace") directory.workspaces.set(row.id, parseWorkspaceRow(row));
      else if (row.kind === "project") directory.projects.set(row.id, parseProjectRow(row));
      else directory.checkpoint = parseCheckpointRow(row);
    } catch {
      invalid.push(row);
    }
  }
  for (const { kind } of invalid) {
    if (directory.checkpoint && kind in cursorNames)
      delete directory.checkpoint[cursorNames[kind as keyof typeof cursorNames]];
  }
  return { directory, invalid };
}

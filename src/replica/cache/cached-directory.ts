import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { ProjectDescriptor, WorkspaceDescriptor } from "@/session/workspace-descriptors";
import { parseAgentRow, parseCheckpointRow, parseProjectRow, parseWorkspaceRow } from "./row-formats";
import type { ReplicaRow } from "./row-store";
import type { DirectoryCheckpoint } from "./stored-directory";

export interface CachedDirectory {
  agents: Map<string, AgentSnapshot>;
  workspaces: Map<string, WorkspaceDescriptor>;
  projects: Map<string, ProjectDescriptor>;
  /**
   * Up to which of the host's changes each list in here is complete. A list that is not named has to be fetched whole.
   */
  checkpoint?: DirectoryCheckpoint | undefined;
}

const cursorNames = { agent: "agents", workspace: "workspaces", project: "projects" } as const;

/**
 * Puts a host's rows together. A list with an invalid row loses its cursor, so that the host is asked for all of it
 * again.
 */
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

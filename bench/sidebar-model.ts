import { buildWorkspaceStructureProjects } from "@/replica/workspace/workspace-structure";
import { createSidebarProjectsBuilder } from "@/sidebar/model/sidebar-projects";
import { buildStatusGroups } from "@/sidebar/model/status-groups";
import { buildSidebarWorkspaceEntries } from "@/sidebar/model/workspace-entries";
import { createProject, createWorkspace } from "../tests/fakes/workspace-descriptors.ts";
import type { Row } from "./row.ts";
import { timeOf } from "./time-of.ts";

/** From what a host tells to the rows of the list, without anything from before. */
function timeToList(count: number): number {
  const serverId = "host";
  const projects = Array.from({ length: count / 10 }, (_, n) => createProject({ projectId: `p${n}` }));
  const workspaces = Array.from({ length: count }, (_, n) =>
    createWorkspace({ id: `w${n}`, name: `Workspace ${n}`, projectId: `p${n % projects.length}` }),
  );
  const byId = new Map(workspaces.map((workspace) => [workspace.id, workspace]));
  const sessions = [{ serverId, workspaces: byId, workspaceAgentActivity: new Map() }];
  return timeOf(() => {
    const structure = buildWorkspaceStructureProjects({ sessions: [{ serverId, workspaces, projects }] });
    const { workspacePlacements, projectNamesByViewKey } = createSidebarProjectsBuilder()(structure);
    const entries = buildSidebarWorkspaceEntries({
      placements: workspacePlacements,
      sessions,
      pendingStarts: new Map(),
    });
    buildStatusGroups({ entries, pinTimes: new Map(), projectNamesByViewKey });
  }, 1);
}

export const rows: Row[] = [
  // Sorting and the memory that it all takes bring it to five. A search through all for each would be sixteen.
  { name: "listing 2000 workspaces over 500", figure: timeToList(2000) / timeToList(500), bound: 8 },
];

/*
 * Picks the saved host on which a new workspace is made. One function ranks the hosts from a
 * `ServerChoice`, and the other weighs such a proposal against the host in use, which the caller
 * passes in. Nothing is stored here: both answers follow from connection states, projects and
 * saved order as given. With no saved host the answer is an empty string.
 */
import {
  canCreateWorkspaceForHostProject,
  filterWorkspaceProjectsForHost,
  resolveHostProjectCandidate,
  type HostProjectCandidate,
} from "@/host-runtime/across-hosts/host-projects";
import type { HostConnectionStatus } from "@/host-runtime/connection/host-runtime-snapshot";
import type { WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";

export interface ServerChoice {
  /** In the order of the saved hosts. */
  allServerIds: readonly string[];
  /** Which host the address asks for. */
  routeServerId: string;
  lastActiveProject: HostProjectCandidate | null;
  projects: readonly WorkspaceStructureProject[];
  hostConnectionStatusByServerId: ReadonlyMap<string, HostConnectionStatus>;
  workspaceMultiplicityByServerId: ReadonlyMap<string, boolean>;
}

/** A host that is connecting is neither. */
const isOnline = ({ hostConnectionStatusByServerId: statuses }: ServerChoice, serverId: string) =>
  statuses.get(serverId) === "online";
/**
 * A host without a status counts as connecting, so it is not ruled out.
 */
const isKnownUnreachable = ({ hostConnectionStatusByServerId: statuses }: ServerChoice, serverId: string) =>
  ["offline", "error"].includes(statuses.get(serverId) ?? "connecting");

/**
 * Only the asked id is trimmed: " b " finds the saved "b", and the saved spelling is returned.
 */
function knownServerId({ allServerIds }: ServerChoice, serverId: string): string | undefined {
  return allServerIds.find((known) => known === serverId.trim());
}

function canUseProjectForServer(choice: ServerChoice, project: HostProjectCandidate, serverId: string): boolean {
  const allowAllProjects = choice.workspaceMultiplicityByServerId.get(serverId) === true;
  const projects = filterWorkspaceProjectsForHost({ projects: choice.projects, serverId, allowAllProjects });
  // The host's own counterpart of the project is judged where there is one, else the project as it
  // was handed in.
  const resolved = resolveHostProjectCandidate({ candidate: project, projects, serverId }) ?? project;
  return canCreateWorkspaceForHostProject({ project: resolved, serverId, allowAllProjects });
}

function hasSelectableProject({ projects, workspaceMultiplicityByServerId }: ServerChoice, serverId: string): boolean {
  const allowAllProjects = workspaceMultiplicityByServerId.get(serverId) === true;
  return projects.some((project) => canCreateWorkspaceForHostProject({ project, serverId, allowAllProjects }));
}

/**
 * Goes through the project's hosts in their own order, not in that of the saved hosts.
 */
function findLastActiveProjectServerId(choice: ServerChoice): string | undefined {
  const { lastActiveProject: project } = choice;
  return project?.hosts.find(
    ({ serverId }) => knownServerId(choice, serverId) && canUseProjectForServer(choice, project, serverId),
  )?.serverId;
}

/** The host to begin with: what the address asks for, else where one can go on, else where something can be begun. */
export function resolveNewWorkspaceInitialServerId(choice: ServerChoice): string {
  const { allServerIds } = choice;
  // The address wins even when its host is offline.
  const fromRoute = knownServerId(choice, choice.routeServerId);
  if (fromRoute) return fromRoute;
  const lastActive = findLastActiveProjectServerId(choice);
  // When it is not online, the last active host has to wait behind the online ones and a sole
  // reachable one.
  if (lastActive && isOnline(choice, lastActive)) return lastActive;
  const online = allServerIds.filter((serverId) => isOnline(choice, serverId));
  const usable = allServerIds.filter((serverId) => hasSelectableProject(choice, serverId));
  // With `a` offline and `b` connecting, both having projects, only `b` is left and wins. Two left
  // over decide nothing, and the last active host comes next.
  const reachable = usable.filter((serverId) => !isKnownUnreachable(choice, serverId));
  return (
    online.find((serverId) => usable.includes(serverId)) ??
    online[0] ??
    (reachable.length === 1 ? reachable[0] : undefined) ??
    lastActive ??
    (usable.length === 1 ? usable[0] : undefined) ??
    allServerIds[0] ??
    ""
  );
}

/** Whether the choice moves on to `next` by itself, now that more is known. Hosts come and go while a person types. */
export function resolveNewWorkspaceAutomaticServerId(
  choice: ServerChoice & { currentServerId: string; nextServerId: string },
): string {
  const current = knownServerId(choice, choice.currentServerId);
  const next = knownServerId(choice, choice.nextServerId) ?? choice.allServerIds[0] ?? "";
  // A current host that is no longer saved gives way at once.
  if (!current || current === next) return next;
  const isNextOnline = isOnline(choice, next);
  const isCurrentOnline = isOnline(choice, current);
  if (isNextOnline && !isCurrentOnline) return next;
  if (next === knownServerId(choice, choice.routeServerId)) return next;
  const isAnyOnline = choice.allServerIds.some((serverId) => isOnline(choice, serverId));
  // A last active host that is not online may take over only while no host is online, else it
  // would pull the choice away from a working one.
  if (next === findLastActiveProjectServerId(choice) && (isNextOnline || !isAnyOnline)) return next;
  const isNextUsable = hasSelectableProject(choice, next);
  if (isKnownUnreachable(choice, current) && !isKnownUnreachable(choice, next) && isNextUsable) return next;
  // From here on the current host has no selectable project and the next one has.
  if (hasSelectableProject(choice, current) || !isNextUsable) return current;
  // Even so, an online host is not given up for one that is not online.
  return isCurrentOnline && !isNextOnline ? current : next;
}

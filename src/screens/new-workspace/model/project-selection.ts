import {
  getHostProjectId,
  resolveEquivalentHostProjectCandidate,
  resolveExactHostProjectCandidate,
  type HostProjectCandidate,
} from "@/host-runtime/across-hosts/host-projects";
import type { WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";

type Project = HostProjectCandidate;

export interface ProjectSelection {
  /** In which situation it was made. In another one it no longer counts. */
  contextKey: string;
  project: Project | null;
  /** What a person has picked stays; what the screen has chosen follows the situation. */
  source: "initial" | "manual";
  /** What was picked, while another host's equivalent stands in for it. */
  originProject?: Project;
}

export interface ProjectSelectionInputs {
  contextKey: string;
  manualContextKey: string;
  selectedServerId: string;
  initialProject: Project | null;
  initialProjectSource: "route" | "lastActive" | "fallback" | null;
  /** The projects to choose from. */
  projects: readonly WorkspaceStructureProject[];
  routeProject: Project | null;
  lastActiveProject: Project | null;
  /** For a project whose last workspace is being archived: it may leave the list, and come back. */
  shouldPreserveMissingProject: (project: Project) => boolean;
}

export function resolveInitialProjectSelectionSource({
  initialProject,
  routeProject,
  lastActiveProject,
}: Pick<ProjectSelectionInputs, "initialProject" | "routeProject" | "lastActiveProject">) {
  if (!initialProject) return null;
  const { viewKey, projectKey, hosts } = initialProject;
  const isRoutes = routeProject?.hosts.some(
    ({ serverId, projectId }) =>
      projectId && hosts.some((host) => host.serverId === serverId && host.projectId === projectId),
  );
  if (routeProject?.viewKey === viewKey || isRoutes) return "route";
  const isLast = projectKey !== null && lastActiveProject?.projectKey === projectKey;
  return lastActiveProject?.viewKey === viewKey || isLast ? "lastActive" : "fallback";
}

export function createProjectSelection({ contextKey, initialProject }: ProjectSelectionInputs): ProjectSelection {
  return { contextKey, project: initialProject, source: "initial" };
}

const findExact = ({ projects, selectedServerId: serverId }: ProjectSelectionInputs, candidate: Project) =>
  resolveExactHostProjectCandidate({ candidate, projects, serverId });

/** What was picked, where it is on the chosen host. */
function findManualOrigin({ source, originProject }: ProjectSelection, inputs: ProjectSelectionInputs) {
  if (source !== "manual" || !originProject) return undefined;
  const isHere = getHostProjectId(originProject, inputs.selectedServerId) !== null;
  const isKept = isHere && inputs.shouldPreserveMissingProject(originProject);
  return findExact(inputs, originProject) ?? (isKept ? originProject : undefined);
}

/** The project that the selection stands for on the chosen host. */
export function resolveProjectSelection(selection: ProjectSelection, inputs: ProjectSelectionInputs): Project | null {
  const { project, source } = selection;
  if (!project) return null;
  const { projects, selectedServerId: serverId, routeProject, lastActiveProject } = inputs;
  const found = findManualOrigin(selection, inputs) ?? findExact(inputs, project);
  if (found) return found;
  if (inputs.shouldPreserveMissingProject(project)) return project;
  const equivalent = resolveEquivalentHostProjectCandidate({ candidate: project, projects, serverId });
  if (equivalent || source === "manual") return equivalent ?? null;
  return [routeProject, lastActiveProject].find((known) => known?.viewKey === project.viewKey) ?? null;
}

/** The selection in a changed situation: the very same one where it still holds as it is. */
export function reconcileProjectSelection(
  selection: ProjectSelection,
  inputs: ProjectSelectionInputs,
): ProjectSelection {
  const { project, source, contextKey } = selection;
  const { initialProject, initialProjectSource } = inputs;
  const isManual = source === "manual";
  const isElsewhere = contextKey !== (isManual ? inputs.manualContextKey : inputs.contextKey);
  // What the address or the last work points to may become known only now.
  const isBetterKnown =
    !isManual &&
    initialProject !== null &&
    (initialProjectSource === "route" || initialProjectSource === "lastActive") &&
    project?.viewKey !== initialProject.viewKey;
  if (isElsewhere || isBetterKnown || !project) return createProjectSelection(inputs);

  const origin = findManualOrigin(selection, inputs);
  if (origin) {
    const isSame = project === origin && selection.originProject === origin;
    return isSame ? selection : { ...selection, project: origin, originProject: origin };
  }
  const shown = resolveProjectSelection(selection, inputs);
  if (!shown) return createProjectSelection(inputs);
  return shown === project ? selection : { ...selection, project: shown };
}

/*
 * Decides which project a new workspace belongs to and builds the options of the picker. The
 * projects of the selected host give an initial suggestion; the stored selection is reconciled
 * with it in each render and then resolved to the project shown. A manual pick arrives either from
 * the picker or, after a reload, through `pickedProjectViewKey`, and `takenUp` remembers which one
 * was applied. State is corrected during rendering, not in an effect, so the result returned is
 * already the current one.
 */
import { useMemo, useState } from "react";
import {
  filterWorkspaceProjectsForHost,
  getHostProjectSourceDirectory,
  resolveInitialWorkspaceProject,
  type HostProjectCandidate,
} from "@/host-runtime/across-hosts/host-projects";
import { isWorkspaceArchivePending } from "@/replica/directory/workspace-archive-pending";
import type { WorkspaceStructureProject } from "@/replica/workspace/workspace-structure";
import {
  createProjectSelection,
  reconcileProjectSelection,
  resolveInitialProjectSelectionSource,
  resolveProjectSelection,
  type ProjectSelection,
  type ProjectSelectionInputs,
} from "./model/project-selection";

interface Options {
  selectedServerId: string;
  projects: readonly WorkspaceStructureProject[];
  routeProject: HostProjectCandidate | null;
  routeProjectViewKey: string | null;
  lastActiveProject: HostProjectCandidate | null;
  /** What a person has picked, maybe before the page was loaded anew. */
  pickedProjectViewKey: string | undefined;
  keepPickedProject: (viewKey: string) => void;
  /** The host can hold several workspaces in one folder. */
  allowAllProjects: boolean;
}

const projectOptionId = ({ viewKey }: Pick<HostProjectCandidate, "viewKey">) => `project:${viewKey}`;

/** Whether a project can be picked: without worktrees an older host has room for one workspace only. */
export function canPickProject(project: Pick<HostProjectCandidate, "hosts">, allowAllProjects: boolean): boolean {
  // One host that does not rule worktrees out is enough, and a host that has not told counts as
  // such: "unsupported" and undefined together give true, "unsupported" alone gives false.
  return allowAllProjects || project.hosts.some(({ worktreeSupport }) => worktreeSupport !== "unsupported");
}

/** The project that a workspace will be of. Drawing uses what holds now, so that no frame shows another host's. */
export function useNewWorkspaceProjectPicker(options: Options) {
  const { selectedServerId, projects, routeProject, routeProjectViewKey, lastActiveProject, allowAllProjects } =
    options;
  const offered = useMemo(
    () => filterWorkspaceProjectsForHost({ projects, serverId: selectedServerId, allowAllProjects }),
    [projects, selectedServerId, allowAllProjects],
  );
  const initialProject = resolveInitialWorkspaceProject({
    routeProject,
    lastActiveProject,
    projects: offered,
    serverId: selectedServerId,
    allowAllProjects,
  });
  const manualContextKey = routeProjectViewKey ?? "";
  // For host "h1" with worktree projects only and no project in the route this is
  // "h1:worktree-projects:". It changes with the host, whereas a manual pick is stored under
  // `manualContextKey`, which does not.
  const inputs: ProjectSelectionInputs = {
    contextKey: `${selectedServerId}:${allowAllProjects ? "all-projects" : "worktree-projects"}:${manualContextKey}`,
    manualContextKey,
    selectedServerId,
    initialProject,
    initialProjectSource: resolveInitialProjectSelectionSource({ initialProject, routeProject, lastActiveProject }),
    projects: offered,
    routeProject,
    lastActiveProject,
    // A project can drop out of the list while one of its workspaces is being archived. This lets
    // the selection tell that case from a project that is really gone.
    shouldPreserveMissingProject: (project) => hasPendingArchive(project, selectedServerId),
  };
  const [stored, setStored] = useState(() => createProjectSelection(inputs));
  const select = (project: HostProjectCandidate): ProjectSelection => ({
    contextKey: manualContextKey,
    project,
    originProject: project,
    source: "manual",
  });
  // Of the pick the device tells, and of the project its host, which may take longer.
  const [takenUp, setTakenUp] = useState<string>();
  // Stays undefined until the list holds the picked project, so a pick that is known early waits
  // here for its host.
  const picked = offered.find(({ viewKey }) => viewKey === options.pickedProjectViewKey);
  // Applies a pick only once per key. Without `takenUp` the pick would replace the stored
  // selection in each render, and nothing that reconciling changes could last.
  const isNew = picked !== undefined && picked.viewKey !== takenUp;
  if (isNew) setTakenUp(picked.viewKey);
  const selection = reconcileProjectSelection(isNew ? select(picked) : stored, inputs);
  // Reconciling may give a new object with the same content. Comparing the content as well keeps
  // such an object from setting state, and so rendering, over and over.
  if (selection !== stored && !isSameSelection(selection, stored)) setStored(selection);

  const selectedProject = resolveProjectSelection(selection, inputs);
  const projectByOptionId = useMemo(
    () => new Map(offered.map((project) => [projectOptionId(project), project])),
    [offered],
  );
  return {
    selectedProject,
    selectedSourceDirectory: getHostProjectSourceDirectory(selectedProject, selectedServerId),
    projectPickerOptions: useMemo(
      () => offered.map((project) => ({ id: projectOptionId(project), label: project.projectName })),
      [offered],
    ),
    projectByOptionId,
    selectedProjectOptionId: selectedProject ? projectOptionId(selectedProject) : "",
    /** Answers whether the pick was taken. */
    handleSelectProjectOption(optionId: string): boolean {
      const project = projectByOptionId.get(optionId);
      // An unknown option or a project without room leaves everything as it was, and the caller
      // learns it from the false.
      if (!project || !canPickProject(project, allowAllProjects)) return false;
      // Marked as taken before it is handed to `keepPickedProject`: the same key comes back
      // through the options and would otherwise be applied a second time.
      setTakenUp(project.viewKey);
      setStored(select(project));
      options.keepPickedProject(project.viewKey);
      return true;
    },
  };
}

type Selection = ReturnType<typeof createProjectSelection>;

/**
 * Compares by keys because project objects can be rebuilt from fresh data. The name is included so
 * that a renamed project is stored again.
 */
const isSameSelection = (one: Selection, other: Selection) =>
  one.contextKey === other.contextKey &&
  one.source === other.source &&
  one.project?.viewKey === other.project?.viewKey &&
  one.project?.projectName === other.project?.projectName;

function hasPendingArchive(project: HostProjectCandidate, serverId: string): boolean {
  // A candidate that does not come from the workspace structure may have no keys; the empty
  // default then makes the answer false.
  const { workspaceKeys = [] } = project as Partial<WorkspaceStructureProject>;
  // Keys start with the host: for "h1", the key "h1:w7" is asked about as workspace "w7", and
  // "h2:w7" is skipped. The colon keeps "h1" from matching "h10:w7".
  const prefix = `${serverId}:`;
  return workspaceKeys.some(
    (key) => key.startsWith(prefix) && isWorkspaceArchivePending({ serverId, workspaceId: key.slice(prefix.length) }),
  );
}

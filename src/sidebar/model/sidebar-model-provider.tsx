import { createContext, use, useEffect, useLayoutEffect, useMemo, useState, type ReactNode } from "react";
import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";
import { useHosts } from "@/host-runtime/use-hosts";
import { hasAuthoritativeWorkspaceLabelCatalog } from "@/replica/directory/workspace-labels/workspace-label-catalogs";
import { useWorkspaceLabels } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { useSidebarOrder } from "@/replica/sidebar-order/use-sidebar-order";
import { useSidebarSections } from "@/replica/sidebar-sections/use-sidebar-sections";
import { hasActiveSidebarLabelFilter, type SidebarGroupMode } from "@/replica/sidebar-view/sidebar-view-state";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { useStableValue } from "@/ui/use-stable-value";
import { splitPinnedSidebarGroups, usePinTimes, type PinTimes, type SidebarPinnedGroups } from "./pinned-workspaces";
import { resolveSidebarProjectIconTargets, type ProjectIconTarget } from "./project-places";
import { buildSidebarShortcutModel, type SidebarShortcutModel } from "./shortcut-model";
import type { SidebarPlacementModel, SidebarProject } from "./sidebar-projects";
import { createStatusGroupsBuilder, type SidebarWorkspaceGroup } from "./status-groups";
import { useSidebarWorkspaceEntries } from "./use-workspace-entries";
import { useSidebarWorkspacesList, type SidebarWorkspacesList } from "./use-sidebar-workspaces-list";
import { noEntries, type SidebarWorkspaceEntries } from "./workspace-entries";
import { filterProjects, filterWorkspaceEntries, resolveActiveProjectFilters } from "./workspace-filters";

/**
 * All that the sidebar shows, but for what is known of each workspace: see `useSidebarEntries`. Each field stays the same
 * object for as long as nothing in it changes.
 */
export interface SidebarModel extends SidebarWorkspacesList {
  /** The projects that pass the filters. `workspacePlacements` and `projectNamesByViewKey` are of all. */
  projects: readonly SidebarProject[];
  allProjects: readonly SidebarProject[];
  /** The project filters in force. */
  resolvedProjectFilters: readonly string[];
  groupMode: SidebarGroupMode;
  /** Empty where the list is grouped by project. */
  workspaceGroups: readonly SidebarWorkspaceGroup[];
  projectIconTargets: readonly ProjectIconTarget[];
  pinnedGroups: SidebarPinnedGroups;
  collapsedProjectKeys: ReadonlySet<string>;
  shortcutModel: SidebarShortcutModel;
}

const SidebarModelContext = createContext<SidebarModel | null>(null);
const EntriesContext = createContext<StoreApi<SidebarWorkspaceEntries> | null>(null);

/** A label that no host has any more would hide everything. While a host is away, that is not certain. */
function useLabelFilterUpkeep(): void {
  const hosts = useWorkspaceLabels((state) => state.hosts);
  const saved = useHosts();
  useEffect(() => {
    const known = saved.flatMap(({ serverId }) => hosts.get(serverId) ?? []);
    // A host that has not answered since the start may be the one that has the label.
    if (known.length < saved.length || !hasAuthoritativeWorkspaceLabelCatalog(known)) return;
    const names = known.flatMap(({ labels }) => labels.map(({ name }) => name));
    getSidebarViewStore().getState().reconcileLabelFilter(names);
  }, [hosts, saved]);
}

function useFilteredWorkspaces({ projects, workspacePlacements }: SidebarPlacementModel, active: boolean) {
  const groupMode = useSidebarView((view) => view.groupMode);
  const labelFilter = useSidebarView((view) => view.labelFilter);
  const storedProjectFilters = useSidebarView((view) => view.projectFilters);
  const hasLabelFilter = hasActiveSidebarLabelFilter(labelFilter);
  const resolvedProjectFilters = useStableValue(resolveActiveProjectFilters(storedProjectFilters, projects));
  // Also read while the list is out of sight, if they decide which workspaces have which numbers.
  const entries = useSidebarWorkspaceEntries(workspacePlacements, active || groupMode === "status" || hasLabelFilter);
  const workspaceEntriesByKey = useMemo(
    () => filterWorkspaceEntries(entries, { projects: resolvedProjectFilters, labels: labelFilter.labels }),
    [entries, resolvedProjectFilters, labelFilter],
  );
  const labelledKeys = useStableValue(hasLabelFilter ? [...workspaceEntriesByKey.keys()] : null);
  const shown = useMemo(
    () => filterProjects(projects, { chosen: resolvedProjectFilters, labelledKeys }),
    [projects, resolvedProjectFilters, labelledKeys],
  );
  return { groupMode, resolvedProjectFilters, workspaceEntriesByKey, projects: shown };
}

interface Grouping {
  entries: SidebarWorkspaceEntries;
  pinTimes: PinTimes;
  projectNamesByViewKey: ReadonlyMap<string, string>;
}

function useStatusGroups({ entries, pinTimes, projectNamesByViewKey }: Grouping): readonly SidebarWorkspaceGroup[] {
  const [build] = useState(createStatusGroupsBuilder);
  return useMemo(
    () => build({ entries, pinTimes, projectNamesByViewKey }),
    [build, entries, pinTimes, projectNamesByViewKey],
  );
}

interface Drawn extends Pick<SidebarModel, "groupMode" | "workspaceGroups" | "pinnedGroups"> {
  collapsedProjectKeys: ReadonlySet<string>;
}

function useShortcutModel({ groupMode, workspaceGroups, pinnedGroups, collapsedProjectKeys }: Drawn) {
  const collapsedPinned = useSidebarSections((sections) => sections.collapsedPinned);
  const collapsedGroupKeys = useSidebarSections((sections) => sections.collapsedWorkspaceGroupKeys);
  const sections =
    groupMode === "status"
      ? workspaceGroups.map(({ key, rows }) => ({ workspaces: rows, collapsed: collapsedGroupKeys.includes(key) }))
      : pinnedGroups.unpinnedProjects.map(({ viewKey, workspaces }) => ({
          workspaces,
          collapsed: collapsedProjectKeys.has(viewKey),
        }));
  const pinned = { workspaces: pinnedGroups.pinnedChats, collapsed: collapsedPinned };
  return useStableValue(buildSidebarShortcutModel([pinned, ...sections]));
}

function useComputedModel(active: boolean): { model: SidebarModel; workspaceEntriesByKey: SidebarWorkspaceEntries } {
  const list = useSidebarWorkspacesList({ active });
  const { projects: allProjects, workspacePlacements, projectNamesByViewKey } = list;
  const { isLoading, isInitialLoad, isIncomplete } = list;
  useLabelFilterUpkeep();
  const filtered = useFilteredWorkspaces(list, active);
  const { groupMode, resolvedProjectFilters, workspaceEntriesByKey, projects } = filtered;

  const pinTimes = usePinTimes(projects);
  const pinnedWorkspaceOrder = useSidebarOrder((order) => order.pinnedWorkspaceOrder);
  const pinnedGroups = useMemo(
    () => splitPinnedSidebarGroups({ projects, pinTimes, pinnedWorkspaceOrder }),
    [projects, pinTimes, pinnedWorkspaceOrder],
  );
  const workspaceGroups = useStatusGroups({
    entries: groupMode === "status" ? workspaceEntriesByKey : noEntries,
    pinTimes,
    projectNamesByViewKey,
  });
  const projectIconTargets = useMemo(() => resolveSidebarProjectIconTargets(projects), [projects]);
  const collapsed = useSidebarSections((sections) => sections.collapsedProjectKeys);
  const collapsedProjectKeys = useMemo(() => new Set(collapsed), [collapsed]);
  const shortcutModel = useShortcutModel({ groupMode, workspaceGroups, pinnedGroups, collapsedProjectKeys });

  const model = {
    workspacePlacements,
    projectNamesByViewKey,
    isLoading,
    isInitialLoad,
    isIncomplete,
    projects,
    allProjects,
    resolvedProjectFilters,
    groupMode,
    workspaceGroups,
    projectIconTargets,
    pinnedGroups,
    collapsedProjectKeys,
    shortcutModel,
  };
  return { model, workspaceEntriesByKey };
}

interface Props {
  /** Whether the sidebar can be seen. Else only the numbers of its workspaces go on. */
  active?: boolean;
  children: ReactNode;
}

/** Works out once what the sidebar shows, for all that stands within. */
export function SidebarModelProvider({ active = true, children }: Props) {
  const { model, workspaceEntriesByKey } = useComputedModel(active);
  const [entries] = useState(() => createStore(() => workspaceEntriesByKey));
  // Before anything is painted, so that a row never lags behind its place in the list.
  useLayoutEffect(() => entries.setState(workspaceEntriesByKey, true), [entries, workspaceEntriesByKey]);
  return (
    <EntriesContext value={entries}>
      <SidebarModelContext value={model}>{children}</SidebarModelContext>
    </EntriesContext>
  );
}

function required<Value>(value: Value | null): Value {
  if (!value) throw new Error("SidebarModelProvider is required");
  return value;
}

export function useSidebarModel(): SidebarModel {
  return required(use(SidebarModelContext));
}

/**
 * What is known of the workspaces that pass the filters. One of which its host has not told yet has no entry. They change
 * with whatever an agent does, so each row selects its own and is the only one that is drawn then.
 */
export function useSidebarEntries<Selected>(select: (entries: SidebarWorkspaceEntries) => Selected): Selected {
  return useStore(required(use(EntriesContext)), select);
}

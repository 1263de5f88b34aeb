import { dequal } from "dequal";
import { useMemo } from "react";
import { applyStoredOrdering } from "@/base/stored-ordering";
import { useSessionStore } from "@/session/use-session-store";
import { createHostWorkspacesSelector } from "./host-workspaces";
import { listServerIds, type SidebarProject, type SidebarWorkspacePlacement } from "./sidebar-projects";
import { findEntryFacts } from "./workspace-entries";
import type { PendingStart } from "./workspace-entry";

/** When each pinned workspace was pinned, by workspace key, in the order of the list. */
export type PinTimes = ReadonlyMap<string, string>;

const noStarts: ReadonlyMap<string, PendingStart> = new Map();

/** The same map until a pin changes. */
export function usePinTimes(projects: readonly SidebarProject[]): PinTimes {
  const select = useMemo(() => {
    const placements = projects.flatMap(({ workspaces }) => workspaces);
    return createHostWorkspacesSelector(listServerIds(placements), (sessions): PinTimes => {
      const facts = [...findEntryFacts({ placements, sessions, pendingStarts: noStarts })];
      return new Map(
        facts.flatMap(([key, { workspace }]) => (workspace.pinnedAt ? [[key, workspace.pinnedAt] as const] : [])),
      );
    });
  }, [projects]);
  return useSessionStore(select, dequal);
}

export interface SidebarPinnedGroups {
  pinnedChats: readonly SidebarWorkspacePlacement[];
  /** The projects without their pinned workspaces; some may have none left. */
  unpinnedProjects: readonly SidebarProject[];
}

const noPlacements: readonly SidebarWorkspacePlacement[] = [];

interface Pins {
  projects: readonly SidebarProject[];
  pinTimes: PinTimes;
  /** As the person has dragged them. */
  pinnedWorkspaceOrder: readonly string[];
}

/** Takes the pinned workspaces out of their projects: those that were dragged in their order, else the latest first. */
export function splitPinnedSidebarGroups({ projects, pinTimes, pinnedWorkspaceOrder }: Pins): SidebarPinnedGroups {
  if (pinTimes.size === 0) return { pinnedChats: noPlacements, unpinnedProjects: projects };
  const isPinned = ({ workspaceKey }: SidebarWorkspacePlacement) => pinTimes.has(workspaceKey);
  const timeOf = ({ workspaceKey }: SidebarWorkspacePlacement) => pinTimes.get(workspaceKey)!;
  const pinned = projects
    .flatMap(({ workspaces }) => workspaces.filter(isPinned))
    .toSorted((one, other) => timeOf(other).localeCompare(timeOf(one)));
  return {
    pinnedChats: applyStoredOrdering({
      items: pinned,
      storedOrder: pinnedWorkspaceOrder,
      getKey: ({ workspaceKey }) => workspaceKey,
    }),
    unpinnedProjects: projects.map((project) =>
      project.workspaces.some(isPinned)
        ? { ...project, workspaces: project.workspaces.filter((place) => !isPinned(place)) }
        : project,
    ),
  };
}

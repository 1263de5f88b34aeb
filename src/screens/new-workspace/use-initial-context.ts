/*
 * Collects the hosts, their projects, the project named by the route and the one last worked in,
 * and derives from them the host for a new workspace. An automatic host is kept in state and
 * worked out again in each render, as connections and features become known. A pick stored for the
 * draft goes before it, as long as the picked host still exists.
 */
import { useMemo, useState } from "react";
import {
  hostProjectFromRoute,
  hostProjectFromWorkspace,
  resolveHostProjectCandidate,
} from "@/host-runtime/across-hosts/host-projects";
import { useHostProjects } from "@/host-runtime/across-hosts/use-projects";
import { useHostRuntimeConnectionStatuses } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { useLastWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { useWorkspace } from "@/replica/workspace/use-workspaces";
import { useHostFeatureMap } from "@/session/host-features";
import { usePickedPlace } from "./picked-places";
import { resolveNewWorkspaceAutomaticServerId, resolveNewWorkspaceInitialServerId } from "./model/resolve-server";

/** Where the screen was opened from. */
export interface NewWorkspaceRouteOrigin {
  serverId: string;
  sourceDirectory: string | undefined;
  displayName: string | undefined;
  projectId: string | undefined;
}

/**
 * All hosts with their projects, and the one that a workspace will be on: what was picked, or what suits best by now.
 * `draftKey` is that of the first message.
 */
export function useNewWorkspaceInitialContext(
  { serverId: hostInAddress, ...route }: NewWorkspaceRouteOrigin,
  draftKey: string,
) {
  const routeServerId = hostInAddress.trim();
  const allHosts = useHosts();
  const allServerIds = useMemo(() => allHosts.map(({ serverId }) => serverId), [allHosts]);
  const projects = useHostProjects(allServerIds);
  const { sourceDirectory, projectId, displayName = "" } = route;
  // Built from the route alone, so it is there before the hosts have told their projects.
  // `routeProject` below prefers the match among the loaded projects and falls back to this one.
  const candidate = useMemo(
    () =>
      hostProjectFromRoute({ serverId: routeServerId, projectId, displayName: displayName.trim(), sourceDirectory }) ??
      null,
    [routeServerId, projectId, displayName, sourceDirectory],
  );
  const routeProject = resolveHostProjectCandidate({ candidate, projects, serverId: routeServerId }) ?? candidate;

  const last = useLastWorkspaceSelection();
  const lastWorkspace = useWorkspace(last?.serverId, last?.workspaceId);
  // The remembered host may have been removed since; its project is then left out of the choice.
  const isLastKnown = last !== null && allServerIds.includes(last.serverId);
  const lastActiveProject = useMemo(
    () => (isLastKnown ? hostProjectFromWorkspace({ serverId: last.serverId, workspace: lastWorkspace }) : null),
    [isLastKnown, last, lastWorkspace],
  );

  // Both resolvers get the same facts. The two hooks in this literal run in each render, which
  // keeps React's order of hooks.
  const choice = {
    allServerIds,
    routeServerId,
    lastActiveProject,
    projects,
    hostConnectionStatusByServerId: useHostRuntimeConnectionStatuses(allServerIds),
    workspaceMultiplicityByServerId: useHostFeatureMap(allServerIds, "workspaceMultiplicity"),
  };
  const initial = resolveNewWorkspaceInitialServerId(choice);
  // `initial` counts as the state only in the first render; later values reach it through the
  // comparison below.
  const [automatic, setAutomatic] = useState(initial);
  const next = resolveNewWorkspaceAutomaticServerId({ ...choice, currentServerId: automatic, nextServerId: initial });
  // Setting state while rendering makes React render again at once, and the condition ends that as
  // soon as both agree. The rest of this render already uses `next`, not the outdated state.
  if (next !== automatic) setAutomatic(next);

  // It stays underneath a pick, and takes over when the picked host is removed.
  const { place, pick } = usePickedPlace(draftKey, JSON.stringify([routeServerId, candidate?.viewKey ?? ""]));
  const { serverId: picked, projectViewKey: pickedProjectViewKey } = place;
  // With hosts "a" and "b", a pick of "b" gives "b"; once "b" is removed, `next` is used, though
  // the pick itself is not erased here.
  const selectedServerId = picked !== undefined && allServerIds.includes(picked) ? picked : next;
  return {
    allHosts,
    projects,
    selectedServerId,
    handleSelectHost: (serverId: string) => pick({ serverId }),
    pickedProjectViewKey,
    keepPickedProject: (projectViewKey: string) => pick({ projectViewKey }),
    routeProject,
    routeProjectViewKey: candidate?.viewKey ?? null,
    lastActiveProject,
  };
}

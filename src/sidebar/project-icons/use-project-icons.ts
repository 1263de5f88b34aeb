import { useQueries } from "@tanstack/react-query";
import { useMemo } from "react";
import { isHostRuntimeConnected } from "@/host-runtime/connection/host-runtime-snapshot";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostValues } from "@/host-runtime/use-host-runtime";
import type { ProjectIconPayload } from "@/protocol/project-records";
import { projectIconCache } from "@/replica/projects/project-icon-cache";
import { useHostFeatureAvailabilityMap } from "@/session/host-features";
import type { ProjectIconTarget } from "../model/project-places";
import { toIconDataUri } from "./project-icon-data-uri";

const selectDataUri = (icon: ProjectIconPayload | null) => icon && toIconDataUri(icon);

/** The same project of one host is asked for once, however many views show it. */
const keyOf = ({ serverId, projectId }: ProjectIconTarget) => JSON.stringify([serverId, projectId]);

/** Each project's icon as an address that images take, by view key; null where there is none, or not yet. */
export function useProjectIcons(targets: readonly ProjectIconTarget[]): ReadonlyMap<string, string | null> {
  const serverIds = useMemo(() => [...new Set(targets.map(({ serverId }) => serverId))], [targets]);
  const byProject = useHostFeatureAvailabilityMap(serverIds, "projectCustomIcon");
  const connected = useHostValues(serverIds, isHostRuntimeConnected);
  const wanted = useMemo(() => new Map(targets.map((target) => [keyOf(target), target])), [targets]);
  const queries = useMemo(
    () =>
      Array.from(wanted.values(), (target) => {
        const { serverId } = target;
        const getClient = () => getHostRuntimeStore().getSnapshot(serverId)?.client ?? null;
        const isConnected = connected[serverIds.indexOf(serverId)] ?? false;
        return {
          ...projectIconCache.query(target, byProject.get(serverId) ?? null, getClient, isConnected),
          select: selectDataUri,
        };
      }),
    [wanted, serverIds, byProject, connected],
  );
  const icons = useQueries({ queries, combine: combineIcons });
  return useMemo(() => {
    const byKey = new Map([...wanted.keys()].map((key, index) => [key, icons[index] ?? null]));
    return new Map(targets.map((target) => [target.projectViewKey, byKey.get(keyOf(target)) ?? null]));
  }, [targets, wanted, icons]);
}

/** The cache gives the same list again for as long as no icon changes. */
const combineIcons = (results: readonly { data: string | null | undefined }[]) =>
  results.map(({ data }) => data ?? null);

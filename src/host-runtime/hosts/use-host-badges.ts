import { useMemo } from "react";
import { useLocalDaemonServerIdState } from "../desktop-daemon/use-local-daemon-server-id";
import { useHosts } from "../use-hosts";
import { selectHostBadges, type HostBadgeModel } from "./host-appearance";

/** The badges that tell hosts apart, by server id; none while not enabled. The same map until one of them changes. */
export function useHostBadges({ enabled }: { enabled: boolean }): ReadonlyMap<string, HostBadgeModel> {
  const hosts = useHosts();
  const local = useLocalDaemonServerIdState();
  const localServerId = local.status === "resolved" ? local.serverId : null;
  const localHostResolutionPending = local.status !== "resolved";
  return useMemo(
    () => selectHostBadges({ hosts, localServerId, localHostResolutionPending, enabled }),
    [hosts, localServerId, localHostResolutionPending, enabled],
  );
}

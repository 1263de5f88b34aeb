import type { DaemonClient } from "@/client/daemon-client";
import { isHostRuntimeConnected } from "@/host-runtime/connection/host-runtime-snapshot";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";

type Found = { client: DaemonClient; problem?: undefined } | { client: null; problem: "unavailable" | "offline" };

/** The client of a host that can be reached at this very moment, or what is in the way. */
export function findOnlineClient(serverId: string): Found {
  const snapshot = getHostRuntimeStore().getSnapshot(serverId);
  if (!snapshot?.client) return { client: null, problem: "unavailable" };
  return isHostRuntimeConnected(snapshot) ? { client: snapshot.client } : { client: null, problem: "offline" };
}

import type { DaemonClient } from "@/client/daemon-client";
import { getHostRuntimeStore } from "../store/get-host-runtime-store";

/** Whether the app has only just started, and does not know yet how to reach the host. */
export function isLookedFor(serverId: string): boolean {
  const snapshot = getHostRuntimeStore().getSnapshot(serverId);
  return snapshot?.connectionStatus === "connecting" && !snapshot.client;
}

/** Resolves once the first search for the host is over: with its client, or with null when it was not found. */
export function whenFound(serverId: string): Promise<DaemonClient | null> {
  const store = getHostRuntimeStore();
  return new Promise((resolve) => {
    const stop = store.subscribe(serverId, look);
    function look() {
      if (isLookedFor(serverId)) return;
      stop();
      resolve(store.getSnapshot(serverId)?.client ?? null);
    }
    look();
  });
}

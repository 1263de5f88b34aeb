import { useSyncExternalStore } from "react";
import { isHostRuntimeConnected } from "@/host-runtime/connection/host-runtime-snapshot";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";

/** The host, of these, that has been online for the longest time. Draws again only when it is another one. */
export function useAnyHostOnline(serverIds: readonly string[]): string | null {
  const store = getHostRuntimeStore();
  return useSyncExternalStore(
    (listener) => store.subscribeAll(listener),
    () => {
      let earliest: { serverId: string; since: string } | null = null;
      for (const serverId of serverIds) {
        const snapshot = store.getSnapshot(serverId);
        const since = isHostRuntimeConnected(snapshot) ? snapshot?.lastOnlineAt : null;
        if (since && (!earliest || since < earliest.since)) earliest = { serverId, since };
      }
      return earliest && earliest.serverId;
    },
  );
}

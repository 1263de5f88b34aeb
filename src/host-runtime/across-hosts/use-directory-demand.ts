import { useEffect } from "react";
import { getHostRuntimeStore } from "../store/get-host-runtime-store";

/** Keeps the directories of these hosts fresh for as long as the component is there. */
export function useDirectoryDemand(serverIds: readonly string[]): void {
  useEffect(() => {
    const store = getHostRuntimeStore();
    const releases = serverIds.map((serverId) => store.acquireDirectoryDemand(serverId));
    // The next list may hold the same hosts: they are not let go of before it is taken.
    return () => void Promise.resolve().then(() => releases.forEach((release) => release()));
  }, [serverIds]);
}

/** Hosts that cannot be reached say so in their own state. */
export function refreshDirectories(serverIds: readonly string[]): void {
  const store = getHostRuntimeStore();
  for (const serverId of serverIds) store.refreshDirectories(serverId).catch(() => {});
}

import { useSyncExternalStore } from "react";
import { useCommandCenterRegistry } from "./command-center-provider";
import type { CommandCenterSnapshot } from "./command-center-registry";

/** What can be run at the moment, anywhere in the app. */
export function useCommandCenterContributions(): CommandCenterSnapshot {
  const { subscribe, getSnapshot } = useCommandCenterRegistry();
  return useSyncExternalStore(subscribe, getSnapshot);
}

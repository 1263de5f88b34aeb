import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { getWorkspaceLayoutStore } from "./get-layout-store.ts";
import type { WorkspaceLayoutStoreState } from "./layout-store.ts";

export function useWorkspaceLayoutStore<Slice>(select: (state: WorkspaceLayoutStoreState) => Slice): Slice {
  return useStore(getWorkspaceLayoutStore(), select);
}

/** Whether the layouts have been read. Before that, a tab would be opened without regard to those that are there. */
export function useWorkspaceLayoutStoreHydrated(): boolean {
  const { kept } = getWorkspaceLayoutStore();
  const [isReady, setIsReady] = useState(() => kept?.isReady() ?? true);
  useEffect(() => {
    let isWaiting = true;
    void kept?.ready.then(() => isWaiting && setIsReady(true));
    return () => void (isWaiting = false);
  }, [kept]);
  return isReady;
}

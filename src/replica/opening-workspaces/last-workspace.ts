/*
 * Holds the app's one store of the last workspace, kept in the device's key-value store, and
 * offers it to plain code and to React. The screen feeds it: the address is parsed into a
 * selection, which an effect then remembers.
 */
import { useGlobalSearchParams, usePathname } from "expo-router";
import { useEffect, useMemo, useSyncExternalStore } from "react";
import { keyValueStore } from "@/device/key-value-store";
import { parseActiveWorkspaceSelection } from "./active-workspace-selection";
import {
  LAST_WORKSPACE_SELECTION_STORAGE_KEY as key,
  createLastWorkspaceSelectionStore,
  type LastWorkspaceSelection,
} from "./last-workspace-selection";

const lastWorkspace = createLastWorkspaceSelectionStore({
  read: () => keyValueStore.getItem(key),
  write: (text) => keyValueStore.setItem(key, text),
  clear: () => keyValueStore.removeItem(key),
});

/**
 * These can be passed around without their store because they are arrow fields, bound to the
 * instance.
 */
export const hydrateLastWorkspaceSelection = lastWorkspace.hydrate;
export const getLastWorkspaceSelection = lastWorkspace.getSelection;
export const rememberLastWorkspace = lastWorkspace.remember;

export function useLastWorkspaceSelection(): LastWorkspaceSelection | null {
  return useSyncExternalStore(lastWorkspace.subscribe, lastWorkspace.getSelection);
}

export function useIsLastWorkspaceSelectionHydrated(): boolean {
  // Hydration notifies the same listeners as a choice does, so one subscription serves both hooks.
  return useSyncExternalStore(lastWorkspace.subscribe, lastWorkspace.isHydrated);
}

/** The workspace on screen, which is remembered as the last one. */
export function useActiveWorkspaceSelection(): LastWorkspaceSelection | null {
  const pathname = usePathname();
  const { serverId, workspaceId } = useGlobalSearchParams<{ serverId?: string; workspaceId?: string }>();
  // Keeps the same object while the address stays the same, so the effect below runs only when it
  // changes.
  const selection = useMemo(
    () => parseActiveWorkspaceSelection({ pathname, params: { serverId, workspaceId } }),
    [pathname, serverId, workspaceId],
  );
  useEffect(() => {
    // A page without a workspace leaves the remembered one alone, so there is still a place to
    // return to.
    if (selection) lastWorkspace.remember(selection);
  }, [selection]);
  return selection;
}

/*
 * Hooks that read the app's one setup store, through a selector of the caller's own or for a
 * single workspace, where undefined means that nothing is known of its setup.
 */
import { useStoreWhileActive } from "@/device/panel-activity";
import type { WorkspacePlace } from "../workspace-identity.ts";
import { buildWorkspaceKey } from "../workspace-identity.ts";
import { workspaceSetupStore, type KnownWorkspaceSetup, type WorkspaceSetupStore } from "./setup-store.ts";

export function useWorkspaceSetupStore<Slice>(select: (state: WorkspaceSetupStore) => Slice): Slice {
  return useStoreWhileActive(workspaceSetupStore, select);
}

export function useKnownWorkspaceSetup(place: WorkspacePlace): KnownWorkspaceSetup | undefined {
  return useWorkspaceSetupStore(({ snapshots }) => snapshots.get(buildWorkspaceKey(place)));
}

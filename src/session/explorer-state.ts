import type { FileExplorerDirectory } from "../protocol/file-messages.ts";
import { normalizeWorkspaceOpaqueId } from "./workspace-identity.ts";

/** A listing that was asked for. Each one is an object of its own, by which its answer is recognised. */
export interface PendingListing {
  path: string;
}

/** What the file explorer of one workspace holds. Paths are relative to the workspace's root, which is ".". */
export interface ExplorerState {
  /** The last listing of each directory. */
  directories: ReadonlyMap<string, FileExplorerDirectory>;
  /** In the order in which they were asked for. */
  pendingListings: readonly PendingListing[];
  lastError: string | null;
  currentPath: string;
  /** The directories gone to, in order. */
  history: readonly string[];
  lastVisitedPath: string;
  selectedEntryPath: string | null;
}

export const initialExplorerState: ExplorerState = {
  directories: new Map(),
  pendingListings: [],
  lastError: null,
  currentPath: ".",
  history: ["."],
  lastVisitedPath: ".",
  selectedEntryPath: null,
};

export function isListingPending({ pendingListings }: ExplorerState, path: string): boolean {
  return pendingListings.some((pending) => pending.path === path);
}

export interface ExplorerPlace {
  workspaceId?: string | null | undefined;
  workspaceRoot?: string | null | undefined;
}

/** Under which a host's session holds the state. Null where there is no workspace to explore. */
export function buildWorkspaceExplorerStateKey({ workspaceId, workspaceRoot }: ExplorerPlace): string | null {
  const id = normalizeWorkspaceOpaqueId(workspaceId);
  if (id) return `workspace:${id}`;
  const root = workspaceRoot?.trim();
  return root ? `root:${root}` : null;
}

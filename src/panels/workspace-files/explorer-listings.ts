import { dequal } from "dequal";
import type { FileExplorerDirectory } from "@/protocol/file-messages";
import type { ExplorerState, PendingListing } from "@/session/explorer-state";
import { isExplorerPathWithin } from "./explorer-paths";

export function withPendingListing(state: ExplorerState, pending: PendingListing): ExplorerState {
  return { ...state, pendingListings: [...state.pendingListings, pending] };
}

export function withoutPendingListing(state: ExplorerState, pending: PendingListing): ExplorerState {
  return { ...state, pendingListings: state.pendingListings.filter((other) => other !== pending) };
}

export function withVisitedDirectory(
  state: ExplorerState,
  path: string,
  { isRecorded }: { isRecorded: boolean },
): ExplorerState {
  const isNew = isRecorded && state.history.at(-1) !== path;
  const history = isNew ? [...state.history, path] : state.history;
  return { ...state, currentPath: path, lastVisitedPath: path, history };
}

/**
 * Takes over what the host answered, unless a later request for the same directory has had its answer already. What is
 * known of folders that are gone goes with them: one of the same name must not show their files.
 */
export function withListing(
  state: ExplorerState,
  pending: PendingListing,
  listing: FileExplorerDirectory,
): ExplorerState {
  const index = state.pendingListings.indexOf(pending);
  if (index === -1) return state;
  const pendingListings = state.pendingListings.filter((other, place) => place > index || other.path !== pending.path);
  const held = state.directories.get(listing.path);
  if (dequal(held, listing)) return { ...state, pendingListings };

  const folders = new Set(listing.entries.flatMap(({ kind, path }) => (kind === "directory" ? path : [])));
  const gone = held?.entries.filter(({ kind, path }) => kind === "directory" && !folders.has(path)) ?? [];
  const kept = [...state.directories].filter(([path]) => !gone.some((entry) => isExplorerPathWithin(path, entry.path)));
  return { ...state, pendingListings, directories: new Map(kept).set(listing.path, listing) };
}

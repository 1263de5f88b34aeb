import { getPanelStore, type PanelStore } from "@/panels/panel-state/panel-store";
import type { FileExplorerActions } from "@/panels/workspace-files/file-explorer-actions";
import type { FileExplorerDirectory, FileExplorerEntry } from "@/protocol/file-messages";
import { filterVisibleExplorerEntries, isHiddenExplorerPath } from "./explorer-tree";

/** So many levels below the root are opened again; what lies deeper is closed. */
export const MAX_AUTO_EXPANDED_DIRECTORY_DEPTH = 5;

type Paths = ReadonlySet<string>;
type RequestListing = FileExplorerActions["requestDirectoryListing"];
type ListDirectory = (path: string) => Promise<FileExplorerDirectory | null>;
type SetExpandedPaths = PanelStore["setExpandedPathsForWorkspace"];

/** The person stays where they are. */
const inPlace = { setCurrentPath: false, recordHistory: false };
/** The folder was not asked for just now: when it can't be listed, the tree shows no error. */
export const inBackground = { ...inPlace, isBackground: true };

export function setExpandedDirectoryPath({
  currentExpandedPaths,
  directoryPath,
  expanded,
}: {
  currentExpandedPaths: readonly string[];
  directoryPath: string;
  expanded: boolean;
}): string[] {
  const paths = new Set(currentExpandedPaths);
  if (expanded) paths.add(directoryPath);
  else paths.delete(directoryPath);
  return [...paths];
}

/** For what lies within a folder that has a new path. */
export function replaceExplorerPathPrefix(path: string, oldPrefix: string, newPrefix: string): string {
  return newPrefix + path.slice(oldPrefix.length);
}

/** Opens or closes a folder. What is open in it stays so, and shows again with it. */
export function toggleDirectory({
  entry,
  workspaceStateKey,
  expandedPaths,
  directories,
  requestDirectoryListing,
  setExpandedPathsForWorkspace,
}: {
  entry: Pick<FileExplorerEntry, "path">;
  workspaceStateKey: string | null;
  expandedPaths: Paths;
  directories: ReadonlyMap<string, FileExplorerDirectory>;
  requestDirectoryListing: RequestListing;
  setExpandedPathsForWorkspace: SetExpandedPaths;
}): void {
  if (workspaceStateKey === null) return;
  const { path: directoryPath } = entry;
  const expanded = !expandedPaths.has(directoryPath);
  setExpandedPathsForWorkspace(workspaceStateKey, (currentExpandedPaths) =>
    setExpandedDirectoryPath({ currentExpandedPaths, directoryPath, expanded }),
  );
  if (expanded && !directories.has(directoryPath)) void requestDirectoryListing(directoryPath, inPlace);
}

interface Restore {
  rootDirectory: FileExplorerDirectory;
  persistedExpandedPaths: Paths;
  requestDirectoryListing: ListDirectory;
}

/** Lists what was open, level by level, as far as it is still there. Gives the paths that are open again. */
export async function restoreExpandedDirectories({
  rootDirectory,
  persistedExpandedPaths,
  showHiddenFiles,
  requestDirectoryListing,
}: Restore & { showHiddenFiles: boolean }): Promise<string[]> {
  const restored = new Set(["."]);
  let level = [rootDirectory];
  for (let depth = 1; depth <= MAX_AUTO_EXPANDED_DIRECTORY_DEPTH; depth += 1) {
    const found = level
      .flatMap(({ entries }) => filterVisibleExplorerEntries(entries, showHiddenFiles))
      .filter(({ kind, path }) => kind === "directory" && persistedExpandedPaths.has(path) && !restored.has(path));
    if (found.length === 0) break;
    // Each level needs the one above it.
    // oxlint-disable-next-line no-await-in-loop
    const listings = await Promise.all(found.map(({ path }) => requestDirectoryListing(path)));
    level = listings.filter((listing) => listing !== null);
    for (const { path } of level) restored.add(path);
  }
  return [...restored];
}

/** `showHiddenFiles` shows them at once; the folders that were open among them follow. */
export async function showHiddenFilesAndRestoreExpandedDirectories({
  showHiddenFiles,
  ...restore
}: Restore & { showHiddenFiles: () => void }): Promise<string[]> {
  showHiddenFiles();
  return restoreExpandedDirectories({ ...restore, showHiddenFiles: true });
}

/** What is open after a restore. What the person has opened and closed since it began wins. */
export function reconcileRestoredExpandedPaths({
  persistedExpandedPaths,
  currentExpandedPaths,
  restoredExpandedPaths,
}: {
  /** What was open when the restore began. */
  persistedExpandedPaths: Paths;
  currentExpandedPaths: Paths;
  restoredExpandedPaths: readonly string[];
}): string[] {
  const isClosed = (path: string) => persistedExpandedPaths.has(path) && !currentExpandedPaths.has(path);
  const opened = [...currentExpandedPaths].filter((path) => !persistedExpandedPaths.has(path));
  return [...new Set([...restoredExpandedPaths.filter((path) => !isClosed(path)), ...opened])];
}

/** Lists the root and what was open below it, once. After a failure it can be called again. */
export async function initializeExplorer({
  hasWorkspaceScope,
  hasInitializedRef,
  workspaceStateKey,
  persistedExpandedPaths,
  showHiddenFiles,
  requestDirectoryListing,
  isHostOnline,
  setExpandedPathsForWorkspace,
}: {
  hasWorkspaceScope: boolean;
  hasInitializedRef: { current: boolean };
  workspaceStateKey: string | null;
  persistedExpandedPaths: Paths;
  showHiddenFiles: boolean;
  requestDirectoryListing: RequestListing;
  isHostOnline: () => boolean;
  setExpandedPathsForWorkspace: SetExpandedPaths;
}): Promise<void> {
  if (!hasWorkspaceScope || hasInitializedRef.current) return;
  hasInitializedRef.current = true;
  const rootDirectory = await requestDirectoryListing(".", inPlace);
  if (!rootDirectory) {
    hasInitializedRef.current = false;
    return;
  }
  if (workspaceStateKey === null) return;
  const restored = await restoreExpandedDirectories({
    rootDirectory,
    persistedExpandedPaths,
    showHiddenFiles,
    requestDirectoryListing: (path) => requestDirectoryListing(path, inBackground),
  });
  // A line that was lost meanwhile says nothing about the folders: they stay open, and are listed when it is back.
  if (!isHostOnline()) {
    hasInitializedRef.current = false;
    return;
  }
  // They are opened again when hidden files are shown.
  const hidden = showHiddenFiles ? [] : [...persistedExpandedPaths].filter(isHiddenExplorerPath);
  setExpandedPathsForWorkspace(workspaceStateKey, (current) =>
    reconcileRestoredExpandedPaths({
      persistedExpandedPaths,
      currentExpandedPaths: new Set(current),
      restoredExpandedPaths: [...restored, ...hidden],
    }),
  );
}

/** Lists the root and the open folders again. One of these may be gone by now. */
export async function refreshExplorerDirectories({
  hasWorkspaceScope,
  expandedPaths,
  requestDirectoryListing,
}: {
  hasWorkspaceScope: boolean;
  expandedPaths: Paths;
  requestDirectoryListing: RequestListing;
}): Promise<null> {
  if (!hasWorkspaceScope) return null;
  const { explorerShowHiddenFiles } = getPanelStore().getState();
  const shown = [...expandedPaths].filter((path) => explorerShowHiddenFiles || !isHiddenExplorerPath(path));
  await Promise.all(
    [...new Set([".", ...shown])].map((path) => requestDirectoryListing(path, path === "." ? inPlace : inBackground)),
  );
  return null;
}

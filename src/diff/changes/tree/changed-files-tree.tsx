/*
 * Builds the folder tree from the changed files, flattens it to the rows that are visible, and
 * gives them to a list in runs of several rows. The selected path lives here, while the folded
 * folders belong to the parent, which gets a whole new list of paths with each change. Handlers go
 * down once for all rows and take a path, so that the memoized rows below can keep what they have
 * drawn.
 */
import { useState } from "react";
import { StyleSheet } from "react-native-unistyles";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import {
  buildDiffTree,
  collectDirPaths,
  compressSingleChildChains,
  flattenDiffTree,
  type DiffTreeRow,
} from "@/replica/server-data/diff-tree";
import { useScrollKit } from "@/ui/sheets/scroll-kit";
import { useStableEvent } from "@/ui/use-stable-event";
import { useStableValue } from "@/ui/use-stable-value";
import type { FileHeaderActions, WorkspaceFileDragScope } from "../../file-header/file-header-actions";
import { ChangedFileRows } from "./changed-file-rows";
import { collapseFolderDeep, toggleFolder } from "./collapsed-folders";

export interface ChangedFilesTreeProps {
  files: readonly CheckoutDiffFile[];
  actions: FileHeaderActions;
  workspaceFileDragScope?: WorkspaceFileDragScope | undefined;
  onSelectFile: (path: string) => void;
  collapsedFolderPaths: readonly string[];
  onCollapsedFolderPathsChange: (paths: string[]) => void;
}

/** So many rows are one item of the list: half of what a view shows. */
const ROWS_IN_ITEM = 12;

/** The files that have changed, in their folders. */
export function ChangedFilesTree(props: ChangedFilesTreeProps) {
  const { files, collapsedFolderPaths, onCollapsedFolderPathsChange } = props;
  const { FlatList } = useScrollKit();
  // One path for folders and files alike, so at most one path is selected across all runs.
  const [selectedPath, setSelectedPath] = useState<string | null>(null);
  // Chains are joined before flattening, so a chain of folders that hold nothing but the next one
  // takes one row and folds as one.
  const tree = compressSingleChildChains(buildDiffTree(files));
  const collapsed = new Set(useStableValue(collapsedFolderPaths));
  const rows = flattenDiffTree(tree, collapsed);
  const items: DiffTreeRow[][] = [];
  // With 30 rows this makes items of 12, 12 and 6; without rows there is no item at all.
  for (let start = 0; start < rows.length; start += ROWS_IN_ITEM) items.push(rows.slice(start, start + ROWS_IN_ITEM));

  const actions = useStableValue(props.actions);
  const workspaceFileDragScope = useStableValue(props.workspaceFileDragScope);
  const selectFile = useStableEvent(props.onSelectFile);
  const toggle = useStableEvent((dirPath: string) =>
    onCollapsedFolderPathsChange(toggleFolder(collapsedFolderPaths, dirPath)),
  );
  // Folder paths come from the same joined tree that the rows are made from, so the paths that are
  // stored match rows that can be shown.
  const collapseDeep = useStableEvent((dirPath: string) =>
    onCollapsedFolderPathsChange(collapseFolderDeep(collapsedFolderPaths, dirPath, collectDirPaths(tree))),
  );
  /** Of a file that has moved into the folder, nothing would be left otherwise. */
  const revertFolder = useStableEvent((dirPath: string) => {
    // The slash keeps "library/other.ts" out when the folder is "lib".
    const moved = files.filter(({ path }) => path.startsWith(`${dirPath}/`));
    // A file without an old path adds nothing, as `flatMap` drops the empty array. With
    // "lib/moved.ts" that was "src/old.ts", the call is `onRevert("lib", "src/old.ts")`.
    props.actions.onRevert?.(dirPath, ...moved.flatMap(({ oldPath }) => oldPath ?? []));
  });

  // The selection is not part of `data`, so the list has to be told of it through `extraData` to
  // draw its items again. Items are keyed by index, as a run has no identity of its own. Folders
  // are offered a revert only when the actions have one.
  return (
    <FlatList
      testID="changes-file-tree"
      data={items}
      extraData={selectedPath}
      keyExtractor={(_, index) => String(index)}
      initialNumToRender={3}
      keyboardShouldPersistTaps="handled"
      style={styles.list}
      contentContainerStyle={styles.content}
      renderItem={({ item }) => (
        <ChangedFileRows
          rows={item}
          actions={actions}
          workspaceFileDragScope={workspaceFileDragScope}
          collapsed={collapsed}
          selectedPath={selectedPath}
          onSelect={setSelectedPath}
          onSelectFile={selectFile}
          onToggleFolder={toggle}
          onCollapseFolder={collapseDeep}
          onRevertFolder={actions.onRevert && revertFolder}
        />
      )}
    />
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  list: { flex: 1 },
  content: { paddingBottom: spacing[8] },
}));

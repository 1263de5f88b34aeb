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
import { FileHeader } from "../../file-header/file-header";
import type { FileHeaderActions, WorkspaceFileDragScope } from "../../file-header/file-header-actions";
import { collapseFolderDeep, toggleFolder } from "./collapsed-folders";
import { DiffFolderRow } from "./diff-folder-row";

export interface ChangedFilesTreeProps {
  files: readonly CheckoutDiffFile[];
  actions: FileHeaderActions;
  workspaceFileDragScope?: WorkspaceFileDragScope | undefined;
  onSelectFile: (path: string) => void;
  collapsedFolderPaths: readonly string[];
  onCollapsedFolderPathsChange: (paths: string[]) => void;
}

const keyOf = (row: DiffTreeRow) => (row.kind === "folder" ? `folder-${row.dirPath}` : `file-${row.file.path}`);

/** The files that have changed, in their folders. */
export function ChangedFilesTree({
  files,
  actions,
  workspaceFileDragScope,
  onSelectFile,
  collapsedFolderPaths,
  onCollapsedFolderPathsChange,
}: ChangedFilesTreeProps) {
  const { FlatList } = useScrollKit();
  const [selectedPath, setSelectedPath] = useState<string | null>(null);
  const tree = compressSingleChildChains(buildDiffTree(files));
  const collapsed = new Set(collapsedFolderPaths);
  const rows = flattenDiffTree(tree, collapsed);
  const toggle = (dirPath: string) => onCollapsedFolderPathsChange(toggleFolder(collapsedFolderPaths, dirPath));
  const collapseDeep = (dirPath: string) =>
    onCollapsedFolderPathsChange(collapseFolderDeep(collapsedFolderPaths, dirPath, collectDirPaths(tree)));
  const { onCopyPath, onCopyRelativePath, onReveal, revealTargetName, onDuplicate, onRevert } = actions;
  const folderActions = { onCopyPath, onCopyRelativePath, onReveal, revealTargetName, onDuplicate, onRevert };

  return (
    <FlatList
      testID="changes-file-tree"
      data={rows}
      extraData={selectedPath}
      keyExtractor={keyOf}
      initialNumToRender={30}
      keyboardShouldPersistTaps="handled"
      style={styles.list}
      contentContainerStyle={styles.content}
      renderItem={({ item: row }) =>
        row.kind === "folder" ? (
          <DiffFolderRow
            {...folderActions}
            dirPath={row.dirPath}
            displayName={row.displayName}
            depth={row.depth}
            collapsed={collapsed.has(row.dirPath)}
            isSelected={selectedPath === row.dirPath}
            additions={row.additions}
            deletions={row.deletions}
            onToggle={toggle}
            onCollapse={collapseDeep}
            onSelect={setSelectedPath}
            testID={`diff-folder-${row.dirPath}`}
          />
        ) : (
          <FileHeader
            {...actions}
            file={row.file}
            bodyVisible={false}
            showsBodyState={false}
            showDir={false}
            depth={row.depth}
            isSelected={selectedPath === row.file.path}
            onSelect={setSelectedPath}
            onActivate={onSelectFile}
            workspaceFileDragScope={workspaceFileDragScope}
            testID={`diff-tree-file-${row.fileIndex}`}
          />
        )
      }
    />
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  list: { flex: 1 },
  content: { paddingBottom: spacing[8] },
}));

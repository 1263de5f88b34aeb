/*
 * Draws a run of tree rows, each as a folder row or a file header, and skips the work when nothing
 * in them has changed. The memo comparison looks into the rows one level deep and takes the other
 * props by identity, so callers have to pass the same handlers and sets for as long as these mean
 * the same. Presses go up as paths, and no state is kept here.
 */
import { memo } from "react";
import type { DiffTreeRow } from "@/replica/server-data/diff-tree";
import { FileHeader } from "../../file-header/file-header";
import type { FileHeaderActions, WorkspaceFileDragScope } from "../../file-header/file-header-actions";
import { DiffFolderRow } from "./diff-folder-row";

interface Props {
  rows: readonly DiffTreeRow[];
  actions: FileHeaderActions;
  workspaceFileDragScope?: WorkspaceFileDragScope | undefined;
  /**
   * Compared by identity: a new Set redraws the rows even when it holds the same paths.
   */
  collapsed: ReadonlySet<string>;
  selectedPath: string | null;
  onSelect: (path: string) => void;
  onSelectFile: (path: string) => void;
  onToggleFolder: (dirPath: string) => void;
  onCollapseFolder: (dirPath: string) => void;
  onRevertFolder: ((dirPath: string) => void) | undefined;
}

/** Some rows of the tree that are drawn together: a list has much to do for each of its items whenever anything changes. */
export const ChangedFileRows = memo(function ChangedFileRows({ rows, actions, ...props }: Props) {
  const { collapsed, selectedPath, onSelect } = props;
  const { onCopyPath, onCopyRelativePath, onReveal, revealTargetName, onDuplicate } = actions;
  // Folders get this in place of `actions.onRevert`, which goes to the file rows as it is. When
  // undefined, folders offer no revert.
  const onRevert = props.onRevertFolder;
  const folderActions = { onCopyPath, onCopyRelativePath, onReveal, revealTargetName, onDuplicate, onRevert };
  // The key prefixes keep a folder and a file of the same path apart, as when a deleted file "a"
  // gives way to a folder "a" with files in it.
  return rows.map((row) =>
    row.kind === "folder" ? (
      <DiffFolderRow
        key={`folder-${row.dirPath}`}
        {...folderActions}
        dirPath={row.dirPath}
        displayName={row.displayName}
        depth={row.depth}
        collapsed={collapsed.has(row.dirPath)}
        isSelected={selectedPath === row.dirPath}
        additions={row.additions}
        deletions={row.deletions}
        onToggle={props.onToggleFolder}
        onCollapse={props.onCollapseFolder}
        onSelect={onSelect}
        testID={`diff-folder-${row.dirPath}`}
      />
    ) : (
      <FileHeader
        key={`file-${row.file.path}`}
        {...actions}
        file={row.file}
        bodyVisible={false}
        showsBodyState={false}
        showDir={false}
        depth={row.depth}
        isSelected={selectedPath === row.file.path}
        onSelect={onSelect}
        onActivate={props.onSelectFile}
        workspaceFileDragScope={props.workspaceFileDragScope}
        testID={`diff-tree-file-${row.fileIndex}`}
      />
    ),
  );
}, isSame);

/**
 * Rows are taken out of the props because their array is new after each flattening and would never
 * match. Lengths are compared before the rows, so `after[at]` exists for each index. If one
 * folder's additions go from 3 to 4, only the run that holds it is drawn again; a file row counts
 * as the same only while its `file` is the same object.
 */
function isSame({ rows: before, ...one }: Props, { rows: after, ...other }: Props): boolean {
  return (
    isSameRecord(one, other) &&
    before.length === after.length &&
    before.every((row, at) => isSameRecord(row, after[at]!))
  );
}

/** The tree makes new rows for the same files. */
function isSameRecord(one: object, other: object): boolean {
  const [before, after] = [new Map(Object.entries(one)), Object.entries(other)];
  return before.size === after.length && after.every(([key, value]) => before.get(key) === value);
}

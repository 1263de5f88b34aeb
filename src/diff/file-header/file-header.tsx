/*
 * Draws the row that names a changed file, either as the header above its changes or as a row in a
 * tree of files. `FileHeader` chooses the frame and handles presses, `HeaderContent` fills it, and
 * `FileHeaderMenu` binds the caller's actions to the file's path. All three work from the same
 * props and hold no state of their own, so folding and selection belong to the caller. Without
 * `interactive` the same content stands in a plain view, with neither press handlers nor menu.
 */
import { memo } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isNative, isWeb } from "@/device/platform";
import { useWorkspaceFileDragSource } from "@/panels/workspace-files/use-workspace-file-drag-source";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import {
  DIFF_FILE_HEADER_CONTENT_HEIGHT,
  DIFF_FILE_HEADER_HEIGHT,
  DIFF_FILE_HEADER_LEFT,
  DIFF_FILE_HEADER_RIGHT,
  DIFF_FILE_HEADER_TEXT_GAP,
  diffFileChangeKind,
  directorySuffix,
  fileNameForPath,
} from "@/ui/diff-stat/diff-file-header";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { MaterialFileIcon } from "@/ui/file-icons/material-file-icon";
import { FileActionsContextMenuContent } from "@/ui/file-actions/file-actions-menu";
import { ContextMenu, ContextMenuTrigger } from "@/ui/menu/context-menu";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { WORKSPACE_TREE_ICON_LABEL_GAP, WORKSPACE_TREE_ICON_SIZE } from "@/ui/tree-row/tree-row-metrics";
import { TreeRowName } from "@/ui/tree-row/tree-row-name";
import { treeRowStyle } from "@/ui/tree-row/tree-row-style";
import { FileChangeIcon } from "./file-change-icon";
import type { FileHeaderActions, WorkspaceFileDragScope } from "./file-header-actions";

export interface FileHeaderProps extends FileHeaderActions {
  file: CheckoutDiffFile;
  /** Whether the file's changes are unfolded below. */
  bodyVisible: boolean;
  /** False for a row in a tree of files, which has no body. */
  showsBodyState?: boolean;
  /**
   * Changes the look of tree rows only. Above a file's changes it reaches nothing but
   * `aria-selected`, and that on native.
   */
  isSelected?: boolean;
  /** In the tree. */
  depth?: number;
  /** False shows the file's icon in place of its directory. */
  showDir?: boolean;
  /** False shows the file and does nothing. */
  interactive?: boolean;
  /**
   * Runs on a press, after `onSelect` has had the same path.
   */
  onActivate?: ((path: string) => void) | undefined;
  /**
   * Runs on a press, when the context menu is asked for, and on a long press on native, so the
   * file a menu belongs to is also the selected one.
   */
  onSelect?: ((path: string) => void) | undefined;
  /**
   * Stem for the ids of the parts: "row" gives "row-toggle" for the pressable, "row-name" and
   * "row-stat". A row that is not interactive carries "row" itself on its outer view.
   */
  testID?: string;
  workspaceFileDragScope?: WorkspaceFileDragScope | undefined;
}

/** Names a changed file: above its changes, or in a tree. */
export const FileHeader = memo(function FileHeader(props: FileHeaderProps) {
  const { file, bodyVisible, showsBodyState = true, isSelected = false, depth = 0, interactive = true, testID } = props;
  const { path } = file;
  const select = () => props.onSelect?.(path);
  // Selecting comes first, so whatever `onActivate` does can count on the caller having been told
  // of the selection.
  const activate = () => {
    select();
    props.onActivate?.(path);
  };
  // `depth` and `isSelected` go into the tree style alone; a header above changes has one fixed
  // look.
  const style = showsBodyState ? styles.header : treeRowStyle({ selected: isSelected }, depth);
  return (
    <ContextMenu>
      <Tooltip enabledOnMobile={false}>
        <TooltipTrigger asChild triggerRefProp={interactive ? "triggerRef" : "ref"}>
          {interactive ? (
            <ContextMenuTrigger
              role="button"
              aria-expanded={showsBodyState ? bodyVisible : undefined}
              // In a page a button has no "selected".
              {...(isWeb
                ? { "aria-pressed": showsBodyState ? undefined : isSelected }
                : { "aria-selected": isSelected })}
              testID={testID && `${testID}-toggle`}
              style={({ pressed }) => [style, pressed && styles.pressed]}
              onPress={activate}
              // Pages have no long press here: a slow click is still a click.
              onLongPress={isNative ? select : undefined}
              onContextMenu={select}
            >
              <HeaderContent {...props} />
            </ContextMenuTrigger>
          ) : (
            <View testID={testID} style={style}>
              <HeaderContent {...props} />
            </View>
          )}
        </TooltipTrigger>
        <TooltipContent side="bottom" align="start" maxWidth={520}>
          {path}
        </TooltipContent>
      </Tooltip>
      {interactive && <FileHeaderMenu {...props} />}
    </ContextMenu>
  );
});

function HeaderContent(props: FileHeaderProps) {
  const { file, showDir = true, interactive = true, testID, workspaceFileDragScope } = props;
  const { path, isDeleted, additions, deletions } = file;
  // The scope is spread last so that its `workspaceId` replaces the null. Without a scope the
  // spread adds nothing and the null stays. A deleted file passes `disabled`, as there is no file
  // left to drag.
  const dragSource = useWorkspaceFileDragSource({
    enabled: interactive,
    disabled: isDeleted,
    workspaceId: null,
    path,
    ...workspaceFileDragScope,
  });
  const name = fileNameForPath(path);
  // Stays undefined without a `testID`, rather than becoming "undefined-name".
  const nameID = testID && `${testID}-name`;
  return (
    <>
      <View ref={dragSource} style={showDir ? styles.names : styles.treeNames}>
        {showDir ? (
          <>
            <Text numberOfLines={1} testID={nameID} style={styles.name}>
              {name}
            </Text>
            <Text numberOfLines={1} style={styles.directory}>
              {directorySuffix(path).trimStart()}
            </Text>
          </>
        ) : (
          <>
            <MaterialFileIcon fileName={name} size={WORKSPACE_TREE_ICON_SIZE} />
            <TreeRowName testID={nameID}>{name}</TreeRowName>
          </>
        )}
      </View>
      <View style={styles.facts}>
        <DiffStat additions={additions} deletions={deletions} testID={testID && `${testID}-stat`} />
        <FileChangeIcon change={diffFileChangeKind(file)} />
      </View>
    </>
  );
}

/**
 * The rest of the props lands in `actions`, including ones that are no actions, such as `depth`;
 * each action is therefore passed on by name instead of being spread into the menu.
 */
function FileHeaderMenu({ file, testID, revealTargetName, onRevert, ...actions }: FileHeaderProps) {
  const { path, oldPath, isDeleted } = file;
  // Keeps a missing action undefined. Wrapping it regardless would hand the menu a function, and
  // the entry would be shown with nothing behind it.
  const withPath = (action: ((path: string) => void) | undefined) => action && (() => action(path));
  return (
    <FileActionsContextMenuContent
      fileKind="file"
      fileExists={!isDeleted}
      testIDPrefix={testID}
      revealTargetName={revealTargetName}
      onOpenFile={withPath(actions.onOpenFile)}
      onOpenToSide={withPath(actions.onOpenToSide)}
      onAddToChat={withPath(actions.onAddToChat)}
      onCopyPath={withPath(actions.onCopyPath)}
      onCopyRelativePath={withPath(actions.onCopyRelativePath)}
      onReveal={withPath(actions.onReveal)}
      onDownload={withPath(actions.onDownload)}
      onDuplicate={isDeleted ? undefined : withPath(actions.onDuplicate)}
      onRevert={onRevert && (() => onRevert(path, ...(oldPath === undefined ? [] : [oldPath])))}
    />
  );
}

/**
 * The bottom padding leaves out one point for the border, so that padding, border and content add
 * up to exactly `DIFF_FILE_HEADER_HEIGHT`, the height the document model reckons with for each
 * file. In `names`, the name does not shrink while the directory does, so a narrow row cuts the
 * directory first; `minWidth: 0` lets the group become narrower than its text.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  header: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: spacing[2],
    width: "100%",
    height: DIFF_FILE_HEADER_HEIGHT,
    paddingBottom: DIFF_FILE_HEADER_HEIGHT - DIFF_FILE_HEADER_CONTENT_HEIGHT - 1,
    paddingLeft: DIFF_FILE_HEADER_LEFT,
    paddingRight: DIFF_FILE_HEADER_RIGHT,
    backgroundColor: colors.surface0,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderAccent,
    // The document around it cuts off what stands out.
    _web: { outlineOffset: -2, _hover: { backgroundColor: colors.surface1 } },
  },
  pressed: { backgroundColor: colors.surface1 },
  names: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: DIFF_FILE_HEADER_TEXT_GAP },
  treeNames: {
    flex: 1,
    minWidth: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: WORKSPACE_TREE_ICON_LABEL_GAP,
  },
  name: { flexShrink: 0, maxWidth: "100%", color: colors.foreground, userSelect: "none", ...text.body },
  directory: { flex: 1, minWidth: 0, color: colors.foregroundMuted, userSelect: "none", ...text.body },
  facts: { flexDirection: "row", alignItems: "center", flexShrink: 0, gap: spacing[2] },
}));

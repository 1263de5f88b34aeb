/*
 * Draws one folder of the tree with its chevron, name and line counts, and a context menu of file
 * actions around it. A press selects the folder and folds or opens it, and the menu's entries call
 * the parent's handlers with this folder's path. Whether it is folded or selected is told by the
 * parent, so the row changes only when new props come in.
 */
import { memo } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { hasSelectedText } from "@/device/has-selected-text";
import { isWeb } from "@/device/platform";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { FileActionsContextMenuContent } from "@/ui/file-actions/file-actions-menu";
import { ContextMenu, ContextMenuTrigger } from "@/ui/menu/context-menu";
import { TreeChevron } from "@/ui/tree-row/tree-chevron";
import { WORKSPACE_TREE_ICON_LABEL_GAP } from "@/ui/tree-row/tree-row-metrics";
import { TreeRowName } from "@/ui/tree-row/tree-row-name";
import { treeRowStyle } from "@/ui/tree-row/tree-row-style";
import type { FileHeaderActions } from "../../file-header/file-header-actions";

type FolderActions = Pick<
  FileHeaderActions,
  "onCopyPath" | "onCopyRelativePath" | "onReveal" | "revealTargetName" | "onDuplicate" | "onRevert"
>;

/**
 * Handlers take the path as an argument, so the parent can pass the same functions to all rows. A
 * closure made for each row would defeat the memo.
 */
interface Props extends FolderActions {
  dirPath: string;
  /** Several names where folders hold nothing but the next one. */
  displayName: string;
  depth: number;
  collapsed: boolean;
  isSelected: boolean;
  additions: number;
  deletions: number;
  onToggle: (dirPath: string) => void;
  /** With all folders within. */
  onCollapse: (dirPath: string) => void;
  onSelect: (dirPath: string) => void;
  testID?: string;
}

/** A folder with changes below it. */
export const DiffFolderRow = memo(function DiffFolderRow({ dirPath, testID, revealTargetName, ...props }: Props) {
  const { displayName, depth, collapsed, isSelected, additions, deletions, onToggle, onCollapse, onSelect } = props;
  // Binds an action to this folder. A missing action stays undefined and does not become a
  // function that does nothing, so the menu can tell what is not offered.
  const withPath = (action: ((path: string) => void) | undefined) => action && (() => action(dirPath));
  const press = () => {
    // While text is selected a press changes neither the selected row nor the folding, so that
    // marking text does not fold the folder.
    if (hasSelectedText()) return;
    onSelect(dirPath);
    onToggle(dirPath);
  };
  // A long press outside the web and a context menu select the folder without folding it, so the
  // row that the menu is about is marked and stays as it was. Collapsing is offered only for an
  // open folder. Parts derive their test IDs from the row's, as in "diff-folder-lib-toggle", and
  // have none when the row has none.
  return (
    <View testID={testID} style={styles.row}>
      <ContextMenu>
        <ContextMenuTrigger
          role="button"
          aria-expanded={!collapsed}
          // In a page a button has no "selected".
          {...(isWeb ? { "aria-pressed": isSelected } : { "aria-selected": isSelected })}
          testID={testID && `${testID}-toggle`}
          style={({ pressed }) => treeRowStyle({ pressed, selected: isSelected }, depth)}
          onPress={press}
          onLongPress={isWeb ? undefined : () => onSelect(dirPath)}
          onContextMenu={() => onSelect(dirPath)}
        >
          <View style={styles.name}>
            <TreeChevron expanded={!collapsed} />
            <TreeRowName testID={testID && `${testID}-name`}>{displayName}</TreeRowName>
          </View>
          <DiffStat additions={additions} deletions={deletions} testID={testID && `${testID}-stat`} />
        </ContextMenuTrigger>
        <FileActionsContextMenuContent
          fileKind="directory"
          testIDPrefix={testID}
          revealTargetName={revealTargetName}
          onCollapseFolder={collapsed ? undefined : () => onCollapse(dirPath)}
          onCopyPath={withPath(props.onCopyPath)}
          onCopyRelativePath={withPath(props.onCopyRelativePath)}
          onReveal={withPath(props.onReveal)}
          onDuplicate={withPath(props.onDuplicate)}
          onRevert={withPath(props.onRevert)}
        />
      </ContextMenu>
    </View>
  );
});

/**
 * `minWidth: 0` lets a long name shrink below the width of its text, which leaves the counts their
 * room at the end of the row.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  row: { overflow: "hidden" },
  name: {
    flex: 1,
    minWidth: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: WORKSPACE_TREE_ICON_LABEL_GAP,
    marginRight: spacing[1],
  },
}));

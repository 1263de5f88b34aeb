/*
 * Draws one entry of the tree and passes its presses and menu requests to the tree's context. The
 * entry and its depth come as props, while selection and loading are read from the shared explorer
 * state. That split lets a row follow its own changes without the list handing new props to all
 * rows.
 */
import { memo, useRef } from "react";
import { Pressable, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useWorkspaceFileDragSource } from "@/panels/workspace-files/use-workspace-file-drag-source";
import { isListingPending } from "@/session/explorer-state";
import { MaterialFileIcon } from "@/ui/file-icons/material-file-icon";
import { WORKSPACE_TREE_ICON_LABEL_GAP, WORKSPACE_TREE_ICON_SIZE } from "@/ui/tree-row/tree-row-metrics";
import { TreeRowName } from "@/ui/tree-row/tree-row-name";
import { treeRowStyle } from "@/ui/tree-row/tree-row-style";
import { DirectoryChevronIcon } from "./directory-chevron-icon";
import type { ExplorerTreeRow } from "./explorer-tree";
import { COMPACT_ROW_HEIGHT } from "./row-height";
import { useExplorerTree } from "./tree-context";
import { useCurrentTreeItem } from "./use-current-tree-item";
import { useExplorerState } from "./use-explorer-state";

interface Props {
  /**
   * Memo compares this by identity, so a row object that is built anew draws the row again even if
   * its contents are equal.
   */
  row: ExplorerTreeRow;
  isExpanded: boolean;
  /**
   * Also the start of the name's id, and handed to the menu along with the entry.
   */
  testID: string;
}

/** One file or folder. Drawn anew only for what is its own: choosing another row draws that one and this. */
export const TreeRow = memo(function TreeRow({ row: { entry, depth }, isExpanded, testID }: Props) {
  // What remains in place is the server and the state key, which together find this tree's state.
  const { hasLongPress, workspaceId, pressEntry, openMenu, ...place } = useExplorerTree();
  const { path, name, kind } = entry;
  const isFolder = kind === "directory";
  // Yields a boolean rather than the selected path. When the selection moves from one row to
  // another, the result changes in those two rows alone.
  const isSelected = useExplorerState(place, (state) => state.selectedEntryPath === path);
  // Files give false without a look at the listings, since a listing belongs to a folder.
  const isLoading = useExplorerState(place, (state) => isFolder && isListingPending(state, path));
  const view = useRef<HostInstance>(null);
  // On the web this marks the selected row's element as the tree's active descendant, as the row
  // itself does not take the focus.
  useCurrentTreeItem(view, isSelected);
  const source = useWorkspaceFileDragSource({
    // A finger that rests on a row wants its menu.
    enabled: !isFolder && !hasLongPress,
    disabled: false,
    serverId: place.serverId,
    workspaceId: workspaceId ?? null,
    path,
  });
  const showMenu = (event: unknown) => openMenu({ entry, testID }, event);
  // Depth counts from 0 but aria-level from 1, so a row at the root has level 1. Files leave
  // aria-expanded undefined, since there is nothing in them to open.
  return (
    <Pressable
      {...leavesFocusToTree}
      ref={view}
      role="treeitem"
      aria-label={name}
      aria-selected={isSelected}
      aria-expanded={isFolder ? isExpanded : undefined}
      {...{ "aria-level": depth + 1 }}
      testID={testID}
      onPress={() => pressEntry(entry)}
      onLongPress={hasLongPress ? showMenu : undefined}
      {...{
        onContextMenu: (event: Event) => {
          // Keeps the browser's own menu from appearing over this one.
          event.preventDefault();
          // Keeps the event from the elements around the row, which may have a menu of their own.
          event.stopPropagation();
          showMenu(event);
        },
      }}
      style={({ pressed }) => [treeRowStyle({ pressed, selected: isSelected }, depth), styles.row]}
    >
      <View ref={source} style={styles.content}>
        {isFolder ? (
          <DirectoryChevronIcon loading={isLoading} expanded={isExpanded} />
        ) : (
          <MaterialFileIcon fileName={name} size={WORKSPACE_TREE_ICON_SIZE} />
        )}
        <TreeRowName testID={`${testID}-name`}>{name}</TreeRowName>
      </View>
    </Pressable>
  );
});

/** A click on it focuses what is around it. */
const leavesFocusToTree: object = { tabIndex: null };

const styles = StyleSheet.create({
  row: { minHeight: { xs: COMPACT_ROW_HEIGHT, md: 0 } },
  content: {
    flex: 1,
    minWidth: 0,
    flexDirection: "row",
    alignItems: "center",
    gap: WORKSPACE_TREE_ICON_LABEL_GAP,
  },
});

import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { FlatList } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { initialExplorerState } from "@/session/explorer-state";
import { sessionStore } from "@/session/session-store";
import { WORKSPACE_FILE_ROW_VERTICAL_PADDING } from "@/ui/tree-row/tree-row-metrics";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import { EntryNameInputRow } from "./entry-name-input-row";
import type { ExplorerTreeRow } from "./explorer-tree";
import { listRowKeyExtractor, type ExplorerListRow, type NameDraftRow } from "./list-rows";
import { resolveTreeKey } from "./resolve-tree-key";
import { COMPACT_ROW_HEIGHT } from "./row-height";
import { useExplorerTree } from "./tree-context";
import { TreeRow } from "./tree-row";
import { useExplorerState } from "./use-explorer-state";
import { useTreeKeyboard } from "./use-tree-keyboard";

interface Props {
  listRows: readonly ExplorerListRow[];
  expandedPaths: ReadonlySet<string>;
  selectEntry: (path: string) => void;
  onCommitName: (row: NameDraftRow, name: string, how: { isLeaving: boolean }) => void;
  onCancelName: () => void;
  onPutNameAside: (row: NameDraftRow, name: string) => void;
}

const testIdOf = (index: number) => `file-explorer-row-${index}`;

/** Draws only what is near the screen: some folders have thousands of entries. */
export function ExplorerTreeList(props: Props) {
  const { listRows, expandedPaths, selectEntry } = props;
  const { t } = useTranslation();
  const { serverId, workspaceStateKey, pressEntry, openMenu } = useExplorerTree();
  const isCompact = useIsCompactFormFactor();
  const textHeight = useUnistyles().theme.text.body.lineHeight + 2 * WORKSPACE_FILE_ROW_VERTICAL_PADDING;
  const rowHeight = isCompact ? Math.max(textHeight, COMPACT_ROW_HEIGHT) : textHeight;
  const list = useRef<FlatList<ExplorerListRow>>(null);
  const view = useRef({ top: 0, height: 0 });

  function getSelectedPath(): string | null {
    const states = sessionStore.getState().sessions.get(serverId)?.fileExplorer;
    return (states?.get(workspaceStateKey) ?? initialExplorerState).selectedEntryPath;
  }
  function bringIntoView(path: string): void {
    const index = listRows.findIndex((row) => "entry" in row && row.entry.path === path);
    const { top, height } = view.current;
    if (index === -1 || height === 0) return;
    const rowTop = index * rowHeight;
    const offset = Math.max(Math.min(top, rowTop), rowTop + rowHeight - height);
    if (offset === top) return;
    // The next key may come before the list has told where it is.
    view.current.top = offset;
    list.current?.scrollToOffset({ offset, animated: false });
  }

  const { treeProps, focusTree } = useTreeKeyboard(list, {
    label: t("panels.files.label"),
    onKey(key) {
      const rows = listRows.filter((row): row is ExplorerTreeRow => "entry" in row);
      const act = resolveTreeKey(key, { rows, expandedPaths, selectedPath: getSelectedPath() });
      if (!act) return false;
      if ("press" in act) pressEntry(act.press);
      else selectEntry(act.select.path);
      return true;
    },
    openMenu(at) {
      const path = getSelectedPath();
      const index = listRows.findIndex((row) => "entry" in row && row.entry.path === path);
      const row = listRows[index];
      openMenu(row && "entry" in row ? { entry: row.entry, testID: testIdOf(index) } : null, at);
    },
  });

  return (
    <>
      <FlatList
        {...treeProps}
        ref={list}
        testID="file-explorer-tree-scroll"
        data={listRows}
        extraData={expandedPaths}
        keyExtractor={listRowKeyExtractor}
        getItemLayout={(_, index) => ({ index, length: rowHeight, offset: rowHeight * index })}
        initialNumToRender={24}
        maxToRenderPerBatch={40}
        windowSize={12}
        scrollEventThrottle={16}
        onScroll={({ nativeEvent }) => {
          view.current.top = nativeEvent.contentOffset.y;
        }}
        onLayout={({ nativeEvent }) => {
          const isFirst = view.current.height === 0;
          view.current.height = nativeEvent.layout.height;
          const selected = getSelectedPath();
          if (isFirst && selected !== null) bringIntoView(selected);
        }}
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        renderItem={({ item, index }) =>
          "entry" in item ? (
            <TreeRow row={item} isExpanded={expandedPaths.has(item.entry.path)} testID={testIdOf(index)} />
          ) : (
            <EntryNameInputRow
              depth={item.depth}
              kind={item.draft.type === "rename" ? item.draft.entry.kind : item.draft.kind}
              initialName={item.draft.name}
              takesFocus={item.draft.takesFocus}
              onCommit={(name, how) => {
                if (!how.isLeaving) focusTree();
                props.onCommitName(item, name, how);
              }}
              onCancel={({ isLeaving }) => {
                if (!isLeaving) focusTree();
                props.onCancelName();
              }}
              onPutAside={(name) => props.onPutNameAside(item, name)}
            />
          )
        }
      />
      <SelectionInView bringIntoView={bringIntoView} />
    </>
  );
}

/** Follows the selection, which also moves by the keyboard and to new files. Apart, so that the list is not drawn for it. */
function SelectionInView({ bringIntoView }: { bringIntoView: (path: string) => void }) {
  const selectedPath = useExplorerState(useExplorerTree(), (state) => state.selectedEntryPath);
  const follow = useStableEvent(bringIntoView);
  useEffect(() => {
    if (selectedPath !== null) follow(selectedPath);
  }, [selectedPath, follow]);
  return null;
}

const styles = StyleSheet.create({
  // The ring around the tree stays inside of its pane.
  list: { flex: 1, _web: { outlineOffset: -2 } },
});

/*
 * Draws the rows of the tree in a virtualised list and turns keys into presses, selections and
 * menus on them. One height for all rows lets both the list and bringIntoView find a row by
 * multiplying, without measuring. Scroll position and view height live in a ref, so scrolling does
 * not draw the component again. The selection is read when a key comes, and SelectionInView
 * follows it, so the list itself does not subscribe to it.
 */
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";
import { FlatList } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { WORKSPACE_FILE_ROW_VERTICAL_PADDING } from "@/ui/tree-row/tree-row-metrics";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import { EntryNameInputRow, SentNameRow } from "./entry-name-input-row";
import type { ExplorerTreeRow } from "./explorer-tree";
import { listRowKeyExtractor, type ExplorerListRow, type ExplorerNameDraft } from "./list-rows";
import { resolveTreeKey } from "./resolve-tree-key";
import { COMPACT_ROW_HEIGHT } from "./row-height";
import { useExplorerTree } from "./tree-context";
import { TreeRow } from "./tree-row";
import { getSelectedPath, useExplorerState } from "./use-explorer-state";
import { useTreeKeyboard } from "./use-tree-keyboard";

interface Props {
  /**
   * Rows with an `entry` are files and folders; the others carry the draft of a name.
   */
  listRows: readonly ExplorerListRow[];
  expandedPaths: ReadonlySet<string>;
  selectEntry: (path: string) => void;
  onCommitName: (draft: ExplorerNameDraft, name: string, how: { isLeaving: boolean }) => void;
  onCancelName: () => void;
  /**
   * Keeps what was typed in the draft without sending it.
   */
  onPutNameAside: (draft: ExplorerNameDraft, name: string) => void;
}

/**
 * The index counts all list rows, a name field among them, so the menu's testID is that of the row
 * drawn.
 */
const testIdOf = (index: number) => `file-explorer-row-${index}`;

/** Draws only what is near the screen: some folders have thousands of entries. */
export function ExplorerTreeList(props: Props) {
  const { listRows, expandedPaths, selectEntry } = props;
  const { t } = useTranslation();
  const tree = useExplorerTree();
  const { pressEntry, openMenu } = tree;
  const isCompact = useIsCompactFormFactor();
  // One line of text with its padding above and below. The list takes this number on trust, so it
  // must match what the rows really draw, or scrolling lands beside them.
  const textHeight = useUnistyles().theme.text.body.lineHeight + 2 * WORKSPACE_FILE_ROW_VERTICAL_PADDING;
  const rowHeight = isCompact ? Math.max(textHeight, COMPACT_ROW_HEIGHT) : textHeight;
  const list = useRef<FlatList<ExplorerListRow>>(null);
  // A height of 0 means that the list has not been laid out yet.
  const view = useRef({ top: 0, height: 0 });

  // Scrolls by the least that shows the whole row, and not at all if it is in view, has no row or
  // the list has no height yet. With rows of 24 and a view of 100 at top 0, row 5 starts at 120:
  // min(0, 120) is 0, and max(0, 120 + 24 - 100) gives 44, which puts the row at the lower edge.
  // From top 200 the same row gives 120, the upper edge.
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
      // Keys move over entries only, so a name field is left out and positions here can differ
      // from those in listRows.
      const rows = listRows.filter((row): row is ExplorerTreeRow => "entry" in row);
      const act = resolveTreeKey(key, { rows, expandedPaths, selectedPath: getSelectedPath(tree) });
      if (!act) return false;
      // A press opens a file or toggles a folder; a select only moves the selection.
      if ("press" in act) pressEntry(act.press);
      else selectEntry(act.select.path);
      return true;
    },
    // Without a row for the selection the index is -1, `row` is undefined and the menu is asked
    // for with no entry.
    openMenu(at) {
      const path = getSelectedPath(tree);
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
          // Read before the height is overwritten. A selection made before the first layout could
          // not be scrolled to, so that layout makes up for it; later ones leave the scroll
          // position alone.
          const isFirst = view.current.height === 0;
          view.current.height = nativeEvent.layout.height;
          const selected = getSelectedPath(tree);
          if (isFirst && selected !== null) bringIntoView(selected);
        }}
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        renderItem={({ item, index }) => {
          if ("entry" in item)
            return <TreeRow row={item} isExpanded={expandedPaths.has(item.entry.path)} testID={testIdOf(index)} />;
          const { draft, depth } = item;
          const kind = draft.type === "rename" ? draft.entry.kind : draft.kind;
          // A name already sent gets a row without callbacks, so it cannot be sent twice.
          if (draft.isSent) return <SentNameRow depth={depth} kind={kind} name={draft.name} />;
          return (
            <EntryNameInputRow
              depth={depth}
              kind={kind}
              initialName={draft.name}
              takesFocus={draft.takesFocus}
              onCommit={(name, how) => {
                // The keyboard goes back to the tree, unless the person is leaving the field for
                // somewhere else.
                if (!how.isLeaving) focusTree();
                props.onCommitName(draft, name, how);
              }}
              onCancel={({ isLeaving }) => {
                if (!isLeaving) focusTree();
                props.onCancelName();
              }}
              onPutAside={(name) => props.onPutNameAside(draft, name)}
            />
          );
        }}
      />
      <SelectionInView bringIntoView={bringIntoView} />
    </>
  );
}

/** Follows the selection, which also moves by the keyboard and to new files. Apart, so that the list is not drawn for it. */
function SelectionInView({ bringIntoView }: { bringIntoView: (path: string) => void }) {
  const selectedPath = useExplorerState(useExplorerTree(), (state) => state.selectedEntryPath);
  const follow = useStableEvent(bringIntoView);
  // `follow` keeps its identity, so this runs when the selection changes and not whenever the rows
  // do: opening a folder does not pull the view back.
  useEffect(() => {
    if (selectedPath !== null) follow(selectedPath);
  }, [selectedPath, follow]);
  return null;
}

// The ring is on the row that the keyboard is on, or around the tree while that is far out of sight.
const FOCUSED_ROW = "_focus-visible [aria-selected=true]" as string as "_focus";
/**
 * The casts change nothing at run time: the selector stays as written, and only the style types
 * see a key they know.
 */
const WITH_FOCUSED_ROW = "_focus-visible:has([aria-selected=true])" as string as "_hover";

const styles = StyleSheet.create(({ colors }) => ({
  list: {
    flex: 1,
    _web: {
      outlineOffset: -2,
      [WITH_FOCUSED_ROW]: { outlineWidth: 0 },
      [FOCUSED_ROW]: { outlineWidth: 2, outlineStyle: "solid", outlineColor: colors.foregroundMuted },
    },
  },
}));

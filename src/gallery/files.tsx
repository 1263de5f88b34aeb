/*
 * Shows a file tree with its toolbar and menus, and below it the bar above an open file in its
 * various conditions. The tree is a flat list of entries whose depth sets the indentation, and the
 * page holds just the name of the selected row. A press on a row reports back to the page, which
 * renders the rows again with the new selection. Menu actions and bar callbacks share one function
 * that does nothing, so folders keep the state written in the list.
 */
import { useState, type ComponentProps } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { createStore } from "zustand/vanilla";
import { FilePanelBar } from "@/explorer/file/file-panel-bar";
import { useWorkspaceFileDragSource } from "@/panels/workspace-files/use-workspace-file-drag-source";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { IconButton } from "@/ui/controls/icon-button";
import { FileActionsContextMenuContent } from "@/ui/file-actions/file-actions-menu";
import { MaterialFileIcon } from "@/ui/file-icons/material-file-icon";
import { EyeOff, FilePlus, FolderPlus, RotateCw } from "@/ui/icons";
import { ContextMenu, ContextMenuTrigger } from "@/ui/menu/context-menu";
import {
  PaneContentToolbar,
  paneContentToolbarTrailingPadding,
  ToolbarControls,
} from "@/ui/pane-toolbar/pane-content-toolbar";
import { TreeChevron } from "@/ui/tree-row/tree-chevron";
import {
  WORKSPACE_TREE_ICON_LABEL_GAP,
  WORKSPACE_TREE_ICON_SIZE,
  WORKSPACE_TREE_LOADING_ICON_SIZE,
} from "@/ui/tree-row/tree-row-metrics";
import { TreeRowName } from "@/ui/tree-row/tree-row-name";
import { treeRowStyle } from "@/ui/tree-row/tree-row-style";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { Exhibit } from "./_layout";

interface Entry {
  /**
   * Also the React key and what the selection is compared with, so two entries can't share a name,
   * even at different depths.
   */
  name: string;
  depth: number;
  /** Of a folder. */
  state?: "open" | "closed" | "loading";
}

/**
 * Listed in display order, with children right after their folder; the order and the depth are all
 * that ties them together. A state marks a folder, its absence a file.
 */
const entries: Entry[] = [
  { name: "src", depth: 0, state: "open" },
  { name: "protocol", depth: 1, state: "open" },
  { name: "frames.ts", depth: 2 },
  { name: "ui", depth: 1, state: "closed" },
  { name: "tests", depth: 0, state: "loading" },
  { name: "a-rather-long-name-which-does-not-fit-into-a-narrow-column-of-the-window.json", depth: 0 },
  { name: "README.md", depth: 0 },
];

const act = () => {};

const cursor = createStore(() => ({ line: 12, column: 7 }));
/**
 * Partial because size and lineCount are supplied by the page. The page spreads each bar after
 * those two, so an entry could override them. The two "changed" conflicts differ just in
 * canOverwrite.
 */
const bars: Partial<ComponentProps<typeof FilePanelBar>>[] = [
  { mode: "preview", onModeChange: act },
  { editorStatus: "dirty", cursor, vimMode: "VISUAL LINE", mode: "source", onModeChange: act },
  { editorStatus: "saving", cursor },
  { editorStatus: "error", saveError: "The host's disk is full.", cursor },
  { conflict: { kind: "changed", canOverwrite: true, onOverwrite: act, onReload: act } },
  { conflict: { kind: "changed", canOverwrite: false, onOverwrite: act, onReload: act } },
  { conflict: { kind: "deleted" } },
  { conflict: { kind: "checkFailed", retrying: true, onRetry: act } },
];

export default function FilesPage() {
  const [selected, setSelected] = useState("README.md");
  // Goes to the toolbar's padding as well as to its buttons, so that both follow the same form
  // factor.
  const compact = useIsCompactFormFactor();
  // The index can serve as key for the bars because their list is fixed and never reordered.
  return (
    <>
      <Exhibit title="Toolbar, tree and menu">
        <View style={styles.pane}>
          <PaneContentToolbar
            style={[styles.toolbar, { paddingRight: paneContentToolbarTrailingPadding(compact, "glyph") }]}
          >
            <Text style={styles.title}>Files</Text>
            <ToolbarControls>
              <IconButton icon={FilePlus} label="New file" size="small" compact={compact} />
              <IconButton icon={FolderPlus} label="New folder" size="small" compact={compact} />
              <IconButton icon={EyeOff} label="Show hidden files" size="small" compact={compact} active />
              <IconButton icon={RotateCw} label="Refresh" size="small" compact={compact} />
            </ToolbarControls>
          </PaneContentToolbar>
          {entries.map((entry) => (
            <EntryRow
              key={entry.name}
              entry={entry}
              isSelected={entry.name === selected}
              onSelect={() => setSelected(entry.name)}
            />
          ))}
        </View>
      </Exhibit>
      <Exhibit title="Above a file">
        {bars.map((bar, index) => (
          <FilePanelBar key={index} size={1536} lineCount={48} {...bar} />
        ))}
      </Exhibit>
    </>
  );
}

/**
 * Joins a row's press, drag and menu. The menu gets undefined for what doesn't apply: the open
 * "src" has new file, new folder and collapse, the closed "ui" the first two, and "README.md" none
 * of the three. Pressing a folder selects it like a file and doesn't open it.
 */
function EntryRow({ entry, isSelected, onSelect }: { entry: Entry; isSelected: boolean; onSelect: () => void }) {
  const { name, depth, state } = entry;
  const isFile = state === undefined;
  // Called for folders too, because hooks must run in the same order on each render; enabled is
  // what tells files and folders apart.
  const dragSource = useWorkspaceFileDragSource({
    enabled: isFile,
    disabled: false,
    serverId: "host",
    workspaceId: "workspace",
    path: name,
  });
  return (
    <ContextMenu>
      <ContextMenuTrigger
        role="button"
        aria-label={name}
        onPress={onSelect}
        style={({ pressed }) => treeRowStyle({ pressed, selected: isSelected }, depth)}
      >
        <View ref={dragSource} style={styles.entry}>
          <EntryIcon entry={entry} />
          <TreeRowName>{name}</TreeRowName>
        </View>
      </ContextMenuTrigger>
      <FileActionsContextMenuContent
        fileKind={isFile ? "file" : "directory"}
        onNewFile={isFile ? undefined : act}
        onNewFolder={isFile ? undefined : act}
        onCollapseFolder={state === "open" ? act : undefined}
        onOpenFile={act}
        onOpenInEditor={act}
        editorTargetName="Vim"
        onOpenToSide={act}
        onCopyPath={act}
        onCopyRelativePath={act}
        onReveal={act}
        revealTargetName="Files"
        onDownload={act}
        onAddToChat={act}
        onRename={act}
        onDuplicate={act}
        onRevert={act}
        onDelete={act}
      />
    </ContextMenu>
  );
}

/**
 * The order of the checks matters: a file also passes the test for not loading, so without the
 * first line it would get a chevron. What is left after both is a folder still loading.
 */
function EntryIcon({ entry: { name, state } }: { entry: Entry }) {
  if (state === undefined) return <MaterialFileIcon fileName={name} size={WORKSPACE_TREE_ICON_SIZE} />;
  if (state !== "loading") return <TreeChevron expanded={state === "open"} />;
  // The box is as wide as a file icon and centres the spinner, so the name beside it starts where
  // it would after a file icon, whatever the spinner's own size.
  return (
    <View style={styles.spinner}>
      <LoadingSpinner size={WORKSPACE_TREE_LOADING_ICON_SIZE} />
    </View>
  );
}

const styles = StyleSheet.create(({ borderWidth, colors, spacing, text }) => ({
  pane: { maxWidth: 320, borderWidth: borderWidth[1], borderColor: colors.border },
  toolbar: { paddingLeft: spacing[3] },
  title: { color: colors.foreground, ...text.body },
  spinner: { width: WORKSPACE_TREE_ICON_SIZE, alignItems: "center" },
  entry: { flexShrink: 1, flexDirection: "row", alignItems: "center", gap: WORKSPACE_TREE_ICON_LABEL_GAP },
}));

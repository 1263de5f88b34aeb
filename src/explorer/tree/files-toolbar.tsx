/*
 * Draws the bar above the file tree: a sort button, two buttons for new entries, a toggle for
 * hidden files and a refresh button. It keeps no state of its own. Current values come in through
 * the props, presses go out through the callbacks, and the bar changes once the owner passes new
 * values.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { PanelState } from "@/panels/panel-state/panel-state";
import type { FileExplorerEntry } from "@/protocol/file-messages";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { IconButton } from "@/ui/controls/icon-button";
import { ChevronDown, Eye, EyeOff, FilePlus, FolderPlus, RotateCw } from "@/ui/icons";
import {
  PaneContentToolbar,
  paneContentToolbarTrailingPadding,
  ToolbarControls,
} from "@/ui/pane-toolbar/pane-content-toolbar";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

/**
 * Taken from the panel state's own type, so an option added there fails to compile here until the
 * record below gives it a successor.
 */
type SortOption = PanelState["explorerSortOption"];

/**
 * Each press moves one step round a ring: name, modified, size, then name again. With "size" in
 * force a press asks for "name". A value without an entry here, which the types rule out, also
 * leads to "name" through the fallback in the press handler.
 */
const nextSortOption: Record<SortOption, SortOption> = { name: "modified", modified: "size", size: "name" };

interface Props {
  sortOption: SortOption;
  onSort: (option: SortOption) => void;
  /**
   * The icon shows the present state, while the label names what a press will do. With false the
   * button has the crossed eye, the label for showing hidden files, and the active look, since a
   * filter is then at work.
   */
  showHiddenFiles: boolean;
  onToggleHiddenFiles: () => void;
  /**
   * While true, the refresh button shows the spinner, changes its label and is disabled, so a
   * press cannot start a second refresh.
   */
  isRefreshing: boolean;
  onRefresh: () => void;
  /** Absent where the host can make none. */
  onNewEntry: ((kind: FileExplorerEntry["kind"]) => void) | undefined;
}

export function FilesToolbar(props: Props) {
  const { sortOption, showHiddenFiles, isRefreshing, onNewEntry } = props;
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // The option is part of the translation key, so "size" reads workspace.fileExplorer.sort.size. A
  // new option needs a text under that prefix.
  const sortLabel = t(`workspace.fileExplorer.sort.${sortOption}`);
  // Spread into all the icon buttons to keep them alike. The const assertion keeps "small" a
  // literal type rather than a plain string.
  const button = { size: "small", compact: isCompact } as const;
  return (
    <PaneContentToolbar
      testID="files-pane-header"
      style={[styles.toolbar, { paddingRight: paneContentToolbarTrailingPadding(isCompact, "glyph") }]}
    >
      <Pressable
        role="button"
        testID="files-sort-trigger"
        hitSlop={8}
        onPress={() => props.onSort(nextSortOption[sortOption] ?? "name")}
        style={({ pressed }) => [styles.sort, pressed && styles.lit]}
      >
        <Text style={styles.sortLabel} testID="files-sort-label">
          {sortLabel}
        </Text>
        <ThemedIcon icon={ChevronDown} size={12} color={foregroundMuted} />
      </Pressable>
      <ToolbarControls>
        {onNewEntry && (
          <>
            <IconButton
              {...button}
              icon={FilePlus}
              label={t("workspace.fileActions.newFile")}
              testID="files-new-file"
              onPress={() => onNewEntry("file")}
            />
            <IconButton
              {...button}
              icon={FolderPlus}
              label={t("workspace.fileActions.newFolder")}
              testID="files-new-folder"
              onPress={() => onNewEntry("directory")}
            />
          </>
        )}
        <IconButton
          {...button}
          icon={showHiddenFiles ? Eye : EyeOff}
          label={t(`workspace.fileExplorer.actions.${showHiddenFiles ? "hideHiddenFiles" : "showHiddenFiles"}`)}
          active={!showHiddenFiles}
          testID="files-hidden-toggle"
          onPress={props.onToggleHiddenFiles}
        />
        <IconButton
          {...button}
          icon={isRefreshing ? Refreshing : RotateCw}
          label={t(`workspace.fileExplorer.actions.${isRefreshing ? "refreshing" : "refresh"}`)}
          disabled={isRefreshing}
          testID="files-refresh"
          onPress={props.onRefresh}
        />
      </ToolbarControls>
    </PaneContentToolbar>
  );
}

/**
 * Used in the component above its declaration, which works because the name is read at render
 * time, after the module has run.
 */
const Refreshing = LoadingSpinner;

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  toolbar: { paddingLeft: spacing[1], backgroundColor: "transparent" },
  sort: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[1],
    height: 24,
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
    _web: { _hover: { backgroundColor: colors.interactionHighlight } },
  },
  lit: { backgroundColor: colors.interactionHighlight },
  sortLabel: { color: colors.foregroundMuted, userSelect: "none", ...text.caption },
}));

/*
 * Offers the tree of changed files in a sheet that a floating button opens. Choosing a file closes
 * the sheet and passes the path on to the parent. Folding is kept here and not by the parent, and
 * lasts for one opening of the sheet.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { FolderTree } from "@/ui/icons";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { SHEET_HEADER_CLOSE_PADDING_SCALE, SHEET_HORIZONTAL_PADDING_SCALE } from "@/ui/sheets/sheet-header";
import { ICON_SIZE, SPACING } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { treeRowPaddingLeft, WORKSPACE_PANE_TRAILING_GLYPH_RAIL } from "@/ui/tree-row/tree-row-metrics";
import { ChangedFilesTree, type ChangedFilesTreeProps } from "./changed-files-tree";
import { FLOATING_ACTION_BUTTON_CLEARANCE, FloatingActionButton } from "./floating-action-button";

/**
 * For the view that this button floats over, which need not know what kind of button it is.
 */
export const JUMP_TO_FILE_CLEARANCE = FLOATING_ACTION_BUTTON_CLEARANCE;

/**
 * The folding props are left out because this component supplies them itself.
 */
type Props = Omit<ChangedFilesTreeProps, "collapsedFolderPaths" | "onCollapsedFolderPathsChange">;

/** The tree of changed files where there is no room for it beside the changes. */
export function JumpToFile({ onSelectFile, ...tree }: Props) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  const [collapsed, setCollapsed] = useState<string[]>([]);
  const title = t("workspace.git.diff.jumpToFile.title");
  // Folding is reset here and not on closing, so each opening starts with all folders open and the
  // tree does not unfold while the sheet goes away.
  const open = () => {
    setCollapsed([]);
    setIsOpen(true);
  };
  // Only files come through here; pressing a folder folds it and leaves the sheet open.
  const select = (path: string) => {
    setIsOpen(false);
    onSelectFile(path);
  };
  return (
    <>
      <FloatingActionButton icon={FolderTree} accessibilityLabel={title} testID="changes-jump-to-file" onPress={open} />
      <AdaptiveModalSheet
        header={{ title, leading: <ThemedIcon icon={FolderTree} size={ICON_SIZE.md} color={foregroundMuted} /> }}
        visible={isOpen}
        onClose={() => setIsOpen(false)}
        scrollable={false}
        contentStyle={styles.content}
        testID="changes-jump-to-file-sheet"
      >
        <View style={styles.body}>
          <ChangedFilesTree
            {...tree}
            onSelectFile={select}
            collapsedFolderPaths={collapsed}
            onCollapsedFolderPathsChange={setCollapsed}
          />
        </View>
      </AdaptiveModalSheet>
    </>
  );
}

/**
 * Distance from the sheet's edge to its title. A row at depth 0 brings left padding of its own,
 * which is subtracted below so that both together come to this distance.
 */
const edge = SPACING[SHEET_HORIZONTAL_PADDING_SCALE];

const styles = StyleSheet.create(({ spacing }) => ({
  content: { flex: 1, padding: 0, gap: 0 },
  // Names line up with the sheet's title, and the last glyphs with its button.
  body: {
    flex: 1,
    minHeight: 0,
    paddingTop: spacing[2],
    paddingLeft: edge - treeRowPaddingLeft(0),
    paddingRight: edge + SPACING[SHEET_HEADER_CLOSE_PADDING_SCALE] - WORKSPACE_PANE_TRAILING_GLYPH_RAIL,
  },
}));

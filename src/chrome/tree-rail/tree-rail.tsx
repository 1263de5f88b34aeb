/*
 * Lays content and a tree side by side, with an edge to drag between them. The wanted width comes
 * from the caller or the shared store, and is fitted to the measured container on each render, so
 * a narrow container shrinks the rail without changing the width that was wished for. The column
 * gets the same fitting function for its drags, and hands new widths to the caller or, by default,
 * to the store.
 */
import { useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Dimensions, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MIN_TREE_RAIL_WIDTH } from "@/panels/panel-state/panel-state";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { FolderTree } from "@/ui/icons";
import { IconButton } from "@/ui/controls/icon-button";
import { ResizableColumn } from "../window/resizable-column";
import { acceptTreeRailContainerMeasurement, resolveVisibleTreeRailWidth } from "./tree-rail-width";

interface TreeRailProps {
  /** The content, and the tree beside it. */
  children: [content: ReactNode, tree: ReactNode];
  /** Left out: the width that all rails share. */
  width?: number | undefined;
  /**
   * Left out: a new width goes to the shared store. Whoever sets `width` has to take the change in
   * here, since `width` goes before the shared one and the rail would not keep what was dragged.
   */
  onWidthChange?: (width: number) => void;
  /**
   * Outranks both the greatest width and the room kept for the content, so a large one can squeeze
   * the content.
   */
  minimumWidth?: number;
  testID?: string;
}

const shareWidth = (width: number) => getPanelStore().getState().setTreeRailWidth(width);

/** A tree of files to the right of what shows them, as wide as the person drags it. */
export function TreeRail({
  children: [content, tree],
  width,
  onWidthChange = shareWidth,
  minimumWidth = MIN_TREE_RAIL_WIDTH,
  testID,
}: TreeRailProps) {
  const { t } = useTranslation();
  const sharedWidth = usePanelStore(({ treeRailWidth }) => treeRailWidth);
  // The window's width serves until the first layout is measured. A measurement of zero, as from a
  // hidden container, keeps the previous width.
  const [containerWidth, setContainerWidth] = useState(() => Dimensions.get("window").width);
  // A worklet, so that it can run during a drag; it holds the container width of its render.
  // Wanting 500 in a container of 700 gives 460.
  const fitWidth = (requested: number) => {
    "worklet";
    return resolveVisibleTreeRailWidth(requested, containerWidth, minimumWidth);
  };
  return (
    <View
      testID={testID}
      style={styles.container}
      onLayout={({ nativeEvent: { layout } }) =>
        setContainerWidth((previous) => acceptTreeRailContainerMeasurement(previous, layout.width))
      }
    >
      <View testID={testID && `${testID}-content`} style={styles.content}>
        {content}
      </View>
      <ResizableColumn
        edge="left"
        width={fitWidth(width ?? sharedWidth)}
        fitWidth={fitWidth}
        onResize={onWidthChange}
        label={t("workspace.tabs.actions.resizePanes")}
        testID={`${testID ?? "tree-rail"}-resize-handle`}
        style={styles.rail}
      >
        <View testID={testID && `${testID}-tree`} style={styles.tree}>
          {tree}
        </View>
      </ResizableColumn>
    </View>
  );
}

interface TreeRailToggleProps {
  visible: boolean;
  onToggle: () => void;
  testID?: string;
}

/**
 * Keeps no state of its own: the caller owns `visible`. The label names what a press will do,
 * while `active` shows how things stand.
 */
export function TreeRailToggle({ visible, onToggle, testID }: TreeRailToggleProps) {
  const { t } = useTranslation();
  return (
    <IconButton
      size="small"
      icon={FolderTree}
      label={t(visible ? "workspace.tree.hideFolderTree" : "workspace.tree.showFolderTree")}
      active={visible}
      onPress={onToggle}
      testID={testID}
    />
  );
}

const styles = StyleSheet.create(({ borderWidth, colors }) => ({
  container: { flex: 1, minHeight: 0, flexDirection: "row" },
  content: { flex: 1, minWidth: 0 },
  rail: { flexShrink: 0, borderLeftWidth: borderWidth[1], borderLeftColor: colors.border },
  tree: { flex: 1, minHeight: 0 },
}));

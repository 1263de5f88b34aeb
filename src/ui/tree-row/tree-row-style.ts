import type { StyleProp, ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { rowHighlightStyle, type RowState } from "../row/row-highlight";
import {
  treeRowPaddingLeft,
  WORKSPACE_FILE_ROW_VERTICAL_PADDING,
  WORKSPACE_PANE_TRAILING_GLYPH_RAIL,
} from "./tree-row-metrics";

/** A row of a tree at this depth. Under the pointer it lights up by itself, without being drawn anew. */
export function treeRowStyle(state: RowState, depth = 0): StyleProp<ViewStyle> {
  return [styles.row, { paddingLeft: treeRowPaddingLeft(depth) }, rowHighlightStyle(state, { hovers: true })];
}

const HOVERED_NAME = "_hover [data-tree-row-name]" as string as "_hover";

const styles = StyleSheet.create({
  row: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    paddingVertical: WORKSPACE_FILE_ROW_VERTICAL_PADDING,
    paddingRight: WORKSPACE_PANE_TRAILING_GLYPH_RAIL,
    // The list around it cuts off what stands out.
    _web: { outlineOffset: -2, [HOVERED_NAME]: { opacity: 1 } },
  },
});

import { SPACING } from "../theme/scales";

// What all trees of a workspace's files have in common, so that they line up with each other and with the toolbar above.

/** Added for each level. */
export const TREE_INDENT_PER_LEVEL = 12;
/** Above and below a row's name. */
export const WORKSPACE_FILE_ROW_VERTICAL_PADDING = SPACING[1.5];
/** Of a file's icon, and of the chevron in its place. */
export const WORKSPACE_TREE_ICON_SIZE = 16;
/** Of the spinner in the chevron's place. */
export const WORKSPACE_TREE_LOADING_ICON_SIZE = 14;
export const WORKSPACE_TREE_ICON_LABEL_GAP = SPACING[2];
/** From a pane's right edge to the last glyph of each row, and of the toolbar. */
export const WORKSPACE_PANE_TRAILING_GLYPH_RAIL = SPACING[2];

/** Depth 0 is a row of the top level. */
export function treeRowPaddingLeft(depth: number): number {
  return 12 + TREE_INDENT_PER_LEVEL * depth;
}

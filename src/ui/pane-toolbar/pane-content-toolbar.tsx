import type { ReactNode } from "react";
import { View, type StyleProp, type ViewProps, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { iconButtonChromeGlyphSize, smallIconButtonChromeFrameSize } from "../controls/icon-button-chrome";
import { WORKSPACE_SECONDARY_HEADER_HEIGHT } from "../layout";
import { WORKSPACE_PANE_TRAILING_GLYPH_RAIL } from "../tree-row/tree-row-metrics";

interface PaneContentToolbarProps {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

/** The strip at the top of what a pane shows, as high as the row of tabs above it. */
export function PaneContentToolbar({ children, style, testID }: PaneContentToolbarProps) {
  return (
    <View testID={testID} style={[styles.toolbar, style]}>
      {children}
    </View>
  );
}

/** Holds the strip's small icon buttons. */
export function ToolbarControls({ style, ...view }: ViewProps) {
  return <View {...view} style={[styles.controls, style]} />;
}

/**
 * The right padding of a toolbar's row, by which the last glyphs of all toolbars and tree rows stand on one line.
 * "framed" is for a last control whose frame can be seen; the frame of a "glyph" reaches beyond the line.
 */
export function paneContentToolbarTrailingPadding(compact: boolean, trailing: string): number {
  if (trailing === "framed") return WORKSPACE_PANE_TRAILING_GLYPH_RAIL;
  const frame = smallIconButtonChromeFrameSize(compact);
  return WORKSPACE_PANE_TRAILING_GLYPH_RAIL - (frame - iconButtonChromeGlyphSize("small", compact)) / 2;
}

const styles = StyleSheet.create(({ borderWidth, colors }) => ({
  toolbar: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    height: WORKSPACE_SECONDARY_HEADER_HEIGHT,
    flexShrink: 0,
    backgroundColor: colors.surface0,
    borderBottomWidth: borderWidth[1],
    borderBottomColor: colors.border,
  },
  controls: { flexDirection: "row", alignItems: "center", gap: 1 },
}));

/*
 * Lays out the top row of a screen in two slots: the left one takes the free width and may shrink,
 * the right one keeps its own. The outer background carries the padding for the device's top
 * inset, and the safe area inside it carries the row's fixed height, side padding and bottom line.
 * The drag region stands before the content, as its sibling, and the content's layout is reported
 * to the caller.
 */
import type { ReactNode } from "react";
import { View, type StyleProp, type ViewProps, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HEADER_INNER_HEIGHT, HEADER_INNER_HEIGHT_MOBILE, HEADER_TOP_PADDING_MOBILE } from "@/ui/layout";
import { SPACING } from "@/ui/theme/scales";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import { ComposerDockBackground } from "../composer-dock/composer-dock-background";
import { TitlebarDragRegion } from "../window/titlebar-drag-region";

interface Props {
  /**
   * An empty left slot still fills the free width, which is what keeps `right` at the far edge.
   */
  left?: ReactNode;
  right?: ReactNode;
  /**
   * Comes after the slot's own styles, so it wins where both set the same property.
   */
  leftStyle?: StyleProp<ViewStyle>;
  rightStyle?: StyleProp<ViewStyle>;
  /** Without its line, and as tall as with it. */
  borderless?: boolean;
  /** Hears of the room that the window's buttons leave. */
  onContentLayout?: ViewProps["onLayout"];
}

/** The top row of a screen. In the desktop shell it is also the window's title bar. */
export function ScreenHeader({ left, right, leftStyle, rightStyle, borderless = false, onContentLayout }: Props) {
  // The safe area takes its padding as a plain number, so the form factor has to be read here; the
  // other sizes switch by `xs` and `md` in the styles.
  const isCompact = useIsCompactFormFactor();
  return (
    <ComposerDockBackground testID="composer-dock-header" style={styles.header}>
      <WindowChromeSafeArea
        horizontalPadding={isCompact ? SPACING[2] : SPACING[3]}
        style={[styles.row, borderless && styles.borderless]}
      >
        <TitlebarDragRegion />
        <View style={styles.content} onLayout={onContentLayout}>
          <View style={[styles.left, leftStyle]}>{left}</View>
          <View style={[styles.right, rightStyle]}>{right}</View>
        </View>
      </WindowChromeSafeArea>
    </ComposerDockBackground>
  );
}

const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  header: {
    paddingTop: { xs: insets.top + HEADER_TOP_PADDING_MOBILE, md: insets.top },
    backgroundColor: colors.surface0,
  },
  row: {
    flexDirection: "row",
    height: { xs: HEADER_INNER_HEIGHT_MOBILE, md: HEADER_INNER_HEIGHT },
    borderBottomWidth: 1,
    borderColor: colors.border,
    userSelect: "none",
  },
  borderless: { borderColor: "transparent" },
  content: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center" },
  left: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[2] },
  right: { flexShrink: 0, flexDirection: "row", alignItems: "center", gap: spacing[2] },
}));

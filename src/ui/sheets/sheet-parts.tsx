/*
 * The padded body and the ruled-off footer of a dialog. Both take their side padding from the
 * header's scale, so that all three line up.
 */
import type { ReactNode } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { SHEET_HORIZONTAL_PADDING_SCALE } from "./sheet-header";

/** The column of a dialog's body. */
export function SheetContent({ style, children }: { style?: StyleProp<ViewStyle>; children: ReactNode }) {
  // The caller's style comes last and so wins over the column's own.
  return <View style={[styles.content, style]}>{children}</View>;
}

interface SheetFooterProps {
  paddingBottom?: number;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/**
 * `paddingBottom` goes on an outer view and adds to the row's own vertical padding; on the inner
 * one it would replace the lower half of that.
 */
export function SheetFooter({ paddingBottom = 0, style, children }: SheetFooterProps) {
  return (
    <View style={inlineDynamicStyle({ paddingBottom })}>
      <View style={[styles.footer, style]}>{children}</View>
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  content: { padding: theme.spacing[SHEET_HORIZONTAL_PADDING_SCALE], gap: theme.spacing[4] },
  footer: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: theme.spacing[2],
    paddingHorizontal: theme.spacing[SHEET_HORIZONTAL_PADDING_SCALE],
    paddingVertical: theme.spacing[3],
    borderTopWidth: theme.borderWidth[1],
    borderTopColor: theme.colors.surface2,
  },
}));

/*
 * Draws a themed line above its children, which sets them off from whatever stands over them.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

export function ComboboxFooter({ children }: { children: ReactNode }) {
  return <View style={styles.footer}>{children}</View>;
}

const styles = StyleSheet.create(({ colors, borderWidth }) => ({
  footer: { borderTopWidth: borderWidth[1], borderTopColor: colors.border },
}));

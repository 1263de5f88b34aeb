/*
 * Sets the depth that `useMenuDepth` gives to whatever is drawn inside, and pads the rows above
 * and below. With no provider around, that depth is 0.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MenuDepthProvider } from "./menu-context";

/** One page's rows, which learn their depth from it. */
export function MenuPage({ depth, children }: { depth: number; children: ReactNode }) {
  return (
    <MenuDepthProvider value={depth}>
      <View style={styles.page}>{children}</View>
    </MenuDepthProvider>
  );
}

const styles = StyleSheet.create((theme) => ({ page: { paddingVertical: theme.spacing[1] } }));

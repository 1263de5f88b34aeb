import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** Takes the same props as the icons, so that it can stand among them. */
export function MobileMenuIcon({ color }: { color: string }) {
  const bar = { backgroundColor: color };
  return (
    <View style={styles.icon}>
      <View style={[styles.bar, bar]} />
      <View style={[styles.bar, bar]} />
      <View style={[styles.bar, styles.short, bar]} />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius }) => ({
  icon: { width: 16, height: 12, justifyContent: "space-between", pointerEvents: "none" },
  bar: { width: 16, height: 1.5, borderRadius: borderRadius.full },
  short: { width: 8 },
}));

import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** At the end of a row of a tab's menu: what the row would copy. */
export function TabMenuHint({ children }: { children: string }) {
  return (
    <Text numberOfLines={1} style={styles.hint}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({ hint: { color: colors.foregroundMuted, ...text.caption } }));

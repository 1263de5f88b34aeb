import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** The name in a row of a tree: one line, and a little dimmed until the pointer is on the row. */
export function TreeRowName({ children, testID }: { children: string; testID?: string | undefined }) {
  return (
    <Text numberOfLines={1} dataSet={dataSet} testID={testID} style={styles.name}>
      {children}
    </Text>
  );
}

/** By which the row's style finds it. */
const dataSet = { treeRowName: "" };

const styles = StyleSheet.create(({ colors, text }) => ({
  name: { flexShrink: 1, minWidth: 0, color: colors.foreground, opacity: 0.76, userSelect: "none", ...text.body },
}));

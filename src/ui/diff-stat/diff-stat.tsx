/*
 * Shows the added and removed lines of a change side by side, each shortened by `formatDiffCount`
 * and in its own status colour. A count of zero is shown as well, as +0 or -0.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatDiffCount } from "./format-diff-count";

interface DiffStatProps {
  additions: number;
  deletions: number;
  testID?: string;
}

/** How many lines a change adds and removes. */
export function DiffStat({ additions, deletions, testID }: DiffStatProps) {
  return (
    <View testID={testID} style={styles.row}>
      <Text style={styles.additions}>+{formatDiffCount(additions)}</Text>
      <Text style={styles.deletions}>-{formatDiffCount(deletions)}</Text>
    </View>
  );
}

/**
 * `flexShrink: 0` keeps the counts whole in a narrow row, so whatever stands beside them has to
 * give way.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { flexDirection: "row", alignItems: "center", flexShrink: 0, gap: spacing[1], minHeight: 20 },
  additions: { color: colors.statusSuccess, ...text.caption },
  deletions: { color: colors.statusDanger, ...text.caption },
}));

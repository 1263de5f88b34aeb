import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { CheckoutCommit } from "./checkout-commits";

interface Props {
  commit: Pick<CheckoutCommit, "isOnRemote">;
  isFirst: boolean;
  isLast: boolean;
}

const SIZE = 8;

/** A commit's place in the line of commits: filled once it is pushed. */
export function CommitGraphNode({ commit: { isOnRemote }, isFirst, isLast }: Props) {
  return (
    <View style={styles.lane}>
      {!(isFirst && isLast) && <View style={[styles.rail, isFirst && styles.fromMiddle, isLast && styles.toMiddle]} />}
      <View
        testID={isOnRemote ? "commit-dot-remote" : "commit-dot-local"}
        style={[styles.dot, isOnRemote && styles.pushed]}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing }) => {
  // Into the rows above and below, so that the line has no gaps.
  const reach = -(spacing[1] + 1);
  return {
    lane: { width: SIZE, flexShrink: 0, alignSelf: "stretch", alignItems: "center", justifyContent: "center" },
    rail: {
      position: "absolute",
      top: reach,
      bottom: reach,
      left: (SIZE - 2) / 2,
      width: 2,
      backgroundColor: colors.accent,
    },
    fromMiddle: { top: "50%" },
    toMiddle: { bottom: "50%" },
    dot: {
      width: SIZE,
      height: SIZE,
      borderRadius: borderRadius.full,
      borderWidth: borderWidth[2],
      borderColor: colors.accent,
      backgroundColor: colors.surface0,
    },
    pushed: { backgroundColor: colors.accent },
  };
});

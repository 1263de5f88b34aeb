import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

export type DropSide = "before" | "after";

interface Place {
  /** The place of a tab among `count` tabs. */
  index: number;
  count: number;
  /** Where a dragged tab would land among them; null: not in this row. */
  previewIndex: number | null;
}

/** On which side of a tab the mark stands, if it stands there at all. */
export function resolveDropSide({ index, count, previewIndex }: Place): DropSide | null {
  if (previewIndex === index) return "before";
  return index === count - 1 && previewIndex === count ? "after" : null;
}

/** Shows where a dragged tab would land. */
export function DropMark({ side }: { side: DropSide | null }) {
  return side && <View style={[styles.mark, styles[side]]} />;
}

const styles = StyleSheet.create(({ borderRadius, colors }) => ({
  mark: {
    position: "absolute",
    zIndex: 1,
    top: 2,
    bottom: 2,
    width: 4,
    borderRadius: borderRadius.full,
    backgroundColor: colors.accent,
    pointerEvents: "none",
  },
  before: { left: -2 },
  after: { right: -2 },
}));

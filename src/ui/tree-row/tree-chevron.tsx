/*
 * Draws one right-pointing chevron for both states and turns its box when the folder is open, so
 * the icon itself stays the same.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ChevronRight } from "../icons";
import { ThemedIcon, type IconColor } from "../themed-icon";
import { WORKSPACE_TREE_ICON_SIZE } from "./tree-row-metrics";

const foregroundExtraMuted: IconColor = (colors) => colors.foregroundExtraMuted;

/** Stands before a folder's name, and points down while the folder is open. */
export function TreeChevron({ expanded }: { expanded: boolean }) {
  return (
    <View style={[styles.box, expanded && styles.expanded]}>
      <ThemedIcon icon={ChevronRight} size={WORKSPACE_TREE_ICON_SIZE} color={foregroundExtraMuted} />
    </View>
  );
}

/**
 * The box is square and does not shrink, so a quarter turn about its centre covers the same space
 * and the name beside it stays put.
 */
const styles = StyleSheet.create({
  box: {
    width: WORKSPACE_TREE_ICON_SIZE,
    height: WORKSPACE_TREE_ICON_SIZE,
    flexShrink: 0,
    alignItems: "center",
    justifyContent: "center",
  },
  expanded: { transform: [{ rotate: "90deg" }] },
});

import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { WorkspaceLabelColor } from "@/protocol/workspace-labels";
import type { CommandCenterIcon } from "../commands/command-center-registry";
import { identityForeground } from "../theme/identity-colors";

/** A label's colour, wherever labels are listed. */
export function WorkspaceLabelDot({ color }: { color: WorkspaceLabelColor }) {
  const { colorScheme } = useUnistyles().theme;
  return <View style={[styles.dot, { backgroundColor: identityForeground(color, colorScheme) }]} />;
}

const icons = new Map<WorkspaceLabelColor, CommandCenterIcon>();

/** The dot in an icon's place: always the same component for a colour, so that a list with it stays the same. */
export function getLabelCommandCenterIcon(color: WorkspaceLabelColor): CommandCenterIcon {
  const icon = icons.get(color) ?? (() => <WorkspaceLabelDot color={color} />);
  icons.set(color, icon);
  return icon;
}

const styles = StyleSheet.create(({ borderRadius }) => ({
  dot: { width: 10, height: 10, flexShrink: 0, borderRadius: borderRadius.full },
}));

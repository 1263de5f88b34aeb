import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import type { WorkspaceLabelColor } from "@/protocol/workspace-labels";
import { identityForeground, identityTint } from "../theme/identity-colors";
import { SPACING } from "../theme/scales";

/** How far the chip's text stands in from its ends: where a chip begins a line, it can be moved back by that. */
export const WORKSPACE_LABEL_CHIP_INSET = SPACING[1.5];

export function WorkspaceLabelChip({ name, color }: { name: string; color: WorkspaceLabelColor }) {
  const { colorScheme } = useUnistyles().theme;
  return (
    <View testID={`workspace-label-chip-${name}`} style={[styles.chip, { backgroundColor: identityTint(color) }]}>
      <Text numberOfLines={1} style={[styles.name, { color: identityForeground(color, colorScheme) }]}>
        {name}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, text }) => ({
  chip: { flexShrink: 1, minWidth: 0, paddingHorizontal: WORKSPACE_LABEL_CHIP_INSET, borderRadius: borderRadius.full },
  name: text.caption,
}));

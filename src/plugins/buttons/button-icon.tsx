/*
 * Draws a button's icon in a fixed box, hidden from screen readers and presses. A string names one
 * of the app's icons; anything else is drawn as the plugin's own component, which also gets the
 * button's props.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { PluginIcon } from "../icons/plugin-icon";
import type { PluginButtonEntry } from "../records/buttons";
import type { PluginButtonIcon } from "../records/component-props";
import { useButtonProps } from "./button-environment";

export function ButtonIcon({ entry, icon }: { entry: PluginButtonEntry; icon: PluginButtonIcon }) {
  const props = useButtonProps(entry);
  // Spread last below, so this size and color win over props of the same name.
  const look = { size: entry.placement === "composer" ? 14 : 16, color: props.theme.colors.foregroundMuted };
  // JSX takes only a capitalized name for a component held in a variable.
  const Icon = icon;
  return (
    <View aria-hidden pointerEvents="none" style={buttonIconStyles.box}>
      {typeof Icon === "string" ? <PluginIcon name={Icon} {...look} /> : <Icon {...props} {...look} />}
    </View>
  );
}

/**
 * Clips whatever a plugin draws beyond 16 by 16, so an icon cannot push the title aside.
 */
export const buttonIconStyles = StyleSheet.create({
  box: { width: 16, height: 16, alignItems: "center", justifyContent: "center", overflow: "hidden" },
});

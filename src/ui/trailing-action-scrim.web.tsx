import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SCRIM_WIDTH, type TrailingActionScrimProps } from "./trailing-action-scrim-props";

/** Lies over the end of a line, so that a button can be read on top of whatever stands there. */
export function TrailingActionScrim({ backdrop, testID }: TrailingActionScrimProps) {
  return <View pointerEvents="none" testID={testID} style={[styles.scrim, styles[backdrop]]} />;
}

const fadeInto = (color: string) => ({
  _web: { backgroundImage: `linear-gradient(to right, transparent, ${color} 55%)` },
});

const styles = StyleSheet.create(({ colors }) => ({
  scrim: { position: "absolute", top: 0, right: 0, bottom: 0, width: SCRIM_WIDTH },
  surface0: fadeInto(colors.surface0),
  surface1: fadeInto(colors.surface1),
  surface2: fadeInto(colors.surface2),
  surfaceSidebar: fadeInto(colors.surfaceSidebar),
  surfaceSidebarHover: fadeInto(colors.surfaceSidebarHover),
  surfaceSidebarSelected: fadeInto(colors.surfaceSidebarSelected),
}));

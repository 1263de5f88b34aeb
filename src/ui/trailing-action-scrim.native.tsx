import { useId } from "react";
import { View } from "react-native";
import Svg, { Defs, LinearGradient, Rect, Stop } from "react-native-svg";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { SCRIM_WIDTH, type TrailingActionScrimProps } from "./trailing-action-scrim-props";

/** Lies over the end of a line, so that a button can be read on top of whatever stands there. */
export function TrailingActionScrim({ backdrop, testID }: TrailingActionScrimProps) {
  const color = useUnistyles().theme.colors[backdrop];
  // It becomes part of an address, in which React's own signs would mean something else.
  const id = `trailing-action-scrim-${useId().replace(/[^\w-]/g, "")}`;
  return (
    <View pointerEvents="none" testID={testID} style={styles.scrim}>
      <Svg width="100%" height="100%" preserveAspectRatio="none">
        <Defs>
          <LinearGradient id={id} x1="0%" y1="0%" x2="100%" y2="0%">
            <Stop offset="0%" stopColor={color} stopOpacity={0} />
            <Stop offset="55%" stopColor={color} stopOpacity={1} />
            <Stop offset="100%" stopColor={color} stopOpacity={1} />
          </LinearGradient>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  scrim: { position: "absolute", top: 0, right: 0, bottom: 0, width: SCRIM_WIDTH },
});

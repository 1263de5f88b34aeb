import type { ReactNode } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface Props {
  style?: StyleProp<ViewStyle>;
  testID?: string;
  children: ReactNode;
}

/**
 * A part of a row that is only to be looked at. The row's button lies under it: presses go through to that, and it says
 * all there is to say to screen readers. What can be pressed itself stands beside such parts, since no button may lie
 * within another.
 */
export function RowFace({ style, testID, children }: Props) {
  return (
    <View aria-hidden testID={testID} style={[styles.face, style]}>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ face: { pointerEvents: "none" } });

/*
 * Draws four corner marks around a square in the middle, with the pairing status and the error
 * below it. It is laid absolutely over its parent, so it must come after the camera view there to
 * be seen. Touches pass through it.
 */
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

interface Props {
  /**
   * Null draws nothing, whereas an empty string would still draw its padded box.
   */
  status: string | null;
  error: string | null;
}

/** Lies over the camera's picture and shows where the code belongs. */
export function ScanFrame({ status, error }: Props) {
  return (
    <View style={styles.overlay}>
      <View style={styles.frame}>
        <View style={[styles.corner, styles.topLeft]} />
        <View style={[styles.corner, styles.topRight]} />
        <View style={[styles.corner, styles.bottomLeft]} />
        <View style={[styles.corner, styles.bottomRight]} />
      </View>
      {status !== null && <Text style={styles.text}>{status}</Text>}
      {error !== null && (
        <Text role="alert" style={styles.text}>
          {error}
        </Text>
      )}
    </View>
  );
}

/**
 * Each corner is a box of 36 with only its two outer borders drawn. On a side of 260 that leaves
 * 260 - 2 * 36 = 188 open between the marks.
 */
const STROKE = 4;
/**
 * Rounds just the outermost corner of each box, where its two borders meet.
 */
const RADIUS = 12;

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  overlay: {
    position: "absolute",
    inset: 0,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[4],
    padding: spacing[4],
    pointerEvents: "none",
  },
  frame: { width: 260, height: 260 },
  corner: { position: "absolute", width: 36, height: 36, borderColor: colors.accent },
  topLeft: { top: 0, left: 0, borderTopWidth: STROKE, borderLeftWidth: STROKE, borderTopLeftRadius: RADIUS },
  topRight: { top: 0, right: 0, borderTopWidth: STROKE, borderRightWidth: STROKE, borderTopRightRadius: RADIUS },
  bottomLeft: {
    bottom: 0,
    left: 0,
    borderBottomWidth: STROKE,
    borderLeftWidth: STROKE,
    borderBottomLeftRadius: RADIUS,
  },
  bottomRight: {
    bottom: 0,
    right: 0,
    borderBottomWidth: STROKE,
    borderRightWidth: STROKE,
    borderBottomRightRadius: RADIUS,
  },
  // On a ground of its own: behind it is whatever the camera sees.
  text: {
    overflow: "hidden",
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface0,
    color: colors.foreground,
    ...text.body,
    textAlign: "center",
  },
}));

/*
 * Draws a dot inside a ring: a faint full circle, and over it a brighter arc that turns. Only the
 * arc lies in `TurningBox`, so the circle and the dot stand still. The frame is larger than the
 * ring by the halo on each side, which shows the backdrop's colour.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { STATUS_INDICATOR_FILLED_DOT_SIZE } from "../controls/status-dot-color";
import { STATUS_RING_FRAME_SIZE, STATUS_RING_SIZE, STATUS_RING_STROKE } from "./status-ring-geometry";
import { TurningBox } from "./turning-box";

/** The surface behind the ring, in whose colour it stands out from an icon below. */
export type StatusRingBackdrop =
  | "surface0"
  | "surface1"
  | "surface2"
  | "surfaceSidebar"
  | "surfaceSidebarHover"
  | "surfaceSidebarSelected";

/** Says that something is at work. Where it stands alone, it needs a name for screen readers. */
export function StatusRing({ backdrop }: { backdrop?: StatusRingBackdrop | undefined }) {
  // Without a backdrop the frame is transparent but keeps its size, so the layout is the same.
  // Later children are painted over earlier ones.
  return (
    <View style={[styles.frame, backdrop && styles[backdrop]]}>
      <View style={[styles.circle, styles.track]} />
      <TurningBox size={STATUS_RING_SIZE}>
        <View style={[styles.circle, styles.head]} />
      </TurningBox>
      <View style={styles.dot} />
    </View>
  );
}

/**
 * The surface styles must be named as in `StatusRingBackdrop`, since the prop picks them by name.
 * `track` and `dot` are absolute without offsets: they take no room beside the turning box, and
 * the frame's alignment centres them. `head` colours only its top border, so a quarter of the
 * circle shows; coloured all round, its turning could not be seen.
 */
const styles = StyleSheet.create(({ colors }) => ({
  frame: {
    alignItems: "center",
    justifyContent: "center",
    width: STATUS_RING_FRAME_SIZE,
    height: STATUS_RING_FRAME_SIZE,
    borderRadius: STATUS_RING_FRAME_SIZE / 2,
  },
  surface0: { backgroundColor: colors.surface0 },
  surface1: { backgroundColor: colors.surface1 },
  surface2: { backgroundColor: colors.surface2 },
  surfaceSidebar: { backgroundColor: colors.surfaceSidebar },
  surfaceSidebarHover: { backgroundColor: colors.surfaceSidebarHover },
  surfaceSidebarSelected: { backgroundColor: colors.surfaceSidebarSelected },
  circle: {
    width: STATUS_RING_SIZE,
    height: STATUS_RING_SIZE,
    borderRadius: STATUS_RING_SIZE / 2,
    borderWidth: STATUS_RING_STROKE,
  },
  track: { position: "absolute", borderColor: colors.statusDotRunning, opacity: 0.3 },
  head: { borderColor: "transparent", borderTopColor: colors.statusDotRunning, opacity: 0.9 },
  dot: {
    position: "absolute",
    width: STATUS_INDICATOR_FILLED_DOT_SIZE,
    height: STATUS_INDICATOR_FILLED_DOT_SIZE,
    borderRadius: STATUS_INDICATOR_FILLED_DOT_SIZE / 2,
    backgroundColor: colors.statusDotRunning,
  },
}));

/*
 * Draws the icon of a tab in a square box and lays a sign of its status over the lower right
 * corner. The status bucket is turned into a colour first, and without a colour there is no sign.
 * Otherwise the bucket picks the shape: a ring, an alert or, for the rest, a plain dot.
 */
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import {
  getStatusDotColor,
  STATUS_INDICATOR_ALERT_SIZE,
  STATUS_INDICATOR_DOT_SIZE,
} from "@/ui/controls/status-dot-color";
import { CircleAlert } from "@/ui/icons";
import { StatusRing, type StatusRingBackdrop } from "@/ui/status-ring/status-ring";
import { getStatusRingOffset } from "@/ui/status-ring/status-ring-geometry";
import type { WorkspaceTabPresentation } from "./tab-presentation";

interface Props {
  presentation: Pick<WorkspaceTabPresentation, "icon" | "statusBucket">;
  active?: boolean;
  size?: number;
  /** The surface behind the icon, from which its status stands out. */
  backdrop?: StatusRingBackdrop;
}

/** A tab's icon, with what its agent is at on the corner. */
export function WorkspaceTabIcon({ presentation, active = false, size = 14, backdrop = "surface0" }: Props) {
  const { colors } = useUnistyles().theme;
  // Renamed with a capital, since JSX takes a lowercase tag for a built-in element and not for a
  // component held in a variable.
  const { icon: Icon, statusBucket } = presentation;
  return (
    <View style={[styles.box, inlineDynamicStyle({ width: size, height: size })]}>
      <Icon size={size} color={active ? colors.foreground : colors.foregroundMuted} />
      <Status bucket={statusBucket} backdrop={backdrop} />
    </View>
  );
}

/**
 * The distance from the right and bottom edges of the box; a negative one, such as -2, lets the
 * sign stick out by 2.
 */
const atCorner = (offset: number) => inlineDynamicStyle({ position: "absolute", right: offset, bottom: offset });
const DOT_OFFSET = -2;

function Status({ bucket, backdrop }: { bucket: string | null; backdrop: StatusRingBackdrop }) {
  const { theme } = useUnistyles();
  const backgroundColor = getStatusDotColor({ theme, bucket });
  if (!backgroundColor) return null;
  if (bucket === "running") {
    return (
      <View
        role="progressbar"
        aria-label="Agent running"
        style={atCorner(getStatusRingOffset(DOT_OFFSET, STATUS_INDICATOR_DOT_SIZE))}
      >
        <StatusRing backdrop={backdrop} />
      </View>
    );
  }
  if (bucket === "needs_input") {
    return (
      <View style={atCorner(-3)}>
        <CircleAlert size={STATUS_INDICATOR_ALERT_SIZE} color={theme.colors.surface0} fill={backgroundColor} />
      </View>
    );
  }
  // A rim in the colour of the surface behind parts the dot from the icon that it overlaps; with
  // another backdrop the rim itself would show.
  const borderColor = theme.colors[backdrop];
  return <View style={[styles.dot, atCorner(DOT_OFFSET), inlineDynamicStyle({ backgroundColor, borderColor })]} />;
}

const styles = StyleSheet.create({
  box: { flexShrink: 0, alignItems: "center", justifyContent: "center" },
  dot: {
    width: STATUS_INDICATOR_DOT_SIZE,
    height: STATUS_INDICATOR_DOT_SIZE,
    borderRadius: STATUS_INDICATOR_DOT_SIZE / 2,
    borderWidth: 1,
  },
});

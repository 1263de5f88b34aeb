/*
 * Registers a drop target over one pane's content and, when the preview names that pane, draws a
 * highlight inside it at the previewed position. The div takes no pointer events itself: dnd-kit
 * finds it by its measured rectangle, and the data registered with it tells the drag code which
 * pane it stands for.
 */
import { useDroppable } from "@dnd-kit/core";
import type { CSSProperties } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { SplitDropPosition, SplitDropPreview } from "./drop-position";
import { buildSplitDropZoneId, type SplitPaneDropData } from "./tab-drag-data";

interface Props {
  paneId: string;
  preview: SplitDropPreview | null;
  /** Where the pane's content is. */
  style: CSSProperties;
}

/** Takes a tab that is dropped on a pane's content, and shows where it would land. Is there only during a drag. */
export function SplitDropZone({ paneId, preview, style }: Props) {
  const data: SplitPaneDropData = { kind: "split-pane-drop", paneId };
  const { setNodeRef } = useDroppable({ id: buildSplitDropZoneId(paneId), data });
  return (
    <div ref={setNodeRef} style={{ position: "absolute", pointerEvents: "none", ...style }}>
      {preview?.paneId === paneId && <View style={[styles.preview, styles[preview.position]]} />}
    </div>
  );
}

/**
 * Pushes in the edge opposite the named one, so that the mark covers half of the zone: for
 * "right", left is 50% and the other three are 0. "center" has no half and gets its own inset
 * style below.
 */
const half = (position: SplitDropPosition) => ({
  top: position === "bottom" ? ("50%" as const) : 0,
  bottom: position === "top" ? ("50%" as const) : 0,
  left: position === "right" ? ("50%" as const) : 0,
  right: position === "left" ? ("50%" as const) : 0,
});

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  preview: {
    position: "absolute",
    borderWidth: 2,
    borderColor: colors.accent,
    borderRadius: borderRadius.md,
    backgroundColor: `color-mix(in srgb, ${colors.accent} 60%, transparent)`,
  },
  center: { top: spacing[2], bottom: spacing[2], left: spacing[2], right: spacing[2] },
  left: half("left"),
  right: half("right"),
  top: half("top"),
  bottom: half("bottom"),
}));

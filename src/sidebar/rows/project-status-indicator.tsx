/*
 * Draws a project's icon in a fixed slot and, when there is something to report, lays a status
 * badge over its bottom right corner. A bucket of null or "done" leaves the icon bare. The running
 * state is a ring placed by an offset of its own; the other states put a mark on a disc in the
 * row's colour, which sets it off from the icon.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { STATUS_INDICATOR_ALERT_SIZE } from "@/ui/controls/status-dot-color";
import { StatusRing } from "@/ui/status-ring/status-ring";
import { getStatusRingOffset } from "@/ui/status-ring/status-ring-geometry";
import { STATUS_BUCKET_LABELS } from "../model/status-groups";
import type { SidebarStatusBucket } from "../model/workspace-entry";
import { ProjectIconView } from "../project-icons/project-icon-view";
import type { RowBackdrop } from "./row-backdrop";
import { NeedsInputMark, StatusDot } from "./status-marks";

interface Props {
  iconDataUri: string | null | undefined;
  projectName: string;
  projectViewKey: string;
  /** Null: nothing is known, or the rows below the project say it. */
  bucket: SidebarStatusBucket | null;
  /**
   * Must be the surface the row is drawn in at the moment, or the disc shows as a patch of another
   * colour.
   */
  backdrop: RowBackdrop;
  testID?: string;
}

/** A project's icon, with what matters most of its workspaces on its corner. */
export function ProjectStatusIndicator({ bucket, backdrop, testID, ...project }: Props) {
  // Follows the same condition as the badge below: "failed" gives
  // "project-status-indicator-failed", while null and "done" both give "project-icon-only". A
  // testID from the caller replaces either.
  const defaultID = bucket && bucket !== "done" ? `project-status-indicator-${bucket}` : "project-icon-only";
  return (
    <View testID={testID ?? defaultID} style={styles.slot}>
      <View>
        <ProjectIconView {...project} size={16} />
        {bucket && bucket !== "done" && <StatusBadge bucket={bucket} backdrop={backdrop} />}
      </View>
    </View>
  );
}

/**
 * Leaving "done" out of the type makes callers check for it first, so no empty disc is drawn.
 */
function StatusBadge({ bucket, backdrop }: { bucket: Exclude<SidebarStatusBucket, "done">; backdrop: RowBackdrop }) {
  // The ring takes the backdrop itself, so it gets no disc behind it.
  const isRunning = bucket === "running";
  return (
    <View
      role="img"
      aria-label={STATUS_BUCKET_LABELS[bucket]}
      testID="project-status-badge"
      style={isRunning ? styles.ring : [styles.disc, styles[backdrop]]}
    >
      {isRunning && <StatusRing backdrop={backdrop} />}
      {bucket === "needs_input" && <NeedsInputMark />}
      {(bucket === "failed" || bucket === "attention") && <StatusDot bucket={bucket} />}
    </View>
  );
}

/**
 * Negative, so that the badge stands out past the icon by 4 to the right and below. It is measured
 * from the inner view, which wraps the icon alone, and not from the wider slot.
 */
const EDGE = -4;
/**
 * Worked out from the disc's edge and size, so the ring's place is tied to both.
 */
const ringEdge = getStatusRingOffset(EDGE, STATUS_INDICATOR_ALERT_SIZE);

/**
 * The last three keys are the values of RowBackdrop, since the disc looks its colour up by that
 * name. A new backdrop needs a key here too.
 */
const styles = StyleSheet.create(({ borderRadius, colors, iconSize }) => ({
  slot: { width: iconSize.md, height: 20, flexShrink: 0, alignItems: "center", justifyContent: "center" },
  ring: { position: "absolute", right: ringEdge, bottom: ringEdge },
  disc: {
    position: "absolute",
    right: EDGE,
    bottom: EDGE,
    width: STATUS_INDICATOR_ALERT_SIZE,
    height: STATUS_INDICATOR_ALERT_SIZE,
    borderRadius: borderRadius.full,
    alignItems: "center",
    justifyContent: "center",
    overflow: "hidden",
  },
  surfaceSidebar: { backgroundColor: colors.surfaceSidebar },
  surfaceSidebarHover: { backgroundColor: colors.surfaceSidebarHover },
  surfaceSidebarSelected: { backgroundColor: colors.surfaceSidebarSelected },
}));

/*
 * Turns a workspace's status bucket into the small mark in front of its name, and supplies the
 * alert and dot that other indicators draw too. WorkspaceStatusIndicator fixes the slot and lets
 * archiving override the bucket; Mark then picks the drawing. Colours for the alert and the dots
 * come from getStatusDotColor, so they follow the theme.
 */
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import {
  getStatusDotColor,
  STATUS_INDICATOR_ALERT_SIZE,
  STATUS_INDICATOR_DOT_SIZE,
  STATUS_INDICATOR_FILLED_DOT_SIZE,
} from "@/ui/controls/status-dot-color";
import { CircleAlert, Folder, FolderGit2, Monitor } from "@/ui/icons";
import { StatusRing } from "@/ui/status-ring/status-ring";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { SidebarStatusBucket, SidebarWorkspaceEntry } from "../model/workspace-entry";
import type { RowBackdrop } from "./row-backdrop";

/** An agent waits for an answer. */
export function NeedsInputMark() {
  const { theme } = useUnistyles();
  // The status colour fills the circle, while the icon's own colour is that of the surface.
  const fill = getStatusDotColor({ theme, bucket: "needs_input" }) ?? undefined;
  return <CircleAlert size={STATUS_INDICATOR_ALERT_SIZE} color={theme.colors.surface0} fill={fill} />;
}

/**
 * Takes any string as its bucket. One without a colour still takes up its room, but nothing is
 * seen there.
 */
export function StatusDot({ bucket, size = STATUS_INDICATOR_FILLED_DOT_SIZE }: { bucket: string; size?: number }) {
  const { theme } = useUnistyles();
  const backgroundColor = getStatusDotColor({ theme, bucket }) ?? undefined;
  // Half the size as radius makes a circle: a dot of 8 gets a radius of 4.
  return <View style={{ width: size, height: size, borderRadius: size / 2, backgroundColor }} />;
}

function getKindIcon(kind: SidebarWorkspaceEntry["workspaceKind"]) {
  // Every kind besides a local checkout and a worktree ends up with the plain folder.
  if (kind === "local_checkout") return Monitor;
  return kind === "worktree" ? FolderGit2 : Folder;
}

interface Props {
  bucket: SidebarStatusBucket;
  kind: SidebarWorkspaceEntry["workspaceKind"];
  /** The workspace is being archived. */
  isLoading: boolean;
  /**
   * Used by the failed mark alone, to part its dot from the icon.
   */
  backdrop: RowBackdrop;
}

/** How a workspace is doing, in front of its name. */
export function WorkspaceStatusIndicator({ bucket, kind, isLoading, backdrop }: Props) {
  // While archiving, the ring turns whatever the bucket is, but the test id says "loading", so
  // tests can tell it from a running agent.
  return (
    <View testID={`workspace-status-indicator-${isLoading ? "loading" : bucket}`} style={styles.slot}>
      <Mark bucket={isLoading ? "running" : bucket} kind={kind} backdrop={backdrop} />
    </View>
  );
}

function Mark({ bucket, kind, backdrop }: Omit<Props, "isLoading">) {
  // There is no default: a bucket added to the type needs a case here, or its slot stays empty.
  switch (bucket) {
    case "running":
      return <StatusRing />;
    case "needs_input":
      return <NeedsInputMark />;
    case "attention":
      return <StatusDot bucket={bucket} />;
    case "done":
      return <View style={styles.idle} />;
    // The one state that keeps the workspace's kind in sight, with the dot on the icon's corner.
    // The dot is 2 smaller because the corner's border adds 1 on each side: a dot size of 8 would
    // give 6 + 2 = 8 in all.
    case "failed":
      return (
        <View>
          <ThemedIcon icon={getKindIcon(kind)} size={14} color={foregroundMuted} />
          <View style={[styles.corner, styles[backdrop]]}>
            <StatusDot bucket={bucket} size={STATUS_INDICATOR_DOT_SIZE - 2} />
          </View>
        </View>
      );
  }
}

/**
 * The surface keys must match the values of RowBackdrop, by which the corner looks up its border
 * colour.
 */
const styles = StyleSheet.create(({ borderRadius, colors, iconSize }) => ({
  // As high as a line of text, so that it stands beside the first one.
  slot: { width: iconSize.md, height: 20, flexShrink: 0, alignItems: "center", justifyContent: "center" },
  idle: {
    width: STATUS_INDICATOR_FILLED_DOT_SIZE,
    height: STATUS_INDICATOR_FILLED_DOT_SIZE,
    borderRadius: borderRadius.full,
    backgroundColor: colors.foregroundExtraMuted,
    opacity: 0.3,
  },
  corner: {
    position: "absolute",
    right: -3,
    bottom: -3,
    borderWidth: 1,
    borderRadius: borderRadius.full,
  },
  surfaceSidebar: { borderColor: colors.surfaceSidebar },
  surfaceSidebarHover: { borderColor: colors.surfaceSidebarHover },
  surfaceSidebarSelected: { borderColor: colors.surfaceSidebarSelected },
}));

/*
 * Fills the trailing end of a sidebar row's first line with a timestamp or a diff stat, and lays
 * the row's menu button over it. Hover, shortcut and menu state come down from the row,
 * `resolveTrailingActionVisibility` turns them into what is shown, and no state is kept here.
 * While the menu is up, the content beneath is made transparent rather than removed, so that the
 * line keeps its width.
 */
import type { ReactNode } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { DiffStat } from "@/ui/diff-stat/diff-stat";
import { useCompactTimeAgo } from "@/ui/relative-time/use-compact-time-ago";
import { TrailingActionScrim } from "@/ui/trailing-action-scrim";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import type { RowBackdrop } from "./row-backdrop";
import { RowFace } from "./row-face";
import { useRowLook } from "./row-look";
import { rowStyles } from "./row-styles";
import { hasSidebarWorkspaceTrailing, resolveTrailingActionVisibility } from "./trailing-visibility";

interface Props {
  entry: SidebarWorkspaceEntry;
  backdrop: RowBackdrop;
  isHovered: boolean;
  showShortcut: boolean;
  /**
   * Speaks of the menu behind this button; the row's context menu does not count.
   */
  isMenuOpen: boolean;
  /** The button that opens the row's menu. */
  menu: ReactNode;
}

/** The end of a row's first line: what has changed, or since when it is so, and the row's menu. */
export function WorkspaceRowRightGroup({ entry, backdrop, isHovered, showShortcut, isMenuOpen, menu }: Props) {
  const { sidebarWorkspaceTrailing: trailing, isTouchPlatform } = useRowLook();
  const hasContent = hasSidebarWorkspaceTrailing(entry, trailing);
  const { trailingPresentation, showKebab, showScrim } = resolveTrailingActionVisibility({
    hasContent,
    isHovered,
    isTouchPlatform,
    showShortcut,
  });
  // An open menu keeps its button mounted after the pointer has left the row. Without this the
  // `menu` node would be unmounted with its menu still open.
  const showsMenu = showKebab || isMenuOpen;
  return (
    <View style={[styles.slot, rowStyles.around, isTouchPlatform && styles.reserved]}>
      {trailingPresentation !== "absent" && (
        // The menu's button covers most of it, and what would look out beside it tells nothing.
        <RowFace style={(trailingPresentation === "hidden" || showsMenu) && styles.hidden}>
          {trailing === "timestamp" ? (
            <WorkspaceTimestamp date={entry.statusEnteredAt} />
          ) : (
            entry.diffStat && <DiffStat {...entry.diffStat} />
          )}
        </RowFace>
      )}
      {showsMenu && (
        <>
          {showScrim && <TrailingActionScrim backdrop={backdrop} testID="sidebar-workspace-trailing-scrim" />}
          <View style={[styles.menu, rowStyles.onTop]}>{menu}</View>
        </>
      )}
    </View>
  );
}

/**
 * The hook sits in a component of its own, so that it runs only while a timestamp is mounted.
 * `date` may be null and goes to the hook as it is.
 */
function WorkspaceTimestamp({ date }: { date: Date | null }) {
  return (
    <Text numberOfLines={1} testID="sidebar-workspace-timestamp" style={styles.timestamp}>
      {useCompactTimeAgo(date)}
    </Text>
  );
}

/**
 * The menu is placed absolutely and adds nothing to the slot's size. That is why `minHeight` holds
 * the line open when there is no content, and `reserved` keeps a width for the button on touch.
 */
const styles = StyleSheet.create(({ colors, text }) => ({
  slot: { position: "relative", flexShrink: 0, minHeight: 20, alignItems: "flex-end" },
  reserved: { minWidth: 18 },
  hidden: { opacity: 0 },
  menu: { position: "absolute", top: 0, right: 0 },
  timestamp: { flexShrink: 0, color: colors.foregroundExtraMuted, ...text.caption, lineHeight: 20 },
}));

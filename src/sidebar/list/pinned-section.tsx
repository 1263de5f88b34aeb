/*
 * Draws the pinned workspaces as one section: a header that folds it, a draggable list, and a
 * toggle for the rows past the limit. Two separate states decide what is seen. Collapsed lives in
 * the sidebar sections store, while expanded is local and is lost on unmount; folding the section
 * leaves expanded as it is. The parent draws each row through renderRow, and a finished drag goes
 * to savePinnedOrder.
 */
import { useRef, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getSidebarSectionsStore } from "@/replica/sidebar-sections/sidebar-sections-store";
import { useSidebarSections } from "@/replica/sidebar-sections/use-sidebar-sections";
import { usePointerOver } from "@/ui/attention/use-pointer-over";
import { DraggableList } from "@/ui/draggable-list/draggable-list";
import type { DraggableItemState } from "@/ui/draggable-list/draggable-list-props";
import { ChevronDown, ChevronRight } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { SidebarWorkspacePlacement } from "../model/sidebar-projects";
import { useRowLook } from "../rows/row-look";
import { SidebarGroupToggleRow } from "./group-toggle-row";
import { useLimitedSidebarGroup } from "./limited-group";
import { savePinnedOrder } from "./save-dragged-order";

/**
 * Defined outside the component, so the list gets the same function on each render. The saved
 * order is made of these same keys.
 */
const keyOf = ({ workspaceKey }: SidebarWorkspacePlacement) => workspaceKey;

interface Props {
  places: readonly SidebarWorkspacePlacement[];
  renderRow: (place: SidebarWorkspacePlacement, state: DraggableItemState) => ReactNode;
}

/** The pinned workspaces of all projects, above everything else. */
export function PinnedSection({ places, renderRow }: Props) {
  // Subscribes to this one flag. The header's press goes through getState instead, which needs no
  // subscription.
  const collapsed = useSidebarSections(({ collapsedPinned }) => collapsedPinned);
  const { visibleItems, hiddenItems, expanded, canToggle, toggleExpanded } = useLimitedSidebarGroup(places);
  // Has to stay below the hooks, which React needs in the same order on each render. With nothing
  // pinned even the header is gone, but expanded survives for as long as the section stays
  // mounted.
  if (places.length === 0) return null;
  return (
    <View testID="sidebar-pinned-section" style={styles.section}>
      <PinnedSectionHeader
        collapsed={collapsed}
        onToggle={() => getSidebarSectionsStore().getState().togglePinnedCollapsed()}
      />
      {!collapsed && (
        <DraggableList
          data={visibleItems}
          keyExtractor={keyOf}
          renderItem={renderRow}
          onDragEnd={savePinnedOrder}
          testID="sidebar-pinned-list"
        />
      )}
      {!collapsed && canToggle && (
        <SidebarGroupToggleRow
          expanded={expanded}
          hiddenWorkspaces={hiddenItems}
          onPress={toggleExpanded}
          testID="sidebar-pinned-show-more"
        />
      )}
    </View>
  );
}

/**
 * Its chevron is always there on touch platforms, where no pointer can reveal it, and on a folded
 * section, as a sign that there is more. An open section elsewhere shows it only under the
 * pointer.
 */
function PinnedSectionHeader({ collapsed, onToggle }: { collapsed: boolean; onToggle: () => void }) {
  const { t } = useTranslation();
  const { isTouchPlatform } = useRowLook();
  const view = useRef<HostInstance>(null);
  const [isOver, setIsOver] = useState(false);
  usePointerOver(view, setIsOver);
  return (
    <Pressable
      ref={view}
      role="button"
      aria-expanded={!collapsed}
      testID="sidebar-pinned-section-header"
      onPress={onToggle}
      style={styles.header}
    >
      <Text style={styles.title}>{t("sidebar.pinned.title")}</Text>
      {(isOver || isTouchPlatform || collapsed) && (
        <ThemedIcon icon={collapsed ? ChevronRight : ChevronDown} size={12} color={foregroundMuted} />
      )}
    </Pressable>
  );
}

/**
 * Because of alignSelf the header is as wide as its content, so a press on the empty space to its
 * right does not fold the section.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  section: { marginBottom: spacing[3] },
  header: {
    flexDirection: "row",
    alignItems: "center",
    alignSelf: "flex-start",
    gap: spacing[1],
    minHeight: { xs: 44, md: 36 },
    paddingHorizontal: spacing[2],
  },
  title: { color: colors.foregroundMuted, ...text.caption },
}));

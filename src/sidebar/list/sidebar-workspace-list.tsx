import { StyleSheet } from "react-native-unistyles";
import { useHostBadges } from "@/host-runtime/hosts/use-host-badges";
import { hasActiveSidebarLabelFilter } from "@/replica/sidebar-view/sidebar-view-state";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { DragScrollView } from "@/ui/draggable-list/drag-scroll-view";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { shouldShowSidebarHostLabels } from "../model/sidebar-projects";
import { useProjectIcons } from "../project-icons/use-project-icons";
import { RowLookProvider, useSharedRowLook } from "../rows/row-look";
import { ProjectModeList } from "./project-mode-list";
import { StatusModeList } from "./status-mode-list";
import type { SidebarWorkspaceListProps } from "./workspace-list-props";

const noNumbers: ReadonlyMap<string, number> = new Map();

/** Every workspace that the filters let through: what needs the person, at a glance. */
export function SidebarWorkspaceList(props: SidebarWorkspaceListProps) {
  const { groupMode, projects, projectIconTargets, hasProjectsBeforeFilter, shortcutIndexByWorkspaceKey } = props;
  const look = useSharedRowLook(groupMode);
  const hostBadgeByServerId = useHostBadges({
    enabled: look.sidebarRowItems.host && shouldShowSidebarHostLabels(projects),
  });
  const iconByViewKey = useProjectIcons(projectIconTargets);
  const showsNumbers = useKeyboardShortcutsStore(({ showShortcutBadges }) => showShortcutBadges);
  const hasLabelFilter = useSidebarView(({ labelFilter }) => hasActiveSidebarLabelFilter(labelFilter));
  const hasHostFilter = useSidebarView(({ hostFilters }) => hostFilters.length > 0);
  const isFilterEmpty = hasLabelFilter && hasProjectsBeforeFilter && projects.length === 0;
  const List = groupMode === "project" ? ProjectModeList : StatusModeList;
  return (
    <RowLookProvider value={look}>
      <DragScrollView
        showsVerticalScrollIndicator={false}
        contentContainerStyle={styles.list}
        testID={groupMode === "project" ? "sidebar-project-workspace-list-scroll" : "sidebar-status-list-scroll"}
      >
        <List
          {...props}
          iconByViewKey={iconByViewKey}
          hostBadgeByServerId={hostBadgeByServerId}
          numbersByKey={showsNumbers ? shortcutIndexByWorkspaceKey : noNumbers}
          isFilterEmpty={isFilterEmpty}
          hasFilter={isFilterEmpty || hasHostFilter || props.hasActiveProjectFilter}
        />
      </DragScrollView>
    </RowLookProvider>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  // No column that is laid out whole whenever one row changes.
  list: { padding: spacing[2], paddingVertical: spacing[3], _web: { display: "block" } },
}));

/*
 * Frames the sidebar's list: pinned rows first, then the header, then the projects or the status
 * groups, or a notice when there is nothing to show. It gathers here what rows need, such as the
 * selected key, icons, host badges and shortcut numbers, and hands it on to the list for the
 * chosen grouping. Pinned rows are drawn from the same values, so both kinds agree on what is
 * selected and numbered.
 */
import { usePathname } from "expo-router";
import { StyleSheet } from "react-native-unistyles";
import { useHostBadges } from "@/host-runtime/hosts/use-host-badges";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { hasActiveSidebarLabelFilter, type SidebarGroupMode } from "@/replica/sidebar-view/sidebar-view-state";
import { useSidebarView } from "@/replica/sidebar-view/use-sidebar-view";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { DragScrollView } from "@/ui/draggable-list/drag-scroll-view";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { WorkspaceHoverCardProvider } from "../hover-card/workspace-hover-card";
import { shouldShowSidebarHostLabels, type SidebarWorkspacePlacement } from "../model/sidebar-projects";
import { useProjectIcons } from "../project-icons/use-project-icons";
import { RowLookProvider, useSharedRowLook } from "../rows/row-look";
import { SidebarAwayState, SidebarFilterEmptyState } from "./empty-states";
import { ListedWorkspaceRow } from "./listed-workspace-row";
import { PinnedSection } from "./pinned-section";
import { ProjectModeList } from "./project-mode-list";
import { SidebarStatusWorkspaceList } from "./sidebar-status-workspace-list";
import type { SidebarWorkspaceListProps } from "./workspace-list-props";

/**
 * One map for good. A new empty one in each render would look like a change to everything that
 * gets it.
 */
const noNumbers: ReadonlyMap<string, number> = new Map();

/** The key of the workspace on screen. */
function useSelectedKey(groupMode: SidebarGroupMode): string | null {
  const onPath = parseHostWorkspaceRouteFromPathname(usePathname());
  const active = useActiveWorkspaceSelection();
  const selected = groupMode === "project" ? onPath : active;
  return selected && buildWorkspaceKey(selected);
}

/** Every workspace that the filters let through: what needs the person, at a glance. */
export function SidebarWorkspaceList({ listHeaderComponent, ...props }: SidebarWorkspaceListProps) {
  const { groupMode, projects, pinnedGroups, projectIconTargets, hasProjectsBeforeFilter } = props;
  const look = useSharedRowLook(groupMode);
  // Badges are asked for only when the rows' settings include the host and the projects call for
  // telling hosts apart.
  const hostBadgeByServerId = useHostBadges({
    enabled: look.sidebarRowItems.host && shouldShowSidebarHostLabels(projects),
  });
  const iconByViewKey = useProjectIcons(projectIconTargets);
  const showsNumbers = useKeyboardShortcutsStore(({ showShortcutBadges }) => showShortcutBadges);
  // While the badges are hidden, a new order of shortcuts does not reach the rows, since they keep
  // getting the same empty map.
  const numbersByKey = showsNumbers ? props.shortcutIndexByWorkspaceKey : noNumbers;
  const selectedKey = useSelectedKey(groupMode);
  const hasLabelFilter = useSidebarView(({ labelFilter }) => hasActiveSidebarLabelFilter(labelFilter));
  const hasHostFilter = useSidebarView(({ hostFilters }) => hostFilters.length > 0);
  // True only if the label filter is on and there were projects before filtering: three before and
  // none after is an empty filter, none before is not. It is checked ahead of the away notice, so
  // it wins when both would fit.
  const isFilterEmpty = hasLabelFilter && hasProjectsBeforeFilter && projects.length === 0;
  const hasFilter = isFilterEmpty || hasHostFilter || props.hasActiveProjectFilter;
  // By project, the header goes when no unpinned project is left and nothing is filtered. A filter
  // keeps it, even with an empty list, so its menu stays within reach.
  const hasHeader = groupMode === "status" || pinnedGroups.unpinnedProjects.length > 0 || hasFilter;
  // Two different components, so a change of grouping unmounts one list and mounts the other, and
  // state kept inside them does not carry over.
  const List = groupMode === "project" ? ProjectModeList : SidebarStatusWorkspaceList;

  // The state handed in by the pinned section is spread first, so the props named after it win
  // over any of the same name.
  const renderPinned = ({ workspaceKey, serverId, projectViewKey }: SidebarWorkspacePlacement, state: object) => (
    <ListedWorkspaceRow
      {...state}
      workspaceKey={workspaceKey}
      selected={workspaceKey === selectedKey}
      hostBadge={hostBadgeByServerId.get(serverId)}
      projectIconDataUri={iconByViewKey.get(projectViewKey) ?? null}
      shortcutNumber={numbersByKey.get(workspaceKey)}
      onBeforeOpen={props.onWorkspacePress}
    />
  );
  return (
    <RowLookProvider value={look}>
      <WorkspaceHoverCardProvider>
        <DragScrollView
          showsVerticalScrollIndicator={false}
          contentContainerStyle={styles.list}
          testID={groupMode === "project" ? "sidebar-project-workspace-list-scroll" : "sidebar-status-list-scroll"}
        >
          <PinnedSection places={pinnedGroups.pinnedChats} renderRow={renderPinned} />
          {/* The same in both ways of grouping: who changes from one to the other keeps the focus on the menu in it. */}
          {hasHeader && listHeaderComponent}
          {isFilterEmpty ? (
            <SidebarFilterEmptyState />
          ) : projects.length === 0 && props.isIncomplete ? (
            <SidebarAwayState />
          ) : (
            <List
              {...props}
              selectedKey={selectedKey}
              iconByViewKey={iconByViewKey}
              hostBadgeByServerId={hostBadgeByServerId}
              numbersByKey={numbersByKey}
            />
          )}
        </DragScrollView>
      </WorkspaceHoverCardProvider>
    </RowLookProvider>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  // No column that is laid out whole whenever one row changes.
  list: { padding: spacing[2], paddingVertical: spacing[3], _web: { display: "block" } },
}));

import { usePathname } from "expo-router";
import { useHosts } from "@/host-runtime/use-hosts";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { useHostFeatureMap } from "@/session/host-features";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { DraggableList } from "@/ui/draggable-list/draggable-list";
import type { DraggableItemState } from "@/ui/draggable-list/draggable-list-props";
import { useStableValue } from "@/ui/use-stable-value";
import type { SidebarProject, SidebarWorkspacePlacement } from "../model/sidebar-projects";
import { WorkspaceRow } from "../rows/workspace-row";
import { SidebarFilterEmptyState, SidebarProjectEmptyState } from "./empty-states";
import { PinnedSection } from "./pinned-section";
import { ProjectBlock } from "./project-block";
import { saveProjectOrder } from "./save-dragged-order";
import type { WorkspaceListProps } from "./workspace-list-props";

const keyOf = ({ viewKey }: SidebarProject) => viewKey;

/** All workspaces, each in its project. */
export function ProjectModeList(props: WorkspaceListProps) {
  const { projects, pinnedGroups, workspaceEntriesByKey, collapsedProjectKeys, onWorkspacePress } = props;
  const { iconByViewKey, hostBadgeByServerId, numbersByKey, isFilterEmpty } = props;
  const onScreen = parseHostWorkspaceRouteFromPathname(usePathname());
  const selectedKey = onScreen && buildWorkspaceKey(onScreen);
  const serverIds = useStableValue(useHosts().map(({ serverId }) => serverId));
  const supportsMultiplicityByServerId = useHostFeatureMap(serverIds, "workspaceMultiplicity");

  const renderPinned = (place: SidebarWorkspacePlacement, state: DraggableItemState) => {
    const entry = workspaceEntriesByKey.get(place.workspaceKey);
    return (
      entry && (
        <WorkspaceRow
          {...state}
          entry={entry}
          selected={place.workspaceKey === selectedKey}
          hostBadge={hostBadgeByServerId.get(place.serverId)}
          projectIconDataUri={iconByViewKey.get(place.projectViewKey) ?? null}
          shortcutNumber={numbersByKey.get(place.workspaceKey)}
          onBeforeOpen={onWorkspacePress}
        />
      )
    );
  };
  const renderProject = (project: SidebarProject, state: DraggableItemState) => {
    const hasSelected = project.workspaces.some(({ workspaceKey }) => workspaceKey === selectedKey);
    return (
      <ProjectBlock
        {...state}
        project={project}
        entriesByKey={workspaceEntriesByKey}
        collapsed={collapsedProjectKeys.has(project.viewKey)}
        iconDataUri={iconByViewKey.get(project.viewKey)}
        selectedKey={hasSelected ? selectedKey : null}
        numbersByKey={numbersByKey}
        hostBadgeByServerId={hostBadgeByServerId}
        supportsMultiplicityByServerId={supportsMultiplicityByServerId}
        onBeforeOpen={onWorkspacePress}
      />
    );
  };
  return (
    <>
      <PinnedSection places={pinnedGroups.pinnedChats} renderRow={renderPinned} />
      {(pinnedGroups.unpinnedProjects.length > 0 || props.hasFilter) && props.listHeaderComponent}
      {isFilterEmpty && <SidebarFilterEmptyState />}
      {!isFilterEmpty && projects.length === 0 && (
        <SidebarProjectEmptyState onAddProject={props.onAddProject} onImportSession={props.onImportSession} />
      )}
      {projects.length > 0 && (
        <DraggableList
          data={pinnedGroups.unpinnedProjects}
          keyExtractor={keyOf}
          renderItem={renderProject}
          onDragEnd={saveProjectOrder}
          testID="sidebar-project-list"
        />
      )}
    </>
  );
}

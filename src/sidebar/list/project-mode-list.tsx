/*
 * Lists the projects as draggable blocks, or shows the empty state when there are none. It narrows
 * what the sidebar knows down to what each ProjectBlock needs: its own folded flag, icon and
 * selected key. The lookup maps are passed on whole. A finished drag goes to saveProjectOrder.
 */
import { useHosts } from "@/host-runtime/use-hosts";
import { useHostFeatureMap } from "@/session/host-features";
import { DraggableList } from "@/ui/draggable-list/draggable-list";
import type { DraggableItemState } from "@/ui/draggable-list/draggable-list-props";
import { useStableValue } from "@/ui/use-stable-value";
import type { SidebarProject } from "../model/sidebar-projects";
import { SidebarProjectEmptyState } from "./empty-states";
import { ProjectBlock } from "./project-block";
import { saveProjectOrder } from "./save-dragged-order";
import type { WorkspaceListProps } from "./workspace-list-props";

const keyOf = ({ viewKey }: SidebarProject) => viewKey;

/** All workspaces but the pinned ones, each in its project. */
export function ProjectModeList(props: WorkspaceListProps) {
  const { projects, pinnedGroups, collapsedProjectKeys, selectedKey, iconByViewKey } = props;
  // The map builds a new array on each render; useStableValue stands between it and the feature
  // lookup below.
  const serverIds = useStableValue(useHosts().map(({ serverId }) => serverId));
  const supportsMultiplicityByServerId = useHostFeatureMap(serverIds, "workspaceMultiplicity");
  // Looks at all projects, not at the unpinned ones drawn below, and stays after the hooks so that
  // their order holds.
  if (projects.length === 0)
    return <SidebarProjectEmptyState onAddProject={props.onAddProject} onImportSession={props.onImportSession} />;

  const renderProject = (project: SidebarProject, state: DraggableItemState) => {
    // With "b" selected, the project holding "a" and "b" gets "b" and the others get null. Moving
    // the selection within one project thus leaves this prop unchanged for the rest, which matters
    // to the memo on ProjectBlock.
    const hasSelected = project.workspaces.some(({ workspaceKey }) => workspaceKey === selectedKey);
    return (
      <ProjectBlock
        {...state}
        project={project}
        collapsed={collapsedProjectKeys.has(project.viewKey)}
        iconDataUri={iconByViewKey.get(project.viewKey)}
        selectedKey={hasSelected ? selectedKey : null}
        numbersByKey={props.numbersByKey}
        hostBadgeByServerId={props.hostBadgeByServerId}
        supportsMultiplicityByServerId={supportsMultiplicityByServerId}
        onBeforeOpen={props.onWorkspacePress}
      />
    );
  };
  return (
    <DraggableList
      data={pinnedGroups.unpinnedProjects}
      keyExtractor={keyOf}
      renderItem={renderProject}
      onDragEnd={saveProjectOrder}
      testID="sidebar-project-list"
    />
  );
}

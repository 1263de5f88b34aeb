/*
 * Draws one project: its header and, unless it is folded, its workspaces in a draggable list with
 * a toggle for those past the limit, or a ghost row when it has none. Folding is written to the
 * sections store under viewKey and arrives here as the collapsed prop, whereas expanded is local
 * to the block. The header's plus and the ghost row use the same target, worked out once here.
 * Rows are handed a key, and ListedWorkspaceRow looks up the entry itself.
 */
import { memo } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { HostBadgeModel } from "@/host-runtime/hosts/host-appearance";
import { getSidebarSectionsStore } from "@/replica/sidebar-sections/sidebar-sections-store";
import { DraggableList } from "@/ui/draggable-list/draggable-list";
import type { DraggableItemState } from "@/ui/draggable-list/draggable-list-props";
import { resolveNewWorkspaceTarget } from "../model/project-places";
import type { SidebarProject, SidebarWorkspacePlacement } from "../model/sidebar-projects";
import { SidebarGroupToggleRow } from "./group-toggle-row";
import { useLimitedSidebarGroup } from "./limited-group";
import { ListedWorkspaceRow } from "./listed-workspace-row";
import { NewWorkspaceGhostRow } from "./new-workspace-controls";
import { openNewWorkspace } from "./open-new-workspace";
import { ProjectHeaderRow } from "./project-header-row";
import { saveWorkspaceOrder } from "./save-dragged-order";

interface ProjectBlockProps extends DraggableItemState {
  project: SidebarProject;
  collapsed: boolean;
  iconDataUri: string | null | undefined;
  /** The project's workspace that is on screen; null for all other projects. */
  selectedKey: string | null;
  /** The keys that lead to workspaces, while they are shown. */
  numbersByKey: ReadonlyMap<string, number>;
  /**
   * The whole map comes in, because the workspaces of one project can sit on different hosts; each
   * row looks up its own serverId.
   */
  hostBadgeByServerId: ReadonlyMap<string, HostBadgeModel>;
  supportsMultiplicityByServerId: ReadonlyMap<string, boolean>;
  onBeforeOpen: (() => void) | undefined;
}

const keyOf = ({ workspaceKey }: SidebarWorkspacePlacement) => workspaceKey;

/** A project with its workspaces. */
export const ProjectBlock = memo(function ProjectBlock(props: ProjectBlockProps) {
  const { project, collapsed, iconDataUri, selectedKey, numbersByKey, hostBadgeByServerId } = props;
  const { onBeforeOpen, isDragging, dragHandle } = props;
  const { viewKey, projectName, workspaces } = project;
  // Without a target the header shows no plus and an empty project shows no ghost row.
  const target = resolveNewWorkspaceTarget(project, props.supportsMultiplicityByServerId);
  // The cut is at ten: 12 workspaces give 10 visible and 2 hidden, while exactly 10 give no
  // toggle. The hidden ones go to the toggle row, so that it can tell when one of them calls.
  const { visibleItems, hiddenItems, expanded, canToggle, toggleExpanded } = useLimitedSidebarGroup(workspaces);

  // The drag state is spread first, so the props named after it win. With selectedKey null no row
  // is selected, and a workspace missing from a map gets undefined.
  const renderRow = ({ workspaceKey, serverId }: SidebarWorkspacePlacement, state: DraggableItemState) => (
    <ListedWorkspaceRow
      {...state}
      workspaceKey={workspaceKey}
      selected={workspaceKey === selectedKey}
      hostBadge={hostBadgeByServerId.get(serverId)}
      shortcutNumber={numbersByKey.get(workspaceKey)}
      onBeforeOpen={onBeforeOpen}
    />
  );
  // Toggle and ghost row never appear together, since one needs more than ten workspaces and the
  // other none. The drag callback carries viewKey because workspace order is stored per project.
  return (
    <View role="group" aria-label={projectName} style={!collapsed && styles.open}>
      <ProjectHeaderRow
        project={project}
        iconDataUri={iconDataUri}
        collapsed={collapsed}
        onToggle={() => getSidebarSectionsStore().getState().toggleProjectCollapsed(viewKey)}
        target={target}
        isActive={selectedKey !== null}
        onBeforeOpen={onBeforeOpen}
        isDragging={isDragging}
        dragHandle={dragHandle}
      />
      {!collapsed && workspaces.length > 0 && (
        <DraggableList
          data={visibleItems}
          keyExtractor={keyOf}
          renderItem={renderRow}
          onDragEnd={(places) => saveWorkspaceOrder(viewKey, places)}
          testID={`sidebar-workspace-list-${viewKey}`}
        />
      )}
      {!collapsed && canToggle && (
        <SidebarGroupToggleRow
          expanded={expanded}
          hiddenWorkspaces={hiddenItems}
          onPress={toggleExpanded}
          testID={`sidebar-project-show-more-${viewKey}`}
        />
      )}
      {!collapsed && workspaces.length === 0 && target && (
        <NewWorkspaceGhostRow
          projectName={projectName}
          projectViewKey={viewKey}
          onPress={() => openNewWorkspace({ projectName, target, onBeforeOpen })}
        />
      )}
    </View>
  );
});

/**
 * Only an open project gets this room below, so folded ones sit close together.
 */
const styles = StyleSheet.create(({ spacing }) => ({ open: { paddingBottom: spacing[3] } }));

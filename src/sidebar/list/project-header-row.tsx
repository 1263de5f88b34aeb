/*
 * Draws a project's header and its two menus. The trigger that folds, drags and opens the context
 * menu is a sibling of the icon, name and action buttons, not their parent, so no button is nested
 * in another. Pointer, press, keyboard and menu state are gathered first and reduced to isHovered,
 * showsActions and backdrop, from which the rest is drawn. The status bucket feeds both the
 * leading visual and the aria-label.
 */
import { useRef, useState } from "react";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { WorkspaceStructureHost } from "@/replica/workspace/workspace-structure";
import { useKeyboardWithin } from "@/ui/attention/use-keyboard-within";
import { usePointerOver } from "@/ui/attention/use-pointer-over";
import type { DraggableItemState } from "@/ui/draggable-list/draggable-list-props";
import { DragHandle } from "@/ui/draggable-list/drag-handle";
import { ContextMenu, ContextMenuTrigger } from "@/ui/menu/context-menu";
import { ProjectContextMenuContent, ProjectKebabMenu } from "../menus/project-menu";
import type { SidebarProject } from "../model/sidebar-projects";
import { STATUS_BUCKET_LABELS } from "../model/status-groups";
import { useSidebarProjectStatusBucket } from "../model/use-workspace-entries";
import { getSidebarRowBackdrop } from "../rows/row-backdrop";
import { RowFace } from "../rows/row-face";
import { useRowLook } from "../rows/row-look";
import { rowStyles } from "../rows/row-styles";
import { NewWorkspaceButton } from "./new-workspace-controls";
import { openNewWorkspace } from "./open-new-workspace";
import { ProjectLeadingVisual } from "./project-leading-visual";
import { useProjectRemoval } from "./use-project-removal";

interface Props extends DraggableItemState {
  project: SidebarProject;
  iconDataUri: string | null | undefined;
  collapsed: boolean;
  onToggle: () => void;
  /** Where the project's next workspace would be made; null where none can be. */
  target: WorkspaceStructureHost | null;
  /** The workspace on screen is one of the project's. */
  isActive: boolean;
  onBeforeOpen: (() => void) | undefined;
}

/** A project's name. A press folds the project, and a folded one tells what matters most in it. */
export function ProjectHeaderRow(props: Props) {
  const { project, iconDataUri, collapsed, onToggle, target, isActive, onBeforeOpen, isDragging, dragHandle } = props;
  const { viewKey, projectName, workspaces } = project;
  const { isTouchPlatform } = useRowLook();
  // Sits on the outermost view, so pointer and keyboard are followed over the whole header,
  // buttons included, and not just over the trigger.
  const view = useRef<HostInstance>(null);
  const [isOver, setIsOver] = useState(false);
  // Set by the trigger alone: pressing the plus or the kebab does not give the row its pressed
  // backdrop.
  const [isPressed, setIsPressed] = useState(false);
  // One value for both menus, so at most one of them is open. Closing either sets it back to null.
  const [openMenu, setOpenMenu] = useState<"context" | "kebab" | null>(null);
  usePointerOver(view, setIsOver);
  const hasKeyboard = useKeyboardWithin(view, openMenu !== null);
  // Status is asked for only while the project is folded; in an open one the workspace rows stand
  // below and show their own.
  const bucket = useSidebarProjectStatusBucket({ workspaces, enabled: collapsed });
  // Called once here, so that both menus and the leading visual agree on whether a removal is
  // running.
  const { isRemoving, remove } = useProjectRemoval(project);

  // While the context menu is open or the row is dragged, the pointer does not count as hovering.
  // An open kebab menu leaves the hover as it is.
  const isHovered = isOver && openMenu !== "context" && !isDragging;
  // The kebab has to count here because its menu is rendered inside the actions: if the pointer
  // left for the menu and this turned false, the menu would unmount while open. Touch platforms
  // have no hover to wait for, so there the buttons are always present.
  const showsActions = isHovered || hasKeyboard || isTouchPlatform || openMenu === "kebab";
  // A header is never drawn as selected, even when the workspace on screen belongs to the project.
  // That fact reaches only the plus, as isActive, to decide about its shortcut.
  const backdrop = getSidebarRowBackdrop({ isDragging, isPressed, selected: false, isHovered });
  // Spread into both menus, so they offer the same project, the same removal and the same busy
  // state.
  const menu = { project, isRemoving, onRemove: remove };
  // React Native may flatten away a view that only does layout; collapsable={false} keeps this one
  // as a native view for the ref to point at.
  return (
    <View ref={view} collapsable={false}>
      <ContextMenu open={openMenu === "context"} onOpenChange={(isOpen) => setOpenMenu(isOpen ? "context" : null)}>
        <DragHandle>
          <View style={[rowStyles.row, rowStyles[backdrop], isDragging && rowStyles.lifted]}>
            <ContextMenuTrigger
              {...dragHandle}
              enabled={!isDragging}
              enabledOnMobile={false}
              role="button"
              // What a folded project shows of its workspaces is not to be seen by all.
              aria-label={bucket && bucket !== "done" ? `${projectName}, ${STATUS_BUCKET_LABELS[bucket]}` : projectName}
              aria-expanded={!collapsed}
              testID={`sidebar-project-row-${viewKey}`}
              style={rowStyles.ground}
              onPressIn={() => setIsPressed(true)}
              onPressOut={() => setIsPressed(false)}
              onPress={onToggle}
            />
            <View style={[styles.content, rowStyles.around]}>
              <RowFace style={styles.face}>
                <ProjectLeadingVisual
                  iconDataUri={iconDataUri}
                  projectName={projectName}
                  projectViewKey={viewKey}
                  bucket={bucket}
                  backdrop={backdrop}
                  collapsed={collapsed}
                  showsChevron={isHovered}
                  isRemoving={isRemoving}
                />
                <Text numberOfLines={1} style={styles.name}>
                  {projectName}
                </Text>
              </RowFace>
              {showsActions && (
                <View style={[styles.actions, rowStyles.onTop]}>
                  {target && (
                    <NewWorkspaceButton
                      projectName={projectName}
                      projectViewKey={viewKey}
                      isActive={isActive}
                      onPress={() => openNewWorkspace({ projectName, target, onBeforeOpen })}
                    />
                  )}
                  <ProjectKebabMenu
                    {...menu}
                    open={openMenu === "kebab"}
                    onOpenChange={(isOpen) => setOpenMenu(isOpen ? "kebab" : null)}
                  />
                </View>
              )}
            </View>
          </View>
        </DragHandle>
        <ProjectContextMenuContent {...menu} />
      </ContextMenu>
    </View>
  );
}

/**
 * With minWidth 0 the face and the name can shrink below the width of their text, so a long name
 * is cut to one line instead of pushing the actions out of the row.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  content: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  face: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[2] },
  name: { flex: 1, minWidth: 0, color: colors.foregroundMuted, ...text.body },
  // For fingers the buttons reach further than they look, and may not reach into each other.
  actions: { flexDirection: "row", alignItems: "center", gap: { xs: spacing[6], md: spacing[1] } },
}));

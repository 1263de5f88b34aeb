/*
 * Draws one workspace in the sidebar and gathers what can be done with it: open, drag, rename,
 * archive, and two menus. Pointer, press, keyboard and menu state live here and are boiled down to
 * a few values, chiefly `isHovered`, `backdrop` and `isArchiving`, which the parts below receive
 * as props. Everything about the workspace itself comes from `entry` and the hooks. A press runs
 * `open`, which calls `onBeforeOpen` and then navigates. The context menu and the button's menu
 * share one state and one set of props.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { getForgePresentation } from "@/git/forge/forge-presentation";
import type { HostBadgeModel } from "@/host-runtime/hosts/host-appearance";
import { selectCheckSummary } from "@/replica/checkout/check-summary";
import { useWorkspaceLabelDefinitions } from "@/replica/directory/workspace-labels/use-workspace-labels";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { useKeyboardWithin } from "@/ui/attention/use-keyboard-within";
import { usePointerOver } from "@/ui/attention/use-pointer-over";
import { DragHandle } from "@/ui/draggable-list/drag-handle";
import { useKeyboardActionDispatcher } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { ContextMenu, ContextMenuTrigger } from "@/ui/menu/context-menu";
import { useEver } from "@/ui/use-ever";
import { WorkspaceHoverCard } from "../hover-card/workspace-hover-card";
import { ArchiveKey } from "../menus/archive-key";
import { WorkspaceKebabMenu } from "../menus/workspace-kebab-menu";
import { WorkspaceMenuContent } from "../menus/workspace-menu-content";
import { useWorkspaceRenameStore } from "../menus/workspace-rename-store";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import { useHoldRows } from "./hold-rows";
import { ProjectStatusIndicator } from "./project-status-indicator";
import { getSidebarRowBackdrop } from "./row-backdrop";
import { resolveSidebarWorkspaceAccessibilityLabel, resolveSidebarWorkspacePrimaryLabel } from "./row-labels";
import { RowFace } from "./row-face";
import { useRowLook } from "./row-look";
import { rowStyles } from "./row-styles";
import { selectWorkspaceServiceSummary, workspaceServiceLabelKey } from "./service-summary";
import { WorkspaceStatusIndicator } from "./status-marks";
import { WorkspaceRowRightGroup } from "./workspace-row-right-group";
import { WorkspaceMetaRow } from "./workspace-meta-row";

export interface WorkspaceRowProps {
  entry: SidebarWorkspaceEntry;
  /** It is the workspace on screen. */
  selected: boolean;
  /**
   * Its label is also part of what a screen reader hears for the row.
   */
  hostBadge: HostBadgeModel | undefined;
  /** For a row outside of its project: it leads with the project's icon. Null: the project has none. */
  projectIconDataUri?: string | null;
  /** The key that leads here, while such keys are shown. */
  shortcutNumber: number | undefined;
  /** The row stands in a group by status. */
  isInStatusGroup?: boolean;
  isDragging?: boolean;
  /**
   * Props for the trigger. They are spread first, so the trigger's own role, label and press
   * handlers win where both name the same one.
   */
  dragHandle?: object;
  /** Called before the workspace is opened. */
  onBeforeOpen: (() => void) | undefined;
}

/** One workspace: how it is doing, what it is called, and everything that one does with it. */
export function WorkspaceRow(props: WorkspaceRowProps) {
  const { entry, selected, hostBadge, projectIconDataUri, shortcutNumber, dragHandle, onBeforeOpen } = props;
  const { isInStatusGroup = false, isDragging = false } = props;
  // `workspaceKey` names the row in test ids, the rename store and the hover card; opening goes by
  // `serverId` and `workspaceId`.
  const { serverId, workspaceId, workspaceKey } = entry;
  const { t } = useTranslation();
  const dispatcher = useKeyboardActionDispatcher();
  const { groupMode, workspaceTitleSource, sidebarRowItems, sidebarChecksDisplay, isTouchPlatform } = useRowLook();
  // The outermost view. Pointer and keyboard tracking both watch it, and the hover card takes it
  // as its row.
  const view = useRef<HostInstance>(null);
  // The bare fact of the pointer's place. What the row shows for it is `isHovered`, which also
  // weighs menus and dragging.
  const [isOver, setIsOver] = useState(false);
  const [isPressed, setIsPressed] = useState(false);
  // One value for both menus, so that two can't be open at once: opening either replaces the
  // other.
  const [openMenu, setOpenMenu] = useState<"context" | "kebab" | null>(null);
  // The comparison is made inside the selector, so the row is redrawn when its own answer flips,
  // not for each rename of another row.
  const isRenaming = useWorkspaceRenameStore(({ request }) => request?.workspaceKey === workspaceKey);
  // Set through `onSetHiding` by the menus and the archive key. It makes the row count as
  // archiving before `entry.archivingAt` says so.
  const [isHiding, setIsHiding] = useState(false);
  usePointerOver(view, setIsOver);
  useHoldRows(openMenu !== null || isRenaming);
  const hasKeyboard = useKeyboardWithin(view, openMenu !== null || isRenaming);

  // These two decide what is mounted at the bottom. A row that has not been pointed at renders no
  // hover card, and one whose context menu has not been opened renders no menu content, which
  // keeps a long list cheap.
  const wasOver = useEver(isOver);
  const wasMenuOpen = useEver(openMenu === "context");

  const isArchiving = isHiding || Boolean(entry.archivingAt);
  // Keyboard focus counts like the pointer, so the menu button can be reached without a mouse. The
  // context menu and a drag switch it off; the button's own menu does not.
  const isHovered = (isOver || hasKeyboard) && openMenu !== "context" && !isDragging;
  // The backdrop follows the pointer alone. With keyboard focus and no pointer, `isHovered` is
  // true and the title lights up, yet the backdrop gets false.
  const backdrop = getSidebarRowBackdrop({ isDragging, isPressed, selected, isHovered: isOver && isHovered });
  // Undefined and null differ here. Undefined means that the row stands within its project: no
  // name, and the plain status indicator leads. Null means a project without an icon: the name is
  // kept and the project's indicator leads.
  const projectName = projectIconDataUri === undefined ? null : entry.projectName;
  const primaryLabel = resolveSidebarWorkspacePrimaryLabel(entry, workspaceTitleSource);
  // Null on touch, which drops the service from the spoken label and from the second line alike.
  const serviceSummary = isTouchPlatform ? null : selectWorkspaceServiceSummary(entry.scripts);
  const labels = useWorkspaceLabelDefinitions(serverId, entry.labels);
  const { prHint } = entry;
  // When checks are set to "none" they are left out of the spoken label too, so that it says no
  // more than the settings ask for.
  const checks = sidebarChecksDisplay === "none" ? null : selectCheckSummary(prHint);
  // The trigger has no children, so this is the whole of what a screen reader gets for the button.
  // Parts that are absent go in as null or undefined, and labels as an empty list when the row's
  // settings leave them out.
  const spoken = resolveSidebarWorkspaceAccessibilityLabel({
    primaryLabel,
    statusBucket: entry.statusBucket,
    projectName,
    hostLabel: hostBadge?.label,
    pullRequestLabel:
      prHint &&
      t("workspace.git.pr.accessibility.pullRequest", {
        number: prHint.number,
        context: getForgePresentation(prHint.forge).changeRequestContext,
      }),
    checksLabel: checks && t(`workspace.git.pr.checksSummary.${checks.state}Accessible`),
    labels: sidebarRowItems.labels ? labels.map(({ name }) => name) : [],
    serviceLabel: serviceSummary && t(workspaceServiceLabelKey(serviceSummary), { name: serviceSummary.name }),
  });

  // Does nothing without a server or while the workspace is being archived. `onBeforeOpen` has to
  // come before the navigation, as its name promises to callers.
  function open(): void {
    if (!serverId || isArchiving) return;
    onBeforeOpen?.();
    navigateToWorkspace({ serverId, workspaceId });
    // It is on screen already, and the person wants to go on in it.
    if (selected && !isTouchPlatform) dispatcher.dispatch({ id: "message-input.focus", scope: "message-input" });
  }
  // Shared by both menus so that they act alike. They differ in `offersFolder`: the context menu
  // always has it, the button's menu only when rows are grouped by project.
  const menu = {
    entry,
    isSelected: selected,
    isArchiving,
    // Reads the store at the moment of the call, which needs no subscription.
    onRename: () => useWorkspaceRenameStore.getState().open(entry),
    onSetHiding: setIsHiding,
  };
  // The trigger and the content are siblings, with the content drawn later, so that the menu
  // button is not nested inside another button. The archive key is mounted for the selected row
  // alone; on other rows it does not exist.
  return (
    <View ref={view} collapsable={false}>
      <ContextMenu open={openMenu === "context"} onOpenChange={(isOpen) => setOpenMenu(isOpen ? "context" : null)}>
        <DragHandle>
          <View
            style={[
              rowStyles.row,
              isInStatusGroup && rowStyles.indented,
              rowStyles[backdrop],
              isDragging && rowStyles.lifted,
            ]}
          >
            <ContextMenuTrigger
              {...dragHandle}
              // Where a resting finger takes the row up, the browser would open the menu a moment later.
              enabled={!isArchiving && !isDragging}
              enabledOnMobile={false}
              role="button"
              aria-label={spoken}
              aria-current={selected ? "page" : undefined}
              aria-busy={isArchiving}
              testID={`sidebar-workspace-row-${workspaceKey}`}
              style={rowStyles.ground}
              onPressIn={() => setIsPressed(true)}
              onPressOut={() => setIsPressed(false)}
              onPress={open}
            />
            <View style={[styles.content, rowStyles.around]}>
              <RowFace>
                {projectName === null ? (
                  <WorkspaceStatusIndicator
                    bucket={entry.statusBucket}
                    kind={entry.workspaceKind}
                    isLoading={isArchiving}
                    backdrop={backdrop}
                  />
                ) : (
                  <ProjectStatusIndicator
                    iconDataUri={projectIconDataUri}
                    projectName={projectName}
                    projectViewKey={entry.projectViewKey}
                    bucket={isArchiving ? "running" : entry.statusBucket}
                    backdrop={backdrop}
                    testID={`sidebar-row-project-icon-${workspaceKey}`}
                  />
                )}
              </RowFace>
              <View style={[styles.lines, rowStyles.around]}>
                <View style={[styles.firstLine, rowStyles.around]}>
                  <RowFace style={styles.titlePlace}>
                    <Text numberOfLines={1} style={[styles.title, isHovered && styles.lit]}>
                      {primaryLabel}
                    </Text>
                  </RowFace>
                  <WorkspaceRowRightGroup
                    entry={entry}
                    backdrop={backdrop}
                    isHovered={isHovered}
                    showShortcut={shortcutNumber !== undefined}
                    isMenuOpen={openMenu === "kebab"}
                    menu={
                      <WorkspaceKebabMenu
                        {...menu}
                        offersFolder={groupMode === "project"}
                        open={openMenu === "kebab"}
                        onOpenChange={(isOpen) => setOpenMenu(isOpen ? "kebab" : null)}
                      />
                    }
                  />
                </View>
                <WorkspaceMetaRow
                  currentBranch={entry.currentBranch}
                  projectName={projectName}
                  hostBadge={hostBadge}
                  prHint={prHint}
                  serviceSummary={serviceSummary}
                  labels={labels}
                />
              </View>
            </View>
            {shortcutNumber !== undefined && <SidebarWorkspaceShortcutBadge number={shortcutNumber} />}
          </View>
        </DragHandle>
        {wasMenuOpen && (
          <WorkspaceMenuContent
            {...menu}
            offersFolder
            align="start"
            testID={`sidebar-workspace-context-menu-${workspaceKey}`}
          />
        )}
      </ContextMenu>
      {wasOver && !isTouchPlatform && (
        <WorkspaceHoverCard
          rowRef={view}
          workspaceKey={workspaceKey}
          isOver={isOver}
          isBlocked={isDragging || openMenu !== null || isRenaming}
        />
      )}
      {selected && <ArchiveKey entry={entry} isArchiving={isArchiving} onSetHiding={setIsHiding} />}
    </View>
  );
}

/**
 * Lies over the right end of the row without taking room in the line. The right group is told of
 * it through `showShortcut`, so that it can make way.
 */
function SidebarWorkspaceShortcutBadge({ number }: { number: number }) {
  return (
    <RowFace style={styles.number}>
      <Text style={styles.numberText}>{number}</Text>
    </RowFace>
  );
}

/**
 * `minWidth: 0` on the lines and the title's place lets a long title shrink and be cut off;
 * without it the text would push the right group out of the row.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  content: { flexDirection: "row", gap: spacing[2], width: "100%" },
  lines: { flex: 1, minWidth: 0, gap: spacing[0.5] },
  firstLine: { flexDirection: "row", justifyContent: "space-between", gap: spacing[2] },
  titlePlace: { flex: 1, minWidth: 0 },
  title: { color: colors.foreground, ...text.body, opacity: 0.76 },
  lit: { opacity: 1 },
  number: {
    position: "absolute",
    top: { xs: spacing[3], md: spacing[2] },
    right: spacing[2],
    minWidth: 18,
    height: 18,
    alignItems: "center",
    justifyContent: "center",
    borderWidth: borderWidth[1],
    borderColor: colors.surface2,
    borderRadius: borderRadius.base,
    backgroundColor: colors.surface0,
  },
  numberText: { color: colors.foregroundMuted, ...text.captionStrong, lineHeight: 14 },
}));

/*
 * Draws the workspace groups it is given, each under a header that folds it, with long groups cut
 * short until asked for. The groups first pass through a hold: a row can call the function in the
 * context to freeze the whole arrangement, and a release lets the newest one through. Which groups
 * are folded lives in the sidebar sections store. A header writes there when pressed, the list
 * reads it again and hands each group its own flag.
 */
import { memo, useCallback, useLayoutEffect, useRef, useState, type ReactNode } from "react";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { isNative } from "@/device/platform";
import { getSidebarSectionsStore } from "@/replica/sidebar-sections/sidebar-sections-store";
import { useSidebarSections } from "@/replica/sidebar-sections/use-sidebar-sections";
import { usePointerOver } from "@/ui/attention/use-pointer-over";
import { getStatusDotColor } from "@/ui/controls/status-dot-color";
import { ChevronDown, ChevronRight, CircleAlert, CircleCheck, CircleDot, CircleX } from "@/ui/icons";
import type { SidebarWorkspaceGroup } from "../model/status-groups";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";
import { HoldRowsContext } from "../rows/hold-rows";
import { rowStyles } from "../rows/row-styles";
import { SidebarGroupToggleRow } from "./group-toggle-row";
import { useLimitedSidebarGroup } from "./limited-group";
import { ListedWorkspaceRow } from "./listed-workspace-row";
import type { WorkspaceListProps } from "./workspace-list-props";

type Groups = readonly SidebarWorkspaceGroup[];

/** The groups as they were for as long as a row holds them, and then as they are. */
function useHeldGroups(current: Groups) {
  // Lets the hold function read the newest groups without depending on them. Its identity then
  // stays the same for the life of the list, so a change of groups does not redraw every reader of
  // the context.
  const latest = useRef(current);
  // Written after the commit and before the paint, so a hold taken from an event finds the groups
  // that were last passed in. The void matters: an effect may return nothing but a cleanup
  // function, and the assignment would return the groups.
  useLayoutEffect(() => void (latest.current = current), [current]);
  const [held, setHeld] = useState<Groups | null>(null);
  // Returns the release. If a workspace goes from running to failed during a hold, its row stays
  // under running, and moves on release. There is one snapshot and no count of holders: a further
  // hold replaces it, and the first release ends the hold for all.
  const hold = useCallback(() => {
    setHeld(latest.current);
    return () => setHeld(null);
  }, []);
  // Only null means that nothing is held. An empty list that was held stays in force, even when
  // groups have come since.
  return { groups: held ?? current, hold };
}

/** All workspaces but the pinned ones, by how they are doing. */
export function SidebarStatusWorkspaceList(props: WorkspaceListProps) {
  const { selectedKey, iconByViewKey, hostBadgeByServerId, numbersByKey, onWorkspacePress } = props;
  const { groups, hold } = useHeldGroups(props.workspaceGroups);
  const collapsedKeys = useSidebarSections(({ collapsedWorkspaceGroupKeys }) => collapsedWorkspaceGroupKeys);
  const renderRow = ({ workspaceKey, serverId, projectViewKey }: SidebarWorkspaceEntry) => (
    <ListedWorkspaceRow
      key={workspaceKey}
      workspaceKey={workspaceKey}
      selected={workspaceKey === selectedKey}
      hostBadge={hostBadgeByServerId.get(serverId)}
      projectIconDataUri={iconByViewKey.get(projectViewKey) ?? null}
      shortcutNumber={numbersByKey.get(workspaceKey)}
      isInStatusGroup
      onBeforeOpen={onWorkspacePress}
    />
  );
  return (
    <HoldRowsContext value={hold}>
      {groups.map((group) => (
        <StatusGroupRows
          key={group.key}
          group={group}
          collapsed={collapsedKeys.includes(group.key)}
          renderRow={renderRow}
        />
      ))}
    </HoldRowsContext>
  );
}

interface StatusGroupProps {
  group: SidebarWorkspaceGroup;
  collapsed: boolean;
  renderRow: (entry: SidebarWorkspaceEntry) => ReactNode;
}

/**
 * Skips drawing only while the group, the flag and the row function are all the same references as
 * before.
 */
const StatusGroupRows = memo(function StatusGroupRows({ group, collapsed, renderRow }: StatusGroupProps) {
  // Stands above the check for a folded group because hooks must run in every render. Folding
  // takes away the rows but not this component, so what the hook keeps is still there when the
  // group opens again.
  const { visibleItems, expanded, canToggle, toggleExpanded } = useLimitedSidebarGroup(group.rows);
  return (
    <View style={!collapsed && styles.open}>
      <StatusGroupHeader group={group} collapsed={collapsed} />
      {!collapsed && (
        <View testID={`sidebar-status-group-rows-${group.key}`}>
          {visibleItems.map((row) => renderRow(row))}
          {canToggle && (
            <SidebarGroupToggleRow
              expanded={expanded}
              indented
              onPress={toggleExpanded}
              testID={`sidebar-status-group-show-more-${group.key}`}
            />
          )}
        </View>
      )}
    </View>
  );
});

/**
 * Typed by the group's key, so a new status does not compile until it has an icon here. Attention
 * and done share one, which leaves the label to tell them apart.
 */
const icons: Record<SidebarWorkspaceGroup["key"], typeof CircleDot> = {
  needs_input: CircleAlert,
  failed: CircleX,
  attention: CircleCheck,
  running: CircleDot,
  done: CircleCheck,
};

/**
 * The whole header is the button. The number of rows counts all of them, also those behind the
 * toggle, and shows when the group is folded or the platform is native.
 */
function StatusGroupHeader({ group, collapsed }: { group: SidebarWorkspaceGroup; collapsed: boolean }) {
  const { theme } = useUnistyles();
  const { key, label } = group;
  const view = useRef<HostInstance>(null);
  const [isOver, setIsOver] = useState(false);
  usePointerOver(view, setIsOver);
  const muted = theme.colors.foregroundMuted;
  // Under the pointer the status icon gives way to a chevron that shows the state of the fold:
  // right when folded, down when open. The colour follows, and a status without a dot colour of
  // its own is muted as well.
  const Icon = isOver ? (collapsed ? ChevronRight : ChevronDown) : icons[key];
  const color = isOver ? muted : (getStatusDotColor({ theme, bucket: key }) ?? muted);
  return (
    <Pressable
      ref={view}
      role="button"
      aria-label={`${label} group`}
      aria-expanded={!collapsed}
      testID={`sidebar-status-group-${key}`}
      onPress={() => getSidebarSectionsStore().getState().toggleWorkspaceGroupCollapsed(key)}
      style={({ pressed }) => [
        rowStyles.row,
        styles.header,
        isOver && rowStyles.surfaceSidebarHover,
        pressed && rowStyles.surfaceSidebarSelected,
      ]}
    >
      <View style={styles.slot}>
        <Icon size={14} color={color} />
      </View>
      <Text numberOfLines={1} style={styles.label}>
        {label}
      </Text>
      {(collapsed || isNative) && <Text style={styles.count}>{group.rows.length}</Text>}
    </Pressable>
  );
}

const styles = StyleSheet.create(({ colors, iconSize, spacing, text }) => ({
  open: { paddingBottom: spacing[3] },
  header: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  slot: { width: iconSize.md, height: 20, alignItems: "center", justifyContent: "center" },
  label: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  count: { color: colors.foregroundExtraMuted, ...text.caption },
}));

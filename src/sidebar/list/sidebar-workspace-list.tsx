import { usePathname } from "expo-router";
import { memo, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { parseHostWorkspaceRouteFromPathname } from "@/navigation/host-routes";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { getSidebarViewStore } from "@/replica/sidebar-view/sidebar-view-store";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { Button } from "@/ui/controls/button";
import { getStatusDotColor } from "@/ui/controls/status-dot-color";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { ScrollView } from "@/ui/scroll-view";
import type { SidebarModel } from "../model/sidebar-model-provider";
import { STATUS_BUCKET_LABELS } from "../model/status-groups";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";

export interface SidebarWorkspaceListProps extends Pick<
  SidebarModel,
  | "groupMode"
  | "projects"
  | "pinnedGroups"
  | "workspaceGroups"
  | "workspaceEntriesByKey"
  | "projectIconTargets"
  | "collapsedProjectKeys"
> {
  hasProjectsBeforeFilter: boolean;
  hasActiveProjectFilter: boolean;
  /** The numbers by which the keyboard leads to them. */
  shortcutIndexByWorkspaceKey: ReadonlyMap<string, number>;
  /** Called before a press leads to a workspace. */
  onWorkspacePress: (() => void) | undefined;
  onAddProject: () => void;
  onImportSession: (() => void) | undefined;
  listHeaderComponent: ReactNode;
}

/** Every workspace that the filters let through. */
export function SidebarWorkspaceList({
  groupMode,
  projects,
  hasProjectsBeforeFilter,
  pinnedGroups,
  workspaceGroups,
  workspaceEntriesByKey,
  shortcutIndexByWorkspaceKey,
  onWorkspacePress,
  onAddProject,
  listHeaderComponent,
}: SidebarWorkspaceListProps) {
  const { t } = useTranslation();
  const route = parseHostWorkspaceRouteFromPathname(usePathname());
  const selectedKey = route && buildWorkspaceKey(route);
  const showsNumbers = useKeyboardShortcutsStore(({ showShortcutBadges }) => showShortcutBadges);
  const sections = [
    { key: "pinned", title: t("sidebar.pinned.title"), places: pinnedGroups.pinnedChats },
    ...(groupMode === "status"
      ? workspaceGroups.map(({ key, label, rows }) => ({ key, title: label, places: rows }))
      : pinnedGroups.unpinnedProjects.map(({ viewKey, projectName, workspaces }) => ({
          key: viewKey,
          title: projectName,
          places: workspaces,
        }))),
  ].filter(({ key, places }) => key !== "pinned" || places.length > 0);
  return (
    <ScrollView contentContainerStyle={styles.list} testID="sidebar-project-workspace-list-scroll">
      {hasProjectsBeforeFilter && listHeaderComponent}
      {projects.length === 0 && (hasProjectsBeforeFilter ? <NothingMatches /> : <NoProjects onAdd={onAddProject} />)}
      {sections.map(({ key, title, places }) => (
        <View key={key} style={styles.section}>
          <Text style={styles.sectionTitle} numberOfLines={1}>
            {title}
          </Text>
          {places.map(({ workspaceKey }) => {
            const entry = workspaceEntriesByKey.get(workspaceKey);
            return (
              entry && (
                <WorkspaceRow
                  key={workspaceKey}
                  entry={entry}
                  isSelected={workspaceKey === selectedKey}
                  number={showsNumbers ? shortcutIndexByWorkspaceKey.get(workspaceKey) : undefined}
                  onPress={onWorkspacePress}
                />
              )
            );
          })}
        </View>
      ))}
    </ScrollView>
  );
}

function NoProjects({ onAdd }: { onAdd: () => void }) {
  const { t } = useTranslation();
  return (
    <View style={styles.empty}>
      <Text style={styles.emptyTitle}>{t("sidebar.project.empty.title")}</Text>
      <Text style={styles.emptyText}>{t("sidebar.project.empty.description")}</Text>
      <Button size="sm" variant="outline" onPress={onAdd}>
        {t("sidebar.actions.addProject")}
      </Button>
    </View>
  );
}

function NothingMatches() {
  const { t } = useTranslation();
  const clear = () => {
    const { clearLabelFilter, clearProjectFilters } = getSidebarViewStore().getState();
    clearLabelFilter();
    clearProjectFilters();
  };
  return (
    <View style={styles.empty}>
      <Text style={styles.emptyTitle}>{t("sidebar.filterEmpty.title")}</Text>
      <Text style={styles.emptyText}>{t("sidebar.filterEmpty.description")}</Text>
      <Button size="sm" variant="outline" onPress={clear}>
        {t("sidebar.filterEmpty.clear")}
      </Button>
    </View>
  );
}

interface RowProps {
  entry: SidebarWorkspaceEntry;
  isSelected: boolean;
  number: number | undefined;
  onPress: (() => void) | undefined;
}

const WorkspaceRow = memo(function WorkspaceRow({ entry, isSelected, number, onPress }: RowProps) {
  const { theme } = useUnistyles();
  const { serverId, workspaceId, statusBucket, title, name } = entry;
  const color = getStatusDotColor({ theme, bucket: statusBucket, showDoneAsInactive: true });
  return (
    <Pressable
      role="button"
      aria-current={isSelected ? "page" : undefined}
      style={({ hovered }: { hovered?: boolean }) => [
        styles.row,
        hovered && styles.hovered,
        isSelected && styles.selected,
      ]}
      onPress={() => {
        onPress?.();
        navigateToWorkspace({ serverId, workspaceId });
      }}
    >
      <View style={[styles.dot, color !== null && { backgroundColor: color }]} />
      <Text style={styles.title} numberOfLines={1}>
        {title ?? name}
      </Text>
      {statusBucket !== "done" && <Text style={styles.status}>{STATUS_BUCKET_LABELS[statusBucket]}</Text>}
      {number !== undefined && <Shortcut keys={[String(number)]} />}
    </Pressable>
  );
});

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  list: { gap: spacing[4], padding: spacing[2], paddingVertical: spacing[3] },
  section: { gap: spacing[0.5] },
  sectionTitle: {
    color: colors.foregroundMuted,
    ...text.captionStrong,
    paddingHorizontal: spacing[2],
    paddingBottom: spacing[1],
  },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: { xs: 44, md: 36 },
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
  },
  hovered: { backgroundColor: colors.surfaceSidebarHover },
  selected: { backgroundColor: colors.surfaceSidebarSelected },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  title: { flex: 1, minWidth: 0, color: colors.foreground, ...text.body },
  status: { color: colors.foregroundMuted, ...text.caption },
  empty: { alignItems: "center", gap: spacing[2], padding: spacing[4] },
  emptyTitle: { color: colors.foreground, textAlign: "center", ...text.bodyStrong },
  emptyText: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));

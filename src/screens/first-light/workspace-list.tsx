/*
 * Draws the projects of the known hosts with a row for each listed workspace, and opens the one
 * that is pressed. The list passes little more than ids down; each row reads its own title, status
 * and topic from the stores, so a new status reaches the row directly. With no projects, a notice
 * takes the place of the rows, and its words depend on whether the hosts' sessions have received
 * their workspaces.
 */
import { memo, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { useHosts } from "@/host-runtime/use-hosts";
import { useHostProjects } from "@/host-runtime/across-hosts/use-projects";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { useDirectoryDemand } from "@/host-runtime/across-hosts/use-directory-demand";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey, type WorkspacePlace } from "@/session/workspace-identity";
import { AfterAMoment } from "@/ui/after-a-moment";
import { getStatusDotColor } from "@/ui/controls/status-dot-color";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { HostAbsenceNotice } from "@/chrome/host-absence/host-absence-notice";
import { EmptyNotice } from "./empty-notice";
import { getListedWorkspaces } from "./listed-workspaces";
import { getWorkspaceTopics } from "./workspace-topics";

/** Every host's projects and their workspaces. The workspace on screen tells of its own host. */
export function WorkspaceList({ selected, onOpen }: { selected?: WorkspacePlace; onOpen?: () => void }) {
  const selectedKey = selected && buildWorkspaceKey(selected);
  const hosts = useHosts();
  // Stays the same array until hosts changes, so the hooks below do not get a new list with each
  // render.
  const serverIds = useMemo(() => hosts.map(({ serverId }) => serverId), [hosts]);
  useDirectoryDemand(serverIds);
  const projects = useHostProjects(serverIds);
  // With hosts a and b and a workspace of a on screen, this holds a notice for b alone; with
  // nothing selected, one for each host.
  const absences = serverIds
    .filter((serverId) => serverId !== selected?.serverId)
    .map((serverId) => <HostAbsenceNotice key={serverId} serverId={serverId} />);
  if (projects.length === 0)
    return (
      <View style={styles.list}>
        {absences}
        <NoProjects serverIds={serverIds} />
      </View>
    );
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {projects.map((project) => (
        <View key={project.viewKey} style={styles.project}>
          <Text style={styles.projectName} numberOfLines={1}>
            {project.projectName}
          </Text>
          {getListedWorkspaces(project).map((place) => {
            // Serves React and the comparison with the selection alike. With nothing selected,
            // selectedKey is undefined and no row matches.
            const key = buildWorkspaceKey(place);
            return <WorkspaceRow key={key} {...place} isSelected={key === selectedKey} onOpen={onOpen} />;
          })}
        </View>
      ))}
      {absences}
    </ScrollView>
  );
}

function NoProjects({ serverIds }: { serverIds: readonly string[] }) {
  const { t } = useTranslation();
  // One host whose workspaces have not arrived is enough to make this false, as its projects may
  // still come. every() is true for an empty list, so a person without hosts is told of no
  // projects instead of being asked to wait.
  const areKnown = useSessionStore(({ sessions }) => serverIds.every((id) => sessions.get(id)?.hasHydratedWorkspaces));
  if (areKnown)
    return (
      <EmptyNotice title={t("sidebar.project.empty.title")} description={t("sidebar.project.empty.description")} />
    );
  return (
    <AfterAMoment>
      <EmptyNotice title="Waiting for your host" description="Its projects show up here as soon as it answers." />
    </AfterAMoment>
  );
}

interface RowProps {
  serverId: string;
  workspaceId: string;
  isSelected: boolean;
  onOpen?: () => void;
}

/**
 * The empty word for done is dropped when the row joins its words, so such a workspace shows its
 * topic alone.
 */
const statusWords = { needs_input: "Needs you", failed: "Failed", running: "At work", attention: "Finished", done: "" };

/** The number that leads there, while the key is held that goes with it. */
function useShownNumber(serverId: string, workspaceId: string): number | null {
  return useKeyboardShortcutsStore(({ showShortcutBadges, sidebarShortcutWorkspaceTargets: targets }) => {
    if (!showShortcutBadges) return null;
    // findIndex gives -1 for a miss. The third target becomes 3, while a miss becomes 0, which ||
    // turns into null; the row can therefore draw any number that is truthy.
    return targets.findIndex((place) => place.serverId === serverId && place.workspaceId === workspaceId) + 1 || null;
  });
}

/**
 * memo skips a row whose props are unchanged, for instance when the selection moves between two
 * others. onOpen counts too: a caller that passes a new function each time makes the rows draw
 * again.
 */
const WorkspaceRow = memo(function WorkspaceRow({ serverId, workspaceId, isSelected, onOpen }: RowProps) {
  const { theme } = useUnistyles();
  const workspace = useWorkspaceFields(serverId, workspaceId, ({ title, name, status }) => ({
    title: title ?? name,
    status,
  }));
  const activity = useSessionStore(({ sessions }) => sessions.get(serverId)?.workspaceAgentActivity.get(workspaceId));
  // The topics are remembered for each agents map, so the rows share one pass over the agents.
  // Selecting the string, not the map, spares the row a redraw when the map is replaced but its
  // topic is the same.
  const topic = useSessionStore(({ sessions }) => {
    const agents = sessions.get(serverId)?.agents;
    return agents && getWorkspaceTopics(agents).get(workspaceId);
  });
  const number = useShownNumber(serverId, workspaceId);
  // Has to stay below the hooks. A row whose workspace fields are not there draws nothing.
  if (!workspace) return null;
  // Agent activity speaks only where the workspace itself is done: done with a running activity
  // gives running, while failed stays failed whatever the activity says.
  const status = workspace.status === "done" && activity ? activity.status : workspace.status;
  // A null colour leaves the dot unfilled but in its place, so the titles stay in line.
  const color = getStatusDotColor({ theme, bucket: status, showDoneAsInactive: true });
  // running with the topic Tests gives "At work · Tests"; without a topic it gives "At work", with
  // no separator left over.
  const words = [statusWords[status], topic].filter(Boolean).join(" · ");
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
        navigateToWorkspace({ serverId, workspaceId });
        onOpen?.();
      }}
    >
      <View style={[styles.dot, color !== null && { backgroundColor: color }]} />
      <View style={styles.names}>
        <Text style={styles.title} numberOfLines={1}>
          {workspace.title}
        </Text>
        {words && (
          <Text style={styles.activity} numberOfLines={1}>
            {words}
          </Text>
        )}
      </View>
      {number && <Shortcut keys={[String(number)]} />}
    </Pressable>
  );
});

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  list: { gap: spacing[4], padding: spacing[2], paddingVertical: spacing[4] },
  project: { gap: spacing[0.5] },
  projectName: {
    color: colors.foregroundMuted,
    ...text.captionStrong,
    paddingHorizontal: spacing[2],
    paddingBottom: spacing[1],
  },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: 36,
    paddingVertical: spacing[2],
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
  },
  hovered: { backgroundColor: colors.surfaceSidebarHover },
  selected: { backgroundColor: colors.surfaceSidebarSelected },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  names: { flex: 1, minWidth: 0, gap: spacing[0.5] },
  title: { color: colors.foreground, ...text.body },
  activity: { color: colors.foregroundMuted, ...text.caption },
}));

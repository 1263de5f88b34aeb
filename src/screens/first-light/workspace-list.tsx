import { memo, useMemo } from "react";
import { Pressable, ScrollView, Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { useHosts } from "@/host-runtime/use-hosts";
import { useHostProjects } from "@/host-runtime/across-hosts/use-projects";
import { navigateToWorkspace } from "@/replica/workspace/go-to-workspace";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { useDirectoryDemand } from "@/host-runtime/across-hosts/use-directory-demand";
import { useSessionStore } from "@/session/use-session-store";
import { getStatusDotColor } from "@/ui/controls/status-dot-color";

/** Every host's projects and their workspaces. */
export function WorkspaceList({ selectedKey }: { selectedKey?: string }) {
  const hosts = useHosts();
  const serverIds = useMemo(() => hosts.map(({ serverId }) => serverId), [hosts]);
  useDirectoryDemand(serverIds);
  const projects = useHostProjects(serverIds);
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {projects.map(({ viewKey, projectName, hosts: places, workspaceKeys }) => (
        <View key={viewKey} style={styles.project}>
          <Text style={styles.projectName} numberOfLines={1}>
            {projectName}
          </Text>
          {workspaceKeys.map((key) => {
            const serverId = places.find((host) => key.startsWith(`${host.serverId}:`))?.serverId;
            if (!serverId) return null;
            const workspaceId = key.slice(serverId.length + 1);
            return (
              <WorkspaceRow key={key} serverId={serverId} workspaceId={workspaceId} isSelected={key === selectedKey} />
            );
          })}
        </View>
      ))}
    </ScrollView>
  );
}

interface RowProps {
  serverId: string;
  workspaceId: string;
  isSelected: boolean;
}

const WorkspaceRow = memo(function WorkspaceRow({ serverId, workspaceId, isSelected }: RowProps) {
  const { theme } = useUnistyles();
  const workspace = useWorkspaceFields(serverId, workspaceId, ({ title, name, status, gitRuntime }) => ({
    title: title ?? name,
    branch: gitRuntime?.currentBranch,
    status,
  }));
  const activity = useSessionStore(({ sessions }) => sessions[serverId]?.workspaceAgentActivity.get(workspaceId));
  if (!workspace) return null;
  const status = workspace.status === "done" && activity ? activity.status : workspace.status;
  const color = getStatusDotColor({ theme, bucket: status, showDoneAsInactive: true });
  return (
    <Pressable
      role="button"
      aria-current={isSelected ? "page" : undefined}
      style={({ hovered }: { hovered?: boolean }) => [
        styles.row,
        hovered && styles.hovered,
        isSelected && styles.selected,
      ]}
      onPress={() => navigateToWorkspace({ serverId, workspaceId })}
    >
      <View style={[styles.dot, color !== null && { backgroundColor: color }]} />
      <View style={styles.names}>
        <Text style={styles.title} numberOfLines={1}>
          {workspace.title}
        </Text>
        {workspace.branch && workspace.branch !== workspace.title && (
          <Text style={styles.branch} numberOfLines={1}>
            {workspace.branch}
          </Text>
        )}
      </View>
    </Pressable>
  );
});

const styles = StyleSheet.create(({ borderRadius, colors, fontSize, fontWeight, spacing }) => ({
  list: { gap: spacing[4], padding: spacing[2], paddingVertical: spacing[4] },
  project: { gap: spacing[0.5] },
  projectName: {
    color: colors.foregroundMuted,
    fontSize: fontSize.sm,
    fontWeight: fontWeight.medium,
    paddingHorizontal: spacing[2],
    paddingBottom: spacing[1],
  },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: 36,
    paddingVertical: spacing[1],
    paddingHorizontal: spacing[2],
    borderRadius: borderRadius.md,
  },
  hovered: { backgroundColor: colors.surfaceSidebarHover },
  selected: { backgroundColor: colors.surfaceSidebarSelected },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  names: { flex: 1, minWidth: 0 },
  title: { color: colors.foreground, fontSize: fontSize.base },
  branch: { color: colors.foregroundMuted, fontSize: fontSize.sm },
}));

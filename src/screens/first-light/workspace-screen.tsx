import { router } from "expo-router";
import { useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { shallow } from "zustand/shallow";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { useHasHydratedWorkspaces, useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { deriveWorkspacePaneState } from "@/panels/panes/pane-state";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { Button } from "@/ui/controls/button";
import { ArrowLeft } from "@/ui/icons";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { HostAbsenceNotice } from "../hosts/host-absence-notice";
import { Brand } from "./brand";
import { EmptyNotice } from "./empty-notice";
import { createTab, noTabs, shownTabs } from "./shown-tabs";
import { WorkspaceList } from "./workspace-list";
import { WorkspacePane } from "./workspace-pane";

interface Props {
  serverId: string;
  workspaceId: string;
  isRouteFocused: boolean;
  recoveryRequested: boolean;
}

const none: string[] = [];

/** The newest first. */
function useWorkspaceAgentIds(serverId: string, workspaceId: string): string[] {
  return useSessionStore(({ sessions }) => {
    const agents = sessions.get(serverId)?.agents;
    if (!agents) return none;
    return [...agents.values()]
      .filter((agent) => agent.workspaceId === workspaceId)
      .toSorted((one, other) => Number(other.createdAt) - Number(one.createdAt))
      .map(({ id }) => id);
  }, shallow);
}

/** Shows what the device itself holds of the conversations, before the host has said a word. */
function usePreparedAgents(serverId: string, agentIds: readonly string[]): void {
  useEffect(() => {
    const store = getHostRuntimeStore();
    for (const id of agentIds) store.prepareAgentTimeline(serverId, id).catch(() => {}); // then the host tells it
  }, [serverId, agentIds]);
}

/** Tells the host's session which agent someone looks at, so that its conversation is followed live. */
function useVisibleAgent(serverId: string, workspaceKey: string, agentId: string | undefined): void {
  const timelines = useSessionStore(({ sessions }) => sessions.get(serverId)?.viewedTimelineSync);
  useEffect(() => {
    timelines?.replaceVisibleAgentIds(workspaceKey, agentId ? [agentId] : []);
    useSessionStore.getState().setFocusedAgentId(serverId, agentId ?? null);
    return () => {
      timelines?.replaceVisibleAgentIds(workspaceKey, []);
      useSessionStore.getState().setFocusedAgentId(serverId, null);
    };
  }, [timelines, serverId, workspaceKey, agentId]);
}

function usePane(workspaceKey: string, agentIds: readonly string[]) {
  const { activeTabId, others } = useStore(shownTabs, (shown) => shown.get(workspaceKey) ?? noTabs);
  return useMemo(() => {
    const tabs = [...agentIds.map((agentId) => createTab({ kind: "agent", agentId })), ...others];
    const tabIds = tabs.map(({ tabId }) => tabId);
    return deriveWorkspacePaneState({ tabs, pane: { id: "main", tabs, tabIds, focusedTabId: activeTabId } });
  }, [agentIds, others, activeTabId]);
}

/** A workspace's agents, and what else was opened in it, one at a time. */
export function WorkspaceScreen({ serverId, workspaceId, isRouteFocused }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const place = { serverId, workspaceId };
  const workspaceKey = buildWorkspaceKey(place);
  const agentIds = useWorkspaceAgentIds(serverId, workspaceId);
  const pane = usePane(workspaceKey, agentIds);
  const target = pane.activeTab?.descriptor.target;
  usePreparedAgents(serverId, agentIds);
  useVisibleAgent(serverId, workspaceKey, isRouteFocused && target?.kind === "agent" ? target.agentId : undefined);
  const names = useWorkspaceFields(serverId, workspaceId, (workspace) => ({
    title: workspace.title ?? workspace.name,
    project: workspace.projectCustomName ?? workspace.projectDisplayName,
  }));
  // It may have been archived elsewhere since it was last open here.
  const isGone = useHasHydratedWorkspaces(serverId) && !names;
  const areAgentsKnown = useSessionStore(({ sessions }) => sessions.get(serverId)?.hasHydratedAgents ?? false);
  return (
    <View style={styles.screen}>
      {!isCompact && (
        <View style={styles.sidebar}>
          <Brand />
          <WorkspaceList selected={place} />
        </View>
      )}
      <View style={styles.main}>
        <View style={styles.header}>
          {isCompact && (
            <Button
              size="sm"
              variant="ghost"
              leftIcon={ArrowLeft}
              style={styles.back}
              aria-label={t("common.actions.back")}
              onPress={() => router.dismissTo(buildOpenProjectRoute())}
            />
          )}
          <Text style={styles.project} numberOfLines={1}>
            {names?.project}
          </Text>
          <Text role="heading" style={styles.title} numberOfLines={1}>
            {names?.title}
          </Text>
        </View>
        <WorkspacePane {...place} pane={pane} isWorkspaceFocused={isRouteFocused} />
        {!pane.activeTab && (
          <View style={styles.empty}>
            {areAgentsKnown && (
              <EmptyNotice title={isGone ? "This workspace is no longer there" : "No agent works here yet"} />
            )}
            <HostAbsenceNotice serverId={serverId} hint={t("hostAbsence.workspaceWaits")} />
          </View>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }, { insets }) => ({
  screen: { flex: 1, flexDirection: "row", backgroundColor: colors.surface0, paddingTop: insets.top },
  sidebar: { width: 280, borderRightWidth: 1, borderColor: colors.border, backgroundColor: colors.surfaceSidebar },
  main: { flex: 1, minWidth: 0 },
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: 44,
    paddingHorizontal: spacing[4],
    borderBottomWidth: 1,
    borderColor: colors.border,
  },
  // Its arrow stands in line with the texts of the column.
  back: { marginLeft: -spacing[3] },
  empty: { flex: 1, alignSelf: "center", justifyContent: "center", width: "100%", maxWidth: 560, padding: spacing[4] },
  project: { color: colors.foregroundMuted, ...text.body },
  title: { flexShrink: 1, color: colors.foreground, ...text.bodyStrong },
}));

import { router } from "expo-router";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { useHasHydratedWorkspaces, useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { useSessionStore } from "@/session/use-session-store";
import { Button } from "@/ui/controls/button";
import { ArrowLeft } from "@/ui/icons";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { AgentTabs } from "./agent-tabs";
import { Brand } from "./brand";
import { Conversation } from "./conversation";
import { shownAgents } from "./shown-agents";
import { WorkspaceList } from "./workspace-list";
import { ConnectionNotice } from "./connection-notice";
import { EmptyNotice } from "./empty-notice";

interface Props {
  serverId: string;
  workspaceId: string;
  isRouteFocused: boolean;
  recoveryRequested: boolean;
}

const noAgents: AgentSnapshot[] = [];

function useWorkspaceAgents(serverId: string, workspaceId: string): AgentSnapshot[] {
  return useSessionStore(
    ({ sessions }) => {
      const agents = sessions.get(serverId)?.agents;
      if (!agents) return noAgents;
      return [...agents.values()]
        .filter((agent) => agent.workspaceId === workspaceId)
        .toSorted((one, other) => Number(other.createdAt) - Number(one.createdAt));
    },
    (before, after) => before.length === after.length && before.every((agent, index) => agent === after[index]),
  );
}

/** Shows what the device itself holds of the conversations, before the host has said a word. */
function usePreparedAgents(serverId: string, agents: readonly AgentSnapshot[]): void {
  useEffect(() => {
    const store = getHostRuntimeStore();
    for (const { id } of agents) store.prepareAgentTimeline(serverId, id).catch(() => {}); // then the host tells it
  }, [serverId, agents]);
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

/** A workspace's agents and the conversation with one of them. */
export function WorkspaceScreen({ serverId, workspaceId, isRouteFocused }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const workspaceKey = `${serverId}:${workspaceId}`;
  const agents = useWorkspaceAgents(serverId, workspaceId);
  const chosen = useStore(shownAgents, (shown) => shown.get(workspaceKey));
  const agentId = agents.find(({ id }) => id === chosen)?.id ?? agents[0]?.id;
  usePreparedAgents(serverId, agents);
  useVisibleAgent(serverId, workspaceKey, isRouteFocused ? agentId : undefined);
  const names = useWorkspaceFields(serverId, workspaceId, (workspace) => ({
    title: workspace.title ?? workspace.name,
    project: workspace.projectCustomName ?? workspace.projectDisplayName,
  }));
  const connectionStatus = useHostRuntimeConnectionStatus(serverId);
  // It may have been archived elsewhere since it was last open here.
  const isGone = useHasHydratedWorkspaces(serverId) && !names;
  const areAgentsKnown = useSessionStore(({ sessions }) => sessions.get(serverId)?.hasHydratedAgents ?? false);
  return (
    <View style={styles.screen}>
      {!isCompact && (
        <View style={styles.sidebar}>
          <Brand />
          <WorkspaceList selectedKey={workspaceKey} />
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
              onPress={() => router.navigate(buildOpenProjectRoute())}
            />
          )}
          <Text style={styles.project} numberOfLines={1}>
            {names?.project}
          </Text>
          <Text role="heading" style={styles.title} numberOfLines={1}>
            {names?.title}
          </Text>
          <ConnectionNotice status={connectionStatus} />
        </View>
        <AgentTabs workspaceKey={workspaceKey} agents={agents} selectedId={agentId} />
        {agentId && <Conversation key={agentId} serverId={serverId} agentId={agentId} />}
        {!agentId && areAgentsKnown && (
          <EmptyNotice title={isGone ? "This workspace is no longer there" : "No agent works here yet"} />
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
  project: { color: colors.foregroundMuted, ...text.body },
  title: { flexShrink: 1, color: colors.foreground, ...text.bodyStrong },
}));

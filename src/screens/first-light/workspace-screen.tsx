/*
 * Builds the one pane of a workspace from two sources: its agents in the session store, and the
 * tabs opened besides them in shownTabs. The agent ids feed both the preparation of the timelines
 * and the tabs; the active tab decides which agent, if any, is reported as looked at. What
 * WorkspacePane changes in shownTabs runs back through usePane into the next render. Without an
 * active tab, notices fill the space below.
 */
import { useEffect, useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStore } from "zustand";
import { shallow } from "zustand/shallow";
import { ScreenHeader } from "@/chrome/header/screen-header";
import { ScreenTitle } from "@/chrome/header/screen-title";
import { SidebarMenuToggle } from "@/chrome/header/sidebar-menu-toggle";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHasHydratedWorkspaces, useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { deriveWorkspacePaneState } from "@/panels/panes/pane-state";
import { useSessionStore } from "@/session/use-session-store";
import { buildWorkspaceKey } from "@/session/workspace-identity";
import { HostAbsenceNotice } from "../hosts/host-absence-notice";
import { EmptyNotice } from "./empty-notice";
import { createTab, noTabs, shownTabs } from "./shown-tabs";
import { WorkspacePane } from "./workspace-pane";

interface Props {
  serverId: string;
  workspaceId: string;
  isRouteFocused: boolean;
  recoveryRequested: boolean;
}

/**
 * Handed out while a host has no session yet. Being one shared array, it does not look like a
 * change.
 */
const none: string[] = [];

/** The newest first. */
function useWorkspaceAgentIds(serverId: string, workspaceId: string): string[] {
  // The selector builds a new array whenever the store changes. shallow compares the ids one by
  // one and keeps the old array if they are equal; without it, each unrelated change would rerun
  // the effect and the memo that depend on agentIds.
  return useSessionStore(({ sessions }) => {
    const agents = sessions.get(serverId)?.agents;
    if (!agents) return none;
    // Agents created at 10, 30 and 20 come out as 30, 20, 10. The copy also keeps the sort away
    // from the session's own map.
    return [...agents.values()]
      .filter((agent) => agent.workspaceId === workspaceId)
      .toSorted((one, other) => Number(other.createdAt) - Number(one.createdAt))
      .map(({ id }) => id);
  }, shallow);
}

/** Shows what the device itself holds of the conversations, before the host has said a word. */
function usePreparedAgents(serverId: string, agentIds: readonly string[]): void {
  // A new agent makes a new agentIds, and the loop then goes over the whole list again. A failed
  // preparation is dropped, so it does not hold up the others.
  useEffect(() => {
    const store = getHostRuntimeStore();
    for (const id of agentIds) store.prepareAgentTimeline(serverId, id).catch(() => {}); // then the host tells it
  }, [serverId, agentIds]);
}

/** Tells the host's session which agent someone looks at, so that its conversation is followed live. */
function useVisibleAgent(serverId: string, workspaceKey: string, agentId: string | undefined): void {
  const timelines = useSessionStore(({ sessions }) => sessions.get(serverId)?.viewedTimelineSync);
  useEffect(() => {
    // Replaces the whole list kept under this workspace's key, so the agent looked at before needs
    // no separate removal. timelines is a dependency because the session may appear later than the
    // screen; the effect then runs again and reports the agent to it.
    timelines?.replaceVisibleAgentIds(workspaceKey, agentId ? [agentId] : []);
    useSessionStore.getState().setFocusedAgentId(serverId, agentId ?? null);
    // React runs this before the next effect as well as on unmounting. It uses the timelines of
    // its own run, so a replaced session is cleared, too.
    return () => {
      timelines?.replaceVisibleAgentIds(workspaceKey, []);
      useSessionStore.getState().setFocusedAgentId(serverId, null);
    };
  }, [timelines, serverId, workspaceKey, agentId]);
}

function usePane(workspaceKey: string, agentIds: readonly string[]) {
  // noTabs is one shared value. A fresh object in its place would look like a change to the store
  // hook each time it compares.
  const { activeTabId, others } = useStore(shownTabs, (shown) => shown.get(workspaceKey) ?? noTabs);
  return useMemo(() => {
    // Agents come before the other tabs: agents b and a with one file give b, a, file. The
    // keyboard's numbers follow this order, so a new agent takes number 1 and moves the rest up by
    // one.
    const tabs = [...agentIds.map((agentId) => createTab({ kind: "agent", agentId })), ...others];
    const tabIds = tabs.map(({ tabId }) => tabId);
    return deriveWorkspacePaneState({ tabs, pane: { id: "main", tabs, tabIds, focusedTabId: activeTabId } });
  }, [agentIds, others, activeTabId]);
}

/** A workspace's agents, and what else was opened in it, one at a time. */
export function WorkspaceScreen({ serverId, workspaceId, isRouteFocused }: Props) {
  const { t } = useTranslation();
  const place = { serverId, workspaceId };
  const workspaceKey = buildWorkspaceKey(place);
  const agentIds = useWorkspaceAgentIds(serverId, workspaceId);
  const pane = usePane(workspaceKey, agentIds);
  const target = pane.activeTab?.descriptor.target;
  usePreparedAgents(serverId, agentIds);
  // On an unfocused route, or with a tab of another kind in front, this passes undefined, which
  // empties the visible list and sets the focused agent to null.
  useVisibleAgent(serverId, workspaceKey, isRouteFocused && target?.kind === "agent" ? target.agentId : undefined);
  const names = useWorkspaceFields(serverId, workspaceId, (workspace) => ({
    title: workspace.title ?? workspace.name,
    project: workspace.projectCustomName ?? workspace.projectDisplayName,
  }));
  // It may have been archived elsewhere since it was last open here.
  const isGone = useHasHydratedWorkspaces(serverId) && !names;
  // Until the agents have arrived, an empty pane proves nothing, so just the host's notice may
  // speak.
  const areAgentsKnown = useSessionStore(({ sessions }) => sessions.get(serverId)?.hasHydratedAgents ?? false);
  return (
    <View style={styles.screen}>
      <ScreenHeader
        left={
          <>
            <SidebarMenuToggle />
            <Text style={styles.project} numberOfLines={1}>
              {names?.project}
            </Text>
            <ScreenTitle style={styles.title}>{names?.title}</ScreenTitle>
          </>
        }
      />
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
  );
}

/**
 * The notices fill a narrow screen and stop at 560 on a wide one, where alignSelf keeps them in
 * the middle.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  empty: { flex: 1, alignSelf: "center", justifyContent: "center", width: "100%", maxWidth: 560, padding: spacing[4] },
  project: { color: colors.foregroundMuted, ...text.body },
  title: text.bodyStrong,
}));

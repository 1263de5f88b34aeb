/*
 * Shows sessions under date headings and decides what a press on one does. The rows become a flat
 * series of headings and agents, which the list draws one by one. A press opens the agent; a long
 * press either archives it directly or stores it in state, which brings up a sheet that asks
 * first. Both ways to archive end in the same call, and a failure is told in a toast.
 */
import { useMemo, useState, type ReactElement } from "react";
import { useTranslation } from "react-i18next";
import { FlatList, RefreshControl, Text } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { isWeb } from "@/device/platform";
import { useArchiveAgent } from "@/host-runtime/use-archive-agent";
import { navigateToAgent } from "@/replica/opening-workspaces/go-to-agent";
import { findAgent } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { useToast } from "@/ui/overlays/toast";
import type { AgentHistoryRow } from "../history/agent-history";
import { ArchiveSheet } from "./archive-sheet";
import { buildHistoryEntries } from "./history-entries";
import { SessionRow } from "./session-row";

interface Props {
  /** The newest first. */
  agents: readonly AgentHistoryRow[];
  isRefreshing: boolean;
  /** On a phone, where the list can be pulled down. */
  onRefresh: () => void;
  listFooterComponent: ReactElement;
  search: string;
}

/** Sessions by the time of their last activity. A press opens one, a long one archives it. */
export function AgentList({ agents, isRefreshing, onRefresh, listFooterComponent, search }: Props) {
  const { t } = useTranslation();
  const { colors } = useUnistyles().theme;
  const { archiveAgent } = useArchiveAgent();
  const toast = useToast();
  // The row the sheet is about, or null while no sheet is open. It is kept as it was when pressed,
  // so a later fetch does not change what gets archived.
  const [asked, setAsked] = useState<AgentHistoryRow | null>(null);
  // Headings depend on the current day, but are worked out again only when the agents change.
  const entries = useMemo(() => buildHistoryEntries(agents), [agents]);

  const archive = ({ serverId, id: agentId }: AgentHistoryRow) =>
    // Where it fails, the row shows again what it was.
    void archiveAgent({ serverId, agentId }).catch((error: unknown) => toast.error(toErrorMessage(error)));

  // While the sheet is open a press leads nowhere, so the question is not left behind on another
  // screen.
  function open({ serverId, id: agentId, workspaceId }: AgentHistoryRow): void {
    if (!asked) navigateToAgent({ serverId, agentId, workspaceId, pin: true });
  }

  // Archives without a question only if neither the list nor the session store has the agent
  // running and the session has a client. A row listed as idle that the store knows as running
  // gets the sheet.
  function askOrArchive(agent: AgentHistoryRow): void {
    // Read at the moment of the press, not subscribed to: the list need not render again with each
    // change in the store.
    const session = sessionStore.getState().sessions.get(agent.serverId);
    // The list is as old as its last fetch: the agent may have begun since.
    const isRunning = [agent, findAgent(session, agent.id)].some((known) => known?.status === "running");
    // Without a client there is nothing to send the request through, so the sheet opens even for
    // an idle agent.
    if (isRunning || !session?.client) setAsked(agent);
    else archive(agent);
  }

  return (
    <>
      <FlatList
        testID="session-list"
        data={entries}
        keyExtractor={({ key }) => key}
        initialNumToRender={24}
        windowSize={7}
        showsVerticalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        ListFooterComponent={listFooterComponent}
        refreshControl={
          isWeb ? undefined : (
            <RefreshControl
              refreshing={isRefreshing}
              onRefresh={onRefresh}
              tintColor={colors.foregroundMuted}
              colors={[colors.foregroundMuted]}
            />
          )
        }
        style={styles.list}
        contentContainerStyle={styles.content}
        renderItem={({ item }) =>
          item.type === "header" ? (
            <Text role="heading" aria-level={2} style={styles.heading}>
              {t(`agentList.dateSections.${item.section}`)}
            </Text>
          ) : (
            <SessionRow agent={item.agent} search={search} onPress={open} onLongPress={askOrArchive} />
          )
        }
      />
      {asked && (
        <ArchiveSheet
          serverId={asked.serverId}
          onClose={() => setAsked(null)}
          onArchive={() => {
            // The sheet goes at once, without waiting for the host to answer; only the toast tells
            // of a failure.
            archive(asked);
            setAsked(null);
          }}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  list: { flex: 1 },
  content: { paddingHorizontal: { xs: 0, md: spacing[3] }, paddingBottom: spacing[6] },
  heading: {
    paddingHorizontal: spacing[3],
    paddingTop: spacing[4],
    paddingBottom: spacing[2],
    color: colors.foregroundMuted,
    ...text.captionStrong,
  },
}));

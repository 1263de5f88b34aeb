import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatProviderLabel } from "@/agent/panel/agent-tab-label";
import { nameSubagentView } from "@/agent/stream/kept-view";
import type { OlderHistoryPagination } from "@/agent/stream/pagination/use-load-older-agent-history";
import { AgentStreamView } from "@/agent/stream/view/agent-stream-view";
import { ComposerTrackBar } from "@/agent/tracks/composer-track";
import { SubagentsTrack } from "@/agent/tracks/subagents-track";
import { useSubagentsForParent } from "@/agent/tracks/use-subagents-for-parent";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel } from "@/panels/registry/panel-registry";
import { deriveAgentStateBucket } from "@/protocol/agent-state-bucket";
import { useProviderIcon } from "@/providers/icons/use-provider-icon";
import { useHostFeature, useHostLacksFeature } from "@/session/host-features";
import {
  observeProviderSubagentTimeline,
  refreshProviderSubagents,
} from "@/session/provider-subagents/fetch-provider-subagents";
import {
  providerSubagentKey,
  providerSubagentLifecycleStatus,
  providerSubagentStore,
} from "@/session/provider-subagents/provider-subagent-store";
import { useProviderSubagentStore } from "@/session/provider-subagents/use-provider-subagent-store";
import { requireClient } from "@/session/require-client";
import { findAgent } from "@/session/session-selectors";
import type { PendingPermissionEntry } from "@/session/session-state";
import { TIMELINE_FETCH_PAGE_SIZE } from "@/session/timeline/timeline-fetch-plans";
import type { StreamItem } from "@/session/timeline/stream-item";
import { useSessionStore } from "@/session/use-session-store";
import {
  resolveComposerTrackControlClearance,
  resolveComposerTrackTailClearance,
} from "@/ui/composer-track/pill-clearance";
import { useToast } from "@/ui/overlays/toast";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

interface Subagent {
  serverId: string;
  parentAgentId: string;
  subagentId: string;
}

const keyOf = ({ serverId, parentAgentId, subagentId }: Subagent) =>
  providerSubagentKey(serverId, parentAgentId, subagentId);
const noItems: StreamItem[] = [];
const noPermissions: ReadonlyMap<string, PendingPermissionEntry> = new Map();
const doNothing = () => {};

/** What a subagent said that runs inside of an agent's provider. One can only listen. */
function ProviderSubagentPanel() {
  const { t } = useTranslation();
  const { serverId } = usePaneContext();
  const { parentAgentId, subagentId } = usePaneTarget("provider_subagent");
  const hasTimelines = useHostFeature(serverId, "projectedSubagentTimeline");
  if (useHostLacksFeature(serverId, "projectedSubagentTimeline")) {
    return (
      <View style={styles.unsupported} testID="provider-subagent-panel-unsupported">
        <Text style={styles.muted}>{t("message.actions.forkUnavailable")}</Text>
      </View>
    );
  }
  const subagent = { serverId, parentAgentId, subagentId };
  return <SubagentConversation key={keyOf(subagent)} {...subagent} canAsk={hasTimelines} />;
}

function SubagentConversation({ canAsk, ...subagent }: Subagent & { canAsk: boolean }) {
  const { serverId, parentAgentId, subagentId } = subagent;
  const { workspaceId, openTab, openFileInWorkspace } = usePaneContext();
  const toast = useToast();
  const isCompact = useIsCompactFormFactor();
  const record = useProviderSubagentStore(({ descriptors }) => descriptors.get(keyOf(subagent)));
  const timeline = useProviderSubagentStore(({ timelines }) => timelines.get(keyOf(subagent)));
  const parentCwd = useSessionStore(({ sessions }) => findAgent(sessions.get(serverId), parentAgentId)?.cwd ?? "");
  const historyPagination = useSubagentHistory(subagent, canAsk);
  const children = useSubagentsForParent({ serverId, parentAgentId, providerParentSubagentId: subagentId });
  const isCovered = children.length > 0;
  const subtitle = record?.subtitle?.trim();
  return (
    <View style={styles.panel} testID="provider-subagent-panel">
      {subtitle && (
        <Text style={styles.subtitle} numberOfLines={1} testID="provider-subagent-pane-subtitle">
          {subtitle}
        </Text>
      )}
      <View style={styles.conversation}>
        <AgentStreamView
          agentId={nameSubagentView(subagent)}
          serverId={serverId}
          context={{ cwd: record?.cwd ?? parentCwd, workspaceId }}
          streamItems={timeline?.tail ?? noItems}
          streamHead={timeline?.head ?? noItems}
          pendingPermissions={noPermissions}
          turnPresentation={{ isActive: record?.status === "running", startedAt: null }}
          isAuthoritativeHistoryReady
          historyPagination={historyPagination}
          bottomOverlayTailClearance={isCovered ? resolveComposerTrackTailClearance(isCompact) : 0}
          bottomOverlayControlClearance={isCovered ? resolveComposerTrackControlClearance(isCompact) : 0}
          toast={toast}
          onOpenWorkspaceFile={openFileInWorkspace}
        />
        {isCovered && (
          <ComposerTrackBar>
            <SubagentsTrack
              serverId={serverId}
              rows={children}
              onOpenSubagent={doNothing}
              onOpenProviderSubagent={(parent, child) =>
                openTab({ kind: "provider_subagent", parentAgentId: parent, subagentId: child })
              }
              onArchiveSubagent={doNothing}
            />
          </ComposerTrackBar>
        )}
      </View>
    </View>
  );
}

/** Keeps the end of the conversation up to date, and gets what is older when it is asked for. */
function useSubagentHistory(subagent: Subagent, canAsk: boolean): OlderHistoryPagination {
  const { serverId, parentAgentId, subagentId } = subagent;
  const client = useSessionStore(({ sessions }) => sessions.get(serverId)?.client ?? null);
  const cursor = useProviderSubagentStore(({ timelines }) => timelines.get(keyOf(subagent))?.cursor);
  const hasOlder = useProviderSubagentStore(({ timelines }) => timelines.get(keyOf(subagent))?.hasOlder ?? false);
  const [isLoadingOlder, setLoadingOlder] = useState(false);
  const isConnected = useHostRuntimeIsConnected(serverId);
  useEffect(() => {
    if (!client || !isConnected || !canAsk) return;
    return observeProviderSubagentTimeline({
      client,
      serverId,
      parentAgentId,
      subagentId,
      limit: TIMELINE_FETCH_PAGE_SIZE,
      reportError: (error) =>
        console.warn("[ProviderSubagentTimeline] Failed to refresh child history", {
          error,
          serverId,
          parentAgentId,
          subagentId,
        }),
    });
  }, [client, isConnected, canAsk, serverId, parentAgentId, subagentId]);

  async function loadOlder(): Promise<boolean> {
    if (!client || !canAsk || isLoadingOlder || !hasOlder || !cursor) return false;
    setLoadingOlder(true);
    try {
      const page = await client.fetchProviderSubagentTimeline(parentAgentId, subagentId, {
        direction: "before",
        cursor: { epoch: cursor.epoch, seq: cursor.startSeq },
        limit: TIMELINE_FETCH_PAGE_SIZE,
      });
      providerSubagentStore.getState().replaceTimeline(serverId, page);
    } catch {
      // Scrolling on asks again.
    }
    setLoadingOlder(false);
    return true;
  }
  return { hasOlder, isLoadingOlder, progressKey: cursor ? `${cursor.epoch}:${cursor.startSeq}` : null, loadOlder };
}

export const providerSubagentPanelRegistration = definePanel("provider_subagent", {
  component: ProviderSubagentPanel,
  useDescriptor({ parentAgentId, subagentId }, { serverId }) {
    const record = useProviderSubagentStore(({ descriptors }) =>
      descriptors.get(providerSubagentKey(serverId, parentAgentId, subagentId)),
    );
    // Only the parent's conversation keeps the list of its subagents, and it may not have been opened.
    const hasSubagents = useHostFeature(serverId, "providerSubagents");
    const { isFetched } = useHostQuery(serverId, {
      queryKey: ["providerSubagents", serverId, parentAgentId],
      dataShape: "value",
      staleTimeMs: 0,
      retry: false,
      enabled: hasSubagents && !record,
      async queryFn() {
        await refreshProviderSubagents(requireClient(serverId), serverId, parentAgentId);
        return true;
      },
    });
    const parentProvider = useSessionStore(
      ({ sessions }) => sessions.get(serverId)?.agents.get(parentAgentId)?.provider,
    );
    const provider = record?.provider ?? parentProvider ?? "agent";
    const icon = useProviderIcon(provider, serverId);
    const title = record?.title?.trim();
    const label = record?.description?.trim() || title || "Subagent";
    const kind = `${formatProviderLabel(provider)} subagent`;
    return {
      label,
      subtitle: title && title !== label ? `${title} · ${kind}` : kind,
      tooltip: label,
      titleState: record || isFetched ? "ready" : "loading",
      icon,
      statusBucket: record
        ? deriveAgentStateBucket({
            status: providerSubagentLifecycleStatus(record.status),
            requiresAttention: record.status === "failed",
            pendingPermissionCount: 0,
          })
        : null,
    };
  },
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  panel: { flex: 1 },
  conversation: { flex: 1 },
  unsupported: { flex: 1, alignItems: "center", justifyContent: "center", padding: spacing[4] },
  muted: { color: colors.foregroundMuted, ...text.body },
  subtitle: {
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[2],
    borderBottomWidth: 1,
    borderColor: colors.border,
    color: colors.foregroundMuted,
    ...text.caption,
  },
}));

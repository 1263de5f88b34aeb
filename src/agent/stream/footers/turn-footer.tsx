import { memo, type ReactNode } from "react";
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { useStoreWhileActive } from "@/device/panel-activity";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostFeature } from "@/session/host-features";
import { getStoppedTurnsStore, isTurnStopped } from "@/session/stopped-turns";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { SyncedLoader } from "@/ui/synced-loader/synced-loader";
import { SPACING } from "@/ui/theme/scales";
import { resolveAssistantTurnForkBoundary } from "../../fork/fork-agent";
import { AssistantForkMenu } from "../../messages/assistant-fork-menu";
import { AssistantTurnFooter, LiveElapsed } from "../../messages/assistant-turn-footer";
import { STREAM_METADATA_FONT_SIZE } from "../../messages/stream-metadata";
import { streamColumn } from "../layout/stream-column";
import type { TurnFooterHost } from "../layout/stream-layout";
import { useStreamOwner } from "../view/stream-owner";

/** What a footer leaves free below itself. */
export const TURN_FOOTER_BOTTOM_SPACING = SPACING[8];

/** Below an answer that has ended. */
export const CompletedTurnFooterRow = memo(function CompletedTurnFooterRow({ host }: { host: TurnFooterHost }) {
  const { serverId, agentId, fork, readAnswer } = useStreamOwner();
  const { item, timing } = host;
  const { turnId } = item;
  const isStopped = useStoreWhileActive(getStoppedTurnsStore(), (turns) =>
    isTurnStopped(turns, { serverId, agentId, turnId }),
  );
  const boundary = resolveAssistantTurnForkBoundary(item, useHostFeature(serverId, "agentForkContextCursor"));
  return (
    <View style={styles.slot}>
      <AssistantTurnFooter
        getContent={() => readAnswer(item)}
        completedAt={timing?.completedAt}
        durationMs={timing?.durationMs}
        wasStopped={isStopped || timing?.wasCutOff}
        {...(fork && boundary && { onFork: (target) => fork(target, boundary) })}
      />
    </View>
  );
});

interface TurnFooterProps {
  isRunning: boolean;
  runningStartedAt: Date | null;
  /** Of the latest answer. */
  host: TurnFooterHost | null;
}

/** Below the newest row: that the agent is at work, and afterwards what can be done with its answer. */
export const TurnFooter = memo(function TurnFooter({ isRunning, runningStartedAt, host }: TurnFooterProps) {
  if (isRunning)
    return (
      <FooterColumn>
        <WorkingIndicator startedAt={runningStartedAt} />
      </FooterColumn>
    );
  return (
    host && (
      <FooterColumn>
        <CompletedTurnFooterRow host={host} />
      </FooterColumn>
    )
  );
});

function FooterColumn({ children }: { children: ReactNode }) {
  return <View style={styles.column}>{children}</View>;
}

function WorkingIndicator({ startedAt }: { startedAt: Date | null }) {
  const isSeen = useRetainedPanelActive();
  const { foreground } = useUnistyles().theme.colors;
  const { serverId, fork } = useStreamOwner();
  // While the host is away, it is not known whether its agent is still at work.
  const isKnown = useHostRuntimeIsConnected(serverId);
  return (
    <View style={styles.slot}>
      {isKnown && (
        <View style={styles.working}>
          <SyncedLoader size={14} color={foreground} />
          {fork && <AssistantForkMenu onFork={fork} />}
          {startedAt && (
            <LiveElapsed startedAt={startedAt} active={isSeen} style={styles.elapsed} testID="turn-working-elapsed" />
          )}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }) => ({
  column: streamColumn,
  slot: {
    flexDirection: "row",
    alignItems: "center",
    alignSelf: "flex-start",
    minHeight: 24,
    marginTop: 13,
    paddingBottom: TURN_FOOTER_BOTTOM_SPACING,
  },
  working: { flexDirection: "row", alignItems: "center", gap: spacing[3], height: 24, marginLeft: -2 },
  elapsed: { color: colors.foregroundMuted, fontSize: STREAM_METADATA_FONT_SIZE, fontVariant: ["tabular-nums"] },
}));

import { memo } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStoreWhileActive } from "@/device/panel-activity";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostFeature } from "@/session/host-features";
import { getStoppedTurnsStore, isTurnStopped } from "@/session/stopped-turns";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { SPACING } from "@/ui/theme/scales";
import { resolveAssistantTurnForkBoundary } from "../../fork/fork-agent";
import type { AssistantForkTarget } from "../../messages/assistant-fork-menu";
import { AssistantTurnFooter } from "../../messages/assistant-turn-footer";
import { streamColumn } from "../layout/stream-column";
import type { TurnFooterHost } from "../layout/stream-layout";
import { useStreamOwner } from "../view/stream-owner";

/** What a footer leaves free below itself. */
export const TURN_FOOTER_BOTTOM_SPACING = SPACING[8];

/** Below an answer that has ended. */
export const CompletedTurnFooterRow = memo(function CompletedTurnFooterRow({ host }: { host: TurnFooterHost }) {
  return (
    <View style={styles.slot}>
      <AssistantTurnFooter {...useAnswerFooter(host)} />
    </View>
  );
});

/** What the footer of an answer says and offers; null while there is none. */
function useAnswerFooter(host: TurnFooterHost | null) {
  const { serverId, agentId, fork, readAnswer } = useStreamOwner();
  const isStopped = useStoreWhileActive(
    getStoppedTurnsStore(),
    (turns) => host !== null && isTurnStopped(turns, { serverId, agentId, turnId: host.item.turnId }),
  );
  const hasCursor = useHostFeature(serverId, "agentForkContextCursor");
  if (!host) return null;
  const { item, timing } = host;
  const boundary = resolveAssistantTurnForkBoundary(item, hasCursor);
  return {
    getContent: () => readAnswer(item),
    completedAt: timing?.completedAt,
    durationMs: timing?.durationMs,
    wasStopped: isStopped || timing?.wasCutOff,
    ...(fork && boundary && { onFork: (target: AssistantForkTarget) => fork(target, boundary) }),
  };
}

interface TurnFooterProps {
  isRunning: boolean;
  runningStartedAt: Date | null;
  /** Of the latest answer. */
  host: TurnFooterHost | null;
  /** A turn can end without an answer. An open menu then stays until it is closed. */
  isMenuOpen: boolean;
  onMenuOpenChange: (isOpen: boolean) => void;
}

/** Below the newest row: that the agent is at work, and afterwards what can be done with its answer. */
export const TurnFooter = memo(function TurnFooter({
  isRunning,
  runningStartedAt,
  host,
  isMenuOpen,
  onMenuOpenChange,
}: TurnFooterProps) {
  const isSeen = useRetainedPanelActive();
  const { serverId, fork } = useStreamOwner();
  // While the host is away, it is not known whether its agent is still at work.
  const isKnown = useHostRuntimeIsConnected(serverId);
  const answer = useAnswerFooter(isRunning ? null : host);
  if (!isRunning && !answer && !isMenuOpen) return null;
  const atWork = { ...(isRunning && { startedAt: runningStartedAt }), active: isSeen, ...(fork && { onFork: fork }) };
  return (
    <View style={styles.column}>
      <View style={styles.slot}>
        {(answer || isKnown) && <AssistantTurnFooter {...(answer ?? atWork)} onMenuOpenChange={onMenuOpenChange} />}
      </View>
    </View>
  );
});

const styles = StyleSheet.create({
  column: streamColumn,
  slot: {
    flexDirection: "row",
    alignItems: "center",
    alignSelf: "flex-start",
    minHeight: 24,
    marginTop: 13,
    paddingBottom: TURN_FOOTER_BOTTOM_SPACING,
  },
});

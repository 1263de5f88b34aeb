import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { shallow } from "zustand/shallow";
import { ContextWindowMeter } from "@/providers/context-window/context-window-meter";
import { findAgent, selectAgentTurnPresentation } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { ICON_SIZE } from "@/ui/theme/scales";
import { COMPOSER_ICON_SIZE } from "./message-input/round-button";

interface Props {
  serverId: string;
  agentId: string;
  isCompact: boolean;
}

/** How full the agent's context window is. A message for an agent that does not exist yet has no place for it. */
export function ContextWindowSlot({ serverId, agentId, isCompact }: Props) {
  const agent = useSessionStore(({ sessions }) => {
    const session = sessions.get(serverId);
    const found = findAgent(session, agentId);
    if (!found) return null;
    const { contextWindowMaxTokens: maxTokens = null, contextWindowUsedTokens: usedTokens = null } =
      found.lastUsage ?? {};
    return {
      provider: found.provider,
      // How much is used says nothing without the most that fits, nor the other way round.
      maxTokens: usedTokens === null ? null : maxTokens,
      usedTokens: maxTokens === null ? null : usedTokens,
      totalCostUsd: found.lastUsage?.totalCostUsd ?? null,
      pending: found.status === "initializing" || selectAgentTurnPresentation(session, agentId).isActive,
    };
  }, shallow);
  if (!agent) return null;
  return (
    <View style={styles.slot}>
      <ContextWindowMeter {...agent} serverId={serverId} glyphSize={isCompact ? ICON_SIZE.md : COMPOSER_ICON_SIZE} />
    </View>
  );
}

const styles = StyleSheet.create({
  slot: { width: 28, height: 28, flexShrink: 0, alignItems: "center", justifyContent: "center" },
});

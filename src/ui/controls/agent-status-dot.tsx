/*
 * Turns an agent's status and attention flags into a bucket and the bucket into a colour, and
 * draws a dot only when there is a colour.
 */
import { View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { AGENT_LIFECYCLE_STATUSES, type AgentAttentionReason } from "@/protocol/agent-records";
import { deriveAgentStateBucket } from "@/protocol/agent-state-bucket";
import { inlineDynamicStyle } from "./inline-dynamic-style";
import { getStatusDotColor, STATUS_INDICATOR_FILLED_DOT_SIZE } from "./status-dot-color";

interface AgentStatusDotProps {
  status?: string | null;
  requiresAttention?: boolean;
  attentionReason?: AgentAttentionReason | null;
  pendingPermissionCount?: number;
  /** A grey dot for an agent that has nothing to say. */
  showInactive?: boolean;
}

export function AgentStatusDot({ status: name, showInactive = false, ...attention }: AgentStatusDotProps) {
  const { theme } = useUnistyles();
  // Finding the name among the known statuses also narrows its type. A null, missing or unknown
  // name gives undefined, and then there is no bucket either.
  const status = AGENT_LIFECYCLE_STATUSES.find((known) => known === name);
  // The remaining props pass on under their own names, so they have to match what the derivation
  // reads.
  const bucket = status && deriveAgentStateBucket({ status, ...attention });
  const backgroundColor = getStatusDotColor({ theme, bucket, showDoneAsInactive: showInactive });
  return backgroundColor && <View style={[styles.dot, inlineDynamicStyle({ backgroundColor })]} />;
}

const styles = StyleSheet.create(({ borderRadius }) => ({
  dot: {
    width: STATUS_INDICATOR_FILLED_DOT_SIZE,
    height: STATUS_INDICATOR_FILLED_DOT_SIZE,
    borderRadius: borderRadius.full,
  },
}));

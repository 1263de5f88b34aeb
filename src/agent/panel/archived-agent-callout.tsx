import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { Button } from "@/ui/controls/button";
import { FOOTER_HEIGHT } from "@/ui/layout";

interface Props {
  serverId: string;
  agentId: string;
}

/** Stands in place of the composer of an archived agent, and brings that back. */
export function ArchivedAgentCallout({ serverId, agentId }: Props) {
  const { t } = useTranslation();
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const [isPending, setPending] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function unarchive(): Promise<void> {
    if (!client) return;
    setPending(true);
    setError(null);
    try {
      // Stays pending: this makes way for the composer as soon as the agent's record says so.
      await client.refreshAgent(agentId);
    } catch (failure) {
      setError(toErrorMessage(failure));
      setPending(false);
    }
  }
  return (
    <View style={styles.frame}>
      <View style={styles.callout}>
        <Text style={styles.text}>{t("agentPanel.archived.callout")}</Text>
        <Button size="sm" variant="secondary" disabled={!isConnected || isPending} onPress={() => void unarchive()}>
          {t("agentPanel.archived.unarchive")}
        </Button>
      </View>
      {error && (
        <Text role="alert" testID="agent-unarchive-error" style={styles.error}>
          {error}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }) => ({
  frame: { minHeight: FOOTER_HEIGHT, justifyContent: "center", gap: spacing[2] },
  callout: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    gap: spacing[3],
    paddingVertical: spacing[3],
    paddingHorizontal: spacing[4],
    borderWidth: borderWidth[1],
    borderRadius: borderRadius["2xl"],
    borderColor: colors.border,
    backgroundColor: colors.surface1,
  },
  text: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  error: { textAlign: "center", color: colors.statusDanger, ...text.body },
}));

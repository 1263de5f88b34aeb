import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostAbsenceNotice } from "@/chrome/host-absence/host-absence-notice";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { AfterAMoment } from "@/ui/after-a-moment";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { PanelMessage } from "./panel-message";

/** Says why nothing is known of an agent: its host has not told of it yet, is away, or is not one of this device's. */
export function AgentSessionUnavailableState({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const host = useHosts().find((each) => each.serverId === serverId);
  const status = useHostRuntimeConnectionStatus(serverId);
  const serverLabel = host?.label || serverId || t("agentPanel.unavailable.selectedHost");
  if (!host && serverId)
    return (
      <PanelMessage
        testID="agent-unknown-host"
        title={t("agentPanel.unavailable.unknownHost", { serverLabel })}
        description={t("agentPanel.unavailable.addHost")}
      />
    );
  if (status === "online")
    return (
      <View testID="agent-loading" style={styles.loading}>
        <AfterAMoment>
          <LoadingSpinner size="large" />
        </AfterAMoment>
      </View>
    );
  const isConnecting = status === "connecting";
  return (
    <PanelMessage
      testID="agent-waits-for-host"
      title={t(isConnecting ? "agentPanel.unavailable.connecting" : "agentPanel.unavailable.reconnectingTo", {
        serverLabel,
      })}
      description={t(
        isConnecting ? "agentPanel.unavailable.showWhenOnline" : "agentPanel.unavailable.showAgainWhenReachable",
      )}
    >
      {!isConnecting && <HostAbsenceNotice serverId={serverId} />}
    </PanelMessage>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  loading: { flex: 1, alignItems: "center", justifyContent: "center", backgroundColor: colors.surface0 },
}));

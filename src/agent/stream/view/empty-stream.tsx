import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { AfterAMoment } from "@/ui/after-a-moment";

interface Props {
  serverId: string;
  /** Whether the host has said that nothing is there. */
  isReady: boolean;
}

/** Stands where no word has been said yet, or none is here yet. */
export function EmptyStream({ serverId, isReady }: Props) {
  const { t } = useTranslation();
  const isOnline = useHostRuntimeConnectionStatus(serverId) === "online";
  if (isReady) return <Notice title={t("agentStream.empty")} />;
  return (
    <AfterAMoment>
      {isOnline ? (
        <Notice title={t("common.states.loading")} />
      ) : (
        <Notice
          title={t("agentPanel.states.reconnecting")}
          description={t("agentPanel.unavailable.showAgainWhenReachable")}
        />
      )}
    </AfterAMoment>
  );
}

function Notice({ title, description }: { title: string; description?: string }) {
  return (
    <View role="status" style={styles.notice}>
      <Text style={styles.text}>{title}</Text>
      {description && <Text style={styles.text}>{description}</Text>}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  notice: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: spacing[1], padding: spacing[4] },
  text: { color: colors.foregroundMuted, ...text.body, textAlign: "center" },
}));

/*
 * Draws one connection of a host as a settings row with its label, its present latency and a
 * button to remove it. The row is memoized and the latency text subscribes to the runtime by
 * itself, so a new measurement redraws that text and not the row. Removal is only asked for here:
 * the caller gets the connection's id and decides what follows.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHostRuntimeLatency } from "@/host-runtime/use-host-runtime";
import { Button } from "@/ui/controls/button";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { formatLatency } from "./format-latency";

interface Props {
  serverId: string;
  connectionId: string;
  label: string;
  onRemove: (connectionId: string) => void;
}

/**
 * The memo helps only while onRemove keeps its identity; a callback made anew in the parent's
 * render would redraw every row.
 */
export const ConnectionRow = memo(function ConnectionRow({ serverId, connectionId, label, onRemove }: Props) {
  const { t } = useTranslation();
  return (
    <SettingsRow label={label}>
      <View style={styles.controls}>
        <Latency serverId={serverId} connectionId={connectionId} />
        <Button
          size="sm"
          variant="ghost"
          textStyle={styles.remove}
          accessibilityLabel={`${t("settings.host.connections.removeAction")} ${label}`}
          onPress={() => onRemove(connectionId)}
        >
          {t("settings.host.connections.removeAction")}
        </Button>
      </View>
    </SettingsRow>
  );
});

/** It changes every few seconds, and nothing else is drawn for that. */
function Latency({ serverId, connectionId }: Pick<Props, "serverId" | "connectionId">) {
  const { t } = useTranslation();
  // Either a number of milliseconds or a word: "pending" draws three dots, "available" a dash,
  // "unavailable" the timeout text. A number such as 42.4 reads "42ms".
  const latency = useHostRuntimeLatency(serverId, connectionId);
  if (latency === "unavailable") return <Text style={styles.timeout}>{t("settings.host.connections.timeout")}</Text>;
  return (
    <Text testID="connection-latency" style={styles.latency}>
      {latency === "pending" ? "..." : latency === "available" ? "—" : formatLatency(latency)}
    </Text>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  controls: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  latency: { color: colors.foregroundMuted, ...text.caption },
  timeout: { color: colors.statusDanger, ...text.caption },
  remove: { color: colors.statusDanger },
}));

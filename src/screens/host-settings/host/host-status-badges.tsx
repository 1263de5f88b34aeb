/*
 * Draws a row of up to three badges for a host: connection status, the way it is connected, and
 * the daemon version. The status badge is there in each state, while the other two depend on an
 * active connection and on a reported version. Status and connection come from the host runtime,
 * the version from the session store, so they can appear and vanish independently.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatVersionWithPrefix } from "@/base/version-text";
import type { ActiveConnection } from "@/host-runtime/connection/connection-machine";
import { formatConnectionStatus, getConnectionStatusTone } from "@/host-runtime/connection-status-label";
import { useHostRuntimeActiveConnection, useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { useSessionStore } from "@/session/use-session-store";
import { StatusBadge } from "@/ui/controls/status-badge";
import { Globe, Monitor } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/**
 * Being a Record over the connection types, this table stops compiling when a type is added
 * without an entry. An entry without a label, as for directTcp, makes the badge show the
 * connection's own display text instead of a translated word.
 */
const ways: Record<
  ActiveConnection["type"],
  { icon: ComponentType<{ size: number; color: string }>; label?: "relay" | "local" | "remoteSsh" }
> = {
  relay: { icon: Globe, label: "relay" },
  directSocket: { icon: Monitor, label: "local" },
  directPipe: { icon: Monitor, label: "local" },
  remoteSsh: { icon: Globe, label: "remoteSsh" },
  directTcp: { icon: Monitor },
};

/** Whether a host is there, how it is reached, and what it runs. */
export function HostStatusBadges({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const status = useHostRuntimeConnectionStatus(serverId);
  const connection = useHostRuntimeActiveConnection(serverId);
  // Undefined when the session, its server info or the version is missing; a version of nothing
  // but spaces trims to an empty string. No version badge is drawn in these cases.
  const version = useSessionStore(({ sessions }) => sessions.get(serverId)?.serverInfo?.version?.trim());
  // Used twice: as the badge variant and as the key of the dot's colour in the styles.
  const tone = getConnectionStatusTone(status);
  // Without an active connection this is falsy, which leaves the second badge out.
  const way = connection && ways[connection.type];
  return (
    <View style={styles.row}>
      <StatusBadge
        label={formatConnectionStatus(status)}
        variant={tone}
        leading={<View style={[styles.dot, styles[tone]]} />}
      />
      {way && (
        <StatusBadge
          label={way.label ? t(`settings.host.badges.${way.label}`) : connection.display}
          leading={<ThemedIcon icon={way.icon} size={ICON_SIZE.xs} color={foregroundMuted} />}
        />
      )}
      {version && <StatusBadge label={formatVersionWithPrefix(version)} />}
    </View>
  );
}

/**
 * The keys success, warning, error and muted must keep the names of the tones, since the dot finds
 * its colour by styles[tone].
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  row: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2], marginBottom: spacing[6] },
  dot: { width: 6, height: 6, borderRadius: borderRadius.full },
  success: { backgroundColor: colors.statusSuccess },
  warning: { backgroundColor: colors.statusWarning },
  error: { backgroundColor: colors.statusDanger },
  muted: { backgroundColor: colors.foregroundMuted },
}));

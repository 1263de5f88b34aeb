/*
 * Lists the saved hosts with the version that each has told, and marks those that differ from the
 * app. The section goes through the hosts and names them; each row then looks up its own
 * connection and version by `serverId`. The two are independent: the connection decides which text
 * is shown, the version whether it is marked.
 */
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatVersionWithPrefix, isVersionMismatch, normalizeVersionForComparison } from "@/base/version-text";
import { nameHost } from "@/host-runtime/hosts/host-names";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHosts } from "@/host-runtime/use-hosts";
import { useSessionStore } from "@/session/use-session-store";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";

type AppVersion = string | null | undefined;

/** The version of each saved host, and whether it is the app's. */
export function ConnectedHostsSection({ appVersion }: { appVersion: AppVersion }) {
  const { t } = useTranslation();
  const hosts = useHosts();
  // A title above an empty card would say nothing.
  if (hosts.length === 0) return null;
  return (
    <SettingsSection title={t("settings.about.connectedHosts")}>
      <SettingsCard>
        {hosts.map(({ serverId }) => (
          <HostVersionRow
            key={serverId}
            serverId={serverId}
            label={nameHost(hosts, serverId)}
            appVersion={appVersion}
          />
        ))}
      </SettingsCard>
    </SettingsSection>
  );
}

interface RowProps {
  serverId: string;
  label: string;
  appVersion: AppVersion;
}

/** A host that is away may still be marked: the version is the last that it told. */
function HostVersionRow({ serverId, label, appVersion }: RowProps) {
  const { t } = useTranslation();
  const isConnected = useHostRuntimeIsConnected(serverId);
  // Null when the host has no session in the store or has not told its version.
  const version = useSessionStore(({ sessions }) => sessions.get(serverId)?.serverInfo?.version ?? null);
  // Compared whether connected or not: a host that is away and had another version reads as
  // offline, in the warning colour and with the hint. The version is normalized below for the text
  // alone; the comparison gets it as it came.
  const differs = isVersionMismatch(version, appVersion);
  return (
    <SettingsRow label={label} hint={differs && t("settings.about.versionDiffers")}>
      <Text style={[styles.value, differs && styles.differs]}>
        {isConnected ? formatVersionWithPrefix(normalizeVersionForComparison(version)) : t("settings.about.offline")}
      </Text>
    </SettingsRow>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({
  value: { color: colors.foregroundMuted, ...text.body },
  differs: { color: colors.statusWarning },
}));

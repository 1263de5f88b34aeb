/*
 * Draws the about page: the version of this app, the row for its news, the versions of the hosts
 * and the community links. The rows for app updates are added in the desktop shell alone. The
 * version is read here once and handed on to the hosts section, which compares each host with it.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatVersionWithPrefix } from "@/base/version-text";
import { resolveAppVersion } from "@/device/app-version";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { CommunityLinks } from "@/screens/projects/open-project/community-links";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { AppUpdateRows } from "./app-update-rows";
import { ConnectedHostsSection } from "./connected-hosts-section";
import { WhatsNewRow } from "./whats-new-row";

/** What runs here and on the hosts, in which version. */
export function AboutPage() {
  const { t } = useTranslation();
  // The function is handed over, not called: React runs it for the first render and keeps the
  // result, so later renders do not ask again. The same goes for the next line.
  const [appVersion] = useState(resolveAppVersion);
  const [isDesktopApp] = useState(isDesktopShellRuntime);
  return (
    <>
      <SettingsSection title={t("settings.about.title")}>
        <SettingsCard>
          <SettingsRow label={t("settings.about.appVersion")} hint={t("settings.about.thisDevice")}>
            <Text style={styles.value}>{formatVersionWithPrefix(appVersion)}</Text>
          </SettingsRow>
          <WhatsNewRow />
          {isDesktopApp && <AppUpdateRows />}
        </SettingsCard>
      </SettingsSection>
      <ConnectedHostsSection appVersion={appVersion} />
      <CommunityLinks />
    </>
  );
}

const styles = StyleSheet.create(({ colors, text }) => ({
  value: { color: colors.foregroundMuted, ...text.body },
}));

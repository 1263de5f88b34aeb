/*
 * Shows whether the command-line tool is installed and offers to install it. The state and the
 * actions come from useCliInstall; this component draws them and asks for a fresh status whenever
 * the screen comes into focus, since the tool can be added or removed outside the app.
 */
import { useFocusEffect } from "expo-router";
import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { COMMAND_LINE_DOCS_URL } from "@/navigation/product-pages";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { Terminal } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsDoneMark } from "@/ui/settings-rows/settings-done-mark";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, ThemedIcon } from "@/ui/themed-icon";
import { useCliInstall } from "./use-cli-install";

/** What the desktop app can add to the rest of the machine. */
export function IntegrationsSection() {
  const { t } = useTranslation();
  const { isInstalled, path, isInstalling, install, refresh } = useCliInstall();
  // The callback has to keep its identity between renders, or the effect would run again with each
  // of them while the screen is in focus. With cancelRefetch off, a request already under way is
  // joined and not started over; on a later return, with none running, a new one starts.
  useFocusEffect(
    useCallback(() => {
      // The first one is under way by itself.
      void refresh({ cancelRefetch: false });
    }, [refresh]),
  );
  // The path is undefined unless the tool is installed. The filter then drops it, and the hint is
  // the description alone, without an empty second line.
  return (
    <SettingsSection
      title={t("settings.integrations.title")}
      trailing={
        <ExternalLink
          href={COMMAND_LINE_DOCS_URL}
          label={t("settings.integrations.docs.cli")}
          accessibilityLabel={t("settings.integrations.docs.openCli")}
        />
      }
    >
      <SettingsCard>
        <SettingsRow
          leading={<ThemedIcon icon={Terminal} size={ICON_SIZE.md} color={foreground} />}
          label={t("settings.integrations.commandLine.title")}
          hint={[
            t("settings.integrations.commandLine.description"),
            path && t("settings.integrations.commandLine.place", { path }),
          ]
            .filter(Boolean)
            .join("\n")}
        >
          {isInstalled ? (
            <SettingsDoneMark>{t("settings.integrations.actions.installed")}</SettingsDoneMark>
          ) : (
            <Button size="sm" variant="outline" disabled={isInstalling} onPress={install}>
              {t(isInstalling ? "settings.integrations.actions.installing" : "settings.integrations.actions.install")}
            </Button>
          )}
        </SettingsRow>
      </SettingsCard>
    </SettingsSection>
  );
}

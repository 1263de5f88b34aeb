/*
 * Shows a host's workspace settings as one titled section, with a switch for archiving after a
 * merge while the host runtime is connected and a notice otherwise. The page keeps no state: it
 * hands the switch one function that reads the host's config and one that builds the change to
 * make.
 */
import { useTranslation } from "react-i18next";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { HostConfigSwitch } from "../host-config-switch";
import type { HostPageProps } from "../host-page-props";

/** What a host does with its workspaces by itself. */
export function HostWorkspacesPage({ serverId }: HostPageProps) {
  const { t } = useTranslation();
  // Without a connection the switch is not rendered at all. With one, a missing config or value
  // reads as off, because just a literal true counts as on.
  const isConnected = useHostRuntimeIsConnected(serverId);
  return (
    <SettingsSection title={t("settings.hostSections.workspaces")}>
      {isConnected ? (
        <SettingsCard>
          <HostConfigSwitch
            serverId={serverId}
            label={t("settings.host.workspaces.autoArchive")}
            hint={t("settings.host.workspaces.autoArchiveHint")}
            isOn={(config) => config?.autoArchiveAfterMerge === true}
            switchTo={(autoArchiveAfterMerge) => ({ autoArchiveAfterMerge })}
            errorTitle={t("settings.host.workspaces.updateFailed")}
          />
        </SettingsCard>
      ) : (
        <SettingsNotice>{t("settings.host.workspaces.unavailable")}</SettingsNotice>
      )}
    </SettingsSection>
  );
}

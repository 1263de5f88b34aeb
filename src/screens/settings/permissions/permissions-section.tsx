/*
 * Draws the settings section for what the system lets the desktop app do, with one row for the
 * microphone. A single call of the permissions hook feeds both the row and the refresh button, so
 * a refresh started from the button also brings the row's status up to date.
 */
import { useTranslation } from "react-i18next";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { DesktopPermissionRow } from "./desktop-permission-row";
import { RefreshPermissionsButton } from "./refresh-permissions-button";
import { useDesktopPermissions } from "./use-desktop-permissions";

export function DesktopPermissionsSection() {
  const { t } = useTranslation();
  const permissions = useDesktopPermissions();
  // The snapshot is null until a read has answered, and the row then gets that null as its status.
  const { snapshot, requestingPermission, requestPermission } = permissions;
  return (
    <SettingsSection
      title={t("settings.permissions.title")}
      trailing={
        <RefreshPermissionsButton
          permissions={permissions}
          accessibilityLabel={t("settings.permissions.refreshAccessibility")}
        />
      }
    >
      <SettingsCard>
        <DesktopPermissionRow
          title={t("settings.permissions.microphone")}
          status={snapshot && snapshot.microphone}
          isRequesting={requestingPermission === "microphone"}
          onRequest={() => void requestPermission("microphone")}
        />
      </SettingsCard>
    </SettingsSection>
  );
}

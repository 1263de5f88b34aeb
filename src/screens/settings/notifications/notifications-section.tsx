/*
 * Brings together the permission to notify, the switch for the sound and a test notification.
 * Permission and test state come from useDesktopPermissions, the sound from the desktop settings,
 * so each has its own busy state. The permission gates the test: until it is granted, the button
 * is disabled and its hint says what is needed.
 */
import { useTranslation } from "react-i18next";
import { Alert } from "@/ui/controls/alert";
import { SettingsAction } from "@/ui/settings-rows/settings-action";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import { useDesktopSettings } from "@/ui/settings/use-desktop-settings";
import { DesktopPermissionRow } from "../permissions/desktop-permission-row";
import { RefreshPermissionsButton } from "../permissions/refresh-permissions-button";
import { useDesktopPermissions } from "../permissions/use-desktop-permissions";

/** Whether the desktop app can notify the person, how it does, and a way to see it happen. */
export function DesktopNotificationsSection() {
  const { t } = useTranslation();
  // The whole object is also handed to the refresh button, so that the button and the rows work on
  // the same state. A second call of the hook here could give them separate ones.
  const permissions = useDesktopPermissions();
  // The snapshot can be null, and the row then gets null as its status. The test is a single state
  // with one status at a time, so at most one of the two alerts shows, and both are gone while a
  // new test is being sent.
  const { snapshot, isRefreshing, requestingPermission, testNotificationState: test } = permissions;
  const { settings, updateSettings, isSaving } = useDesktopSettings();
  // A missing snapshot counts as not granted, so the test stays disabled until the permission is
  // known. It is also held back during a refresh or a request for either permission, as the answer
  // may be about to change.
  const isGranted = snapshot?.notifications.state === "granted";
  const isSending = test.status === "sending";
  return (
    <SettingsSection
      title={t("settings.notifications.title")}
      trailing={
        <RefreshPermissionsButton
          permissions={permissions}
          accessibilityLabel={t("settings.notifications.refreshAccessibility")}
        />
      }
    >
      <SettingsCard>
        <DesktopPermissionRow
          title={t("settings.notifications.permission")}
          status={snapshot && snapshot.notifications}
          isRequesting={requestingPermission === "notifications"}
          onRequest={() => void permissions.requestPermission("notifications")}
        />
        <SettingsSwitch
          label={t("settings.notifications.playSound")}
          hint={t("settings.notifications.playSoundHint")}
          value={settings.notifications.playSound}
          disabled={isSaving}
          // A failure has been shown by then.
          onValueChange={(playSound) => void updateSettings({ notifications: { playSound } }).catch(() => {})}
        />
        <SettingsAction
          label={t("settings.notifications.test")}
          hint={t(isGranted ? "settings.notifications.testHint" : "settings.notifications.permissionRequired")}
          actionLabel={t(isSending ? "settings.notifications.sending" : "settings.notifications.send")}
          disabled={!isGranted || isRefreshing || requestingPermission !== null || isSending}
          onPress={() => void permissions.sendTestNotification()}
        />
      </SettingsCard>
      {test.status === "success" && (
        <Alert
          size="sm"
          variant="success"
          title={t("settings.notifications.sentTitle")}
          description={t("settings.notifications.sentDescription")}
        />
      )}
      {test.status === "error" && (
        <Alert
          size="sm"
          variant="error"
          title={t("settings.notifications.sendFailedTitle")}
          description={test.message}
        />
      )}
    </SettingsSection>
  );
}

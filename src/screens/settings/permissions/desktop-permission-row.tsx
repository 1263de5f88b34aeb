/*
 * Draws a permission in one of two ways: a done mark once it is granted, or else a button to ask
 * for it with the reason beneath. It keeps no state; the parent passes in the status and runs the
 * request.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { SettingsDoneMark } from "@/ui/settings-rows/settings-done-mark";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import type { DesktopPermissionStatus } from "./desktop-permissions";

/**
 * While isRequesting is true the button is disabled and worded differently, so a second press
 * cannot start another request from this row.
 */
interface Props {
  title: string;
  /** Null until it is known. */
  status: DesktopPermissionStatus | null;
  isRequesting: boolean;
  onRequest: () => void;
}

/** One thing that the system may allow the app, and the way to ask for it, also where it has been refused before. */
export function DesktopPermissionRow({ title, status, isRequesting, onRequest }: Props) {
  const { t } = useTranslation();
  if (status?.state === "granted") {
    return (
      <SettingsRow label={title}>
        <SettingsDoneMark>{t("settings.permissions.actions.granted")}</SettingsDoneMark>
      </SettingsRow>
    );
  }
  // A permission that can still be asked for needs no explanation beside the button, so its detail
  // is left out. An unknown status gives undefined and a blank detail trims to an empty string;
  // neither draws a line of text. "denied", "unavailable" and "unknown" show theirs.
  const detail = status?.state === "prompt" ? "" : status?.detail.trim();
  return (
    <SettingsRow label={title}>
      <View style={styles.control}>
        <Button size="sm" variant="outline" disabled={isRequesting} onPress={onRequest}>
          {t(isRequesting ? "settings.permissions.actions.requesting" : "settings.permissions.actions.request")}
        </Button>
        {!!detail && (
          <Text aria-live="polite" style={styles.detail}>
            {detail}
          </Text>
        )}
      </View>
    </SettingsRow>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  control: { alignItems: "flex-end", gap: spacing[1], maxWidth: 220 },
  detail: { textAlign: "right", color: colors.foregroundMuted, ...text.caption },
}));

import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SettingsCard } from "@/ui/settings-rows/settings-card";

/** In place of a page whose host is not saved on this device, or not any more. */
export function HostNotFound() {
  return (
    <SettingsCard>
      <Text style={styles.text}>{useTranslation().t("settings.host.notFound")}</Text>
    </SettingsCard>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  text: { padding: spacing[4], textAlign: "center", color: colors.foregroundMuted, ...text.body },
}));

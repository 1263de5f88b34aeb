/*
 * Shows a centred notice with a title and the browser's id in place of a page. The native pane
 * renders it unconditionally, the web pane when `canShowPages()` is false. It reads no store, so
 * it also works for an id without a record.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** Stands for a page where only the desktop window could show it. */
export function BrowserUnavailable({ browserId }: { browserId: string }) {
  const { t } = useTranslation();
  return (
    <View style={styles.column}>
      <Text style={styles.title}>{t("workspace.browser.unavailable.title")}</Text>
      <Text style={styles.session}>{t("workspace.browser.session", { browserId })}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  column: { flex: 1, alignItems: "center", justifyContent: "center", gap: spacing[2], padding: spacing[4] },
  title: { ...text.body, fontWeight: "bold", color: colors.foreground, textAlign: "center" },
  session: { ...text.caption, color: colors.foregroundMuted, textAlign: "center" },
}));

import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";

/** Stands for what only a plugin can draw, while that plugin is not there. */
export function PluginTimelineItemView() {
  const { t } = useTranslation();
  return <Text style={styles.text}>{t("message.pluginItemUnavailable")}</Text>;
}

const styles = StyleSheet.create(({ colors, text }) => ({ text: { color: colors.foregroundMuted, ...text.body } }));

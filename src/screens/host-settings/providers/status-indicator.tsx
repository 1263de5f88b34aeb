/*
 * Draws a provider's status as a spinner or a coloured dot, followed by its label and model count
 * unless compact. The tone is also the name of the dot's style, so each tone other than "loading"
 * needs an entry of that name in the styles.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import type { ProviderStatus } from "./provider-status";

/** A dot, and in words what it means where there is room. */
export function StatusIndicator({ status, compact }: { status: ProviderStatus; compact: boolean }) {
  const { t } = useTranslation();
  // A missing count becomes 0, and 0 keeps the models out of the text. With 1 the singular text
  // follows the label, with 3 the plural one. In compact form the label is still there for screen
  // readers, without the count.
  const { tone, label, modelCount: count = 0 } = status;
  const models = count === 1 ? t("settings.providers.models.one") : t("settings.providers.models.many", { count });
  return (
    <View style={styles.line} {...(compact && { role: "img", "aria-label": label })}>
      {tone === "loading" ? <LoadingSpinner size={10} /> : <View style={[styles.dot, styles[tone]]} />}
      {!compact && <Text style={styles.text}>{count > 0 ? `${label} · ${models}` : label}</Text>}
    </View>
  );
}

/**
 * The line does not shrink, so a long name beside it has to give way first.
 */
const styles = StyleSheet.create(({ colors, spacing, borderRadius, text }) => ({
  line: { flexDirection: "row", alignItems: "center", gap: spacing[1.5], flexShrink: 0 },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  success: { backgroundColor: colors.statusSuccess },
  warning: { backgroundColor: colors.statusWarning },
  danger: { backgroundColor: colors.statusDanger },
  muted: { backgroundColor: colors.foregroundMuted },
  text: { color: colors.foregroundMuted, ...text.caption },
}));

/*
 * Draws the screen that stands in for the app after a failure: a heading, the error's text and a
 * button that hands control back through onReload. The form factor decides where the button sits
 * and how tall the text may grow.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { ScrollableCodeSurface } from "@/ui/controls/scrollable-code-surface";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";

interface Props {
  error: string;
  onReload: () => void;
}

export function RootErrorFallback({ error, onReload }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // Made once for both layouts. The two conditions below exclude each other, so the button and its
  // test id are on the screen exactly once.
  const reload = (
    <Button variant="default" testID="root-error-boundary-reload" onPress={onReload}>
      {t("common.actions.reload")}
    </Button>
  );
  // A wide window caps the error at 300 and keeps the button in the centred column. A compact one
  // sets no cap and puts the button in a footer below the column.
  return (
    <View style={styles.screen} testID="root-error-boundary">
      <View style={styles.content}>
        <View style={styles.header} testID="root-error-boundary-header">
          <Text role="heading" style={styles.title}>
            {t("rootError.title")}
          </Text>
          <Text style={styles.body}>{t("rootError.body")}</Text>
        </View>
        <View style={styles.details} testID="root-error-boundary-details">
          <Text style={styles.label}>{t("rootError.details")}</Text>
          <ScrollableCodeSurface maxHeight={isCompact ? undefined : 300}>{error}</ScrollableCodeSurface>
        </View>
        {!isCompact && reload}
      </View>
      {isCompact && <View style={styles.footer}>{reload}</View>}
    </View>
  );
}

/**
 * The content takes all the height that the footer leaves, which holds the footer at the bottom. A
 * long stack must not push the heading or the button out of sight: flexShrink with a minHeight of
 * 0 lets the details become smaller than their text.
 */
const styles = StyleSheet.create(({ colors, spacing, text }, { insets }) => ({
  screen: {
    flex: 1,
    alignItems: "center",
    backgroundColor: colors.surface0,
    paddingTop: insets.top,
    paddingRight: insets.right,
    paddingBottom: insets.bottom,
    paddingLeft: insets.left,
  },
  content: {
    flex: 1,
    justifyContent: "center",
    width: "100%",
    maxWidth: 420,
    gap: spacing[6],
    paddingHorizontal: spacing[6],
    paddingVertical: spacing[8],
  },
  header: { alignItems: "center", gap: spacing[2] },
  title: { color: colors.foreground, ...text.bodyStrong, textAlign: "center" },
  body: { color: colors.foregroundMuted, ...text.body, textAlign: "center" },
  details: { flexShrink: 1, minHeight: 0, gap: spacing[2] },
  label: { color: colors.foregroundMuted, ...text.captionStrong },
  footer: { width: "100%", maxWidth: 420, paddingHorizontal: spacing[6], paddingBottom: spacing[6] },
}));

/*
 * Shows the report that the host gives about a provider, with buttons to copy it and to run it
 * again. useProviderDiagnostic is told whether the sheet is visible and supplies the text, the
 * running state and the action to run. Text and running state pass through useValueWhile, so that
 * the sheet does not change its content while it closes.
 */
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { copyText } from "@/device/clipboard";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { IconButton } from "@/ui/controls/icon-button";
import { ScrollableCodeSurface } from "@/ui/controls/scrollable-code-surface";
import { SurfaceCard } from "@/ui/controls/surface-card";
import { Copy, RotateCw } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useValueWhile } from "@/ui/use-value-while";
import { useProviderDiagnostic } from "./use-provider-diagnostic";

interface Props {
  serverId: string;
  provider: string;
  visible: boolean;
  onClose: () => void;
}

/** What the host finds out about a provider when it is asked to. */
export function DiagnosticSheet({ serverId, provider, visible, onClose }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const diagnostic = useProviderDiagnostic(serverId, provider, visible);
  // What fades away keeps its text.
  const text = useValueWhile(visible, diagnostic.text);
  // Held in the same way as the text, because the two together decide what the body shows; holding
  // just one could switch it during the fade.
  const isRunning = useValueWhile(visible, diagnostic.isRunning);

  // Success and failure each get a toast, as the copy itself leaves nothing to see.
  function copy(report: string) {
    copyText(report).then(
      () => toast.copied(t("settings.providers.diagnostic.copyLabel")),
      () => toast.error(t("settings.providers.diagnostic.copyFailed")),
    );
  }
  const refreshLabel = isRunning ? "refreshingAccessibility" : "refreshAccessibility";
  // Text wins over the running state: during a repeated run, any report still held stays readable
  // and just the header button shows the spinner. With no text, the card says either that the run
  // is under way or that there is nothing. The sheet's own scrolling is off, since the report
  // scrolls within its surface, up to a height of 480.
  return (
    <AdaptiveModalSheet
      testID="provider-diagnostic-sheet"
      visible={visible}
      onClose={onClose}
      snapPoints={["50%", "85%"]}
      scrollable={false}
      header={{
        title: t("settings.providers.diagnostic.title"),
        actions: (
          <>
            <IconButton
              icon={Copy}
              label={t("settings.providers.diagnostic.copyAccessibility")}
              hitSlop={8}
              disabled={!text}
              onPress={() => copy(text)}
            />
            <IconButton
              icon={isRunning ? LoadingSpinner : RotateCw}
              label={t(`settings.providers.diagnostic.${refreshLabel}`)}
              hitSlop={8}
              disabled={isRunning}
              onPress={diagnostic.run}
            />
          </>
        ),
      }}
    >
      {text ? (
        <ScrollableCodeSurface maxHeight={480}>{text}</ScrollableCodeSurface>
      ) : (
        <SurfaceCard style={styles.card}>
          {isRunning && <LoadingSpinner />}
          <Text style={styles.text}>{t(`settings.providers.diagnostic.${isRunning ? "running" : "none"}`)}</Text>
        </SurfaceCard>
      )}
    </AdaptiveModalSheet>
  );
}

/**
 * Text does not shrink by default in a React Native row. With flexShrink, a long message wraps
 * beside the spinner and does not run out of the card.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  card: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingVertical: spacing[3],
    paddingHorizontal: spacing[4],
  },
  text: { ...text.body, color: colors.foregroundMuted, flexShrink: 1 },
}));

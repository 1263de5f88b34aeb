/*
 * Shows the report on the app and its hosts in a sheet, with buttons to copy it and to gather it
 * anew. The host component joins the global open state with facts about the app, and the sheet
 * hands both to the hook that supplies the diagnostics. As long as there is no report, the
 * progress rows stand in its place.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { resolveAppVersion } from "@/device/app-version";
import { copyText } from "@/device/clipboard";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { IconButton } from "@/ui/controls/icon-button";
import { ScrollableCodeSurface } from "@/ui/controls/scrollable-code-surface";
import { SurfaceCard } from "@/ui/controls/surface-card";
import { Copy, RotateCw } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useValueWhile } from "@/ui/use-value-while";
import { useAppDiagnosticStore } from "./app-diagnostic-store";
import type { AppFacts, DiagnosticProgressRow } from "./collect-app-diagnostics";
import { useAppDiagnostics } from "./use-app-diagnostics";

/** Mounted once; the store opens it. */
export function AppDiagnosticHost() {
  const { visible, close } = useAppDiagnosticStore();
  // The initializer runs once, at mount, so version and shell are not looked up again with each
  // render.
  const [facts] = useState(() => ({ appVersion: resolveAppVersion(), isDesktopApp: isDesktopShellRuntime() }));
  return <AppDiagnosticSheet visible={visible} onClose={close} {...facts} />;
}

interface Props extends AppFacts {
  visible: boolean;
  onClose: () => void;
}

/**
 * Whatever is left after visible and onClose goes into facts, so a new prop that is no fact has to
 * be named here as well.
 */
export function AppDiagnosticSheet({ visible, onClose, ...facts }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const { diagnostics, refresh } = useAppDiagnostics(visible, facts);
  // Header and body read these values rather than diagnostics itself, so both show the same state.
  const { isRunning, report, rows } = useValueWhile(visible, diagnostics);

  function copy(text: string) {
    // Both outcomes are handled in one call, so a refused copy ends in a message and not in an
    // unhandled rejection.
    copyText(text).then(
      () => toast.copied(t("settings.diagnostics.app.copyLabel")),
      () => toast.error(t("settings.diagnostics.app.copyFailed")),
    );
  }
  // The report, not isRunning, chooses the body. After a run that failed as a whole, report is
  // null and isRunning false: the rows stay, copying is disabled and refreshing is possible again.
  return (
    <AdaptiveModalSheet
      testID="app-diagnostic-sheet"
      visible={visible}
      onClose={onClose}
      snapPoints={["55%", "88%"]}
      scrollable={false}
      header={{
        title: t("settings.diagnostics.app.title"),
        actions: (
          <>
            <IconButton
              icon={Copy}
              label={t("settings.diagnostics.app.copyAccessibility")}
              disabled={report === null}
              onPress={() => report !== null && copy(report)}
            />
            <IconButton
              icon={isRunning ? Spinner : RotateCw}
              label={t(`settings.diagnostics.app.${isRunning ? "refreshingAccessibility" : "refreshAccessibility"}`)}
              disabled={isRunning}
              onPress={refresh}
            />
          </>
        ),
      }}
    >
      {report === null ? (
        <ProgressCard rows={rows} />
      ) : (
        <ScrollableCodeSurface maxHeight={520}>{report}</ScrollableCodeSurface>
      )}
    </AdaptiveModalSheet>
  );
}

/**
 * Stands at module level because it is passed as an icon component: one defined while rendering
 * would be a new type each time and be mounted anew. It is hidden from screen readers, as the
 * button's label already tells that the report is being refreshed.
 */
function Spinner({ size, color }: { size: number; color: string }) {
  return <ActivityIndicator aria-hidden size={size} color={color} />;
}

/**
 * Until the first row arrives, one general line shows that work is under way. Rows are keyed by
 * id, so a step that finishes changes its line in place.
 */
function ProgressCard({ rows }: { rows: readonly DiagnosticProgressRow[] }) {
  const { t } = useTranslation();
  return (
    <SurfaceCard style={styles.card}>
      {rows.length === 0 && <ProgressRow status="running" text={t("settings.diagnostics.app.running")} />}
      {rows.map(({ id, label, status }) => (
        <ProgressRow key={id} status={status} text={`${label}: ${status}`} />
      ))}
    </SurfaceCard>
  );
}

/**
 * Any status but "running" is also the name of a style that colours the dot, so a further status
 * needs a style of the same name.
 */
function ProgressRow({ status, text }: { status: DiagnosticProgressRow["status"]; text: string }) {
  return (
    <View style={styles.row}>
      <View style={styles.mark}>
        {status === "running" ? (
          <ActivityIndicator aria-hidden size={14} uniProps={({ colors }) => ({ color: colors.foregroundMuted })} />
        ) : (
          <View style={[styles.dot, styles[status]]} />
        )}
      </View>
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

/**
 * The mark is 16 wide for both the spinner of 14 and the dot of 8, so the text doesn't move when a
 * step finishes.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  card: { paddingVertical: spacing[3], paddingHorizontal: spacing[4], gap: spacing[2] },
  row: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  mark: { width: 16, alignItems: "center" },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  done: { backgroundColor: colors.statusDotSuccess },
  failed: { backgroundColor: colors.destructive },
  text: { flex: 1, color: colors.foreground, ...text.body },
}));

/*
 * Shows why the daemon failed, together with its log, and offers ways onward. The log is read by a
 * query when the screen mounts, and describeLog turns each state of that query into text for the
 * page. Copying starts from the same data, but the text passes through redaction with the known
 * hosts before it reaches the clipboard. Retrying is left to the caller through onRetry.
 */
import { useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { copyText } from "@/device/clipboard";
import { getDesktopDaemonLogs } from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { redactAppDiagnosticReport } from "@/host-runtime/redact-app-diagnostic-report";
import { useHosts } from "@/host-runtime/use-hosts";
import { DOCS_URL, NEW_ISSUE_URL } from "@/navigation/product-pages";
import { Button } from "@/ui/controls/button";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { ScrollableCodeSurface } from "@/ui/controls/scrollable-code-surface";
import { BookOpen, Copy, RotateCw, TriangleAlert } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { RuvakLogo } from "@/ui/ruvak-logo";

interface Props {
  error: string;
  onRetry: () => void;
}

/** The desktop shell's own daemon did not start, and no other host answers. */
export function StartupErrorScreen({ error, onRetry }: Props) {
  const { t } = useTranslation();
  const openExternalUrl = useOpenExternalUrl();
  const toast = useToast();
  // The saved hosts are needed for copying only: redaction is given them along with the text.
  const hosts = useHosts();
  // With gcTime 0 the result is dropped once the screen is gone, so a later failure does not start
  // with an old log. Without retries a failed read is shown at once instead of after repeated
  // attempts.
  const log = useQuery({ queryKey: ["startup-daemon-log"], queryFn: getDesktopDaemonLogs, gcTime: 0, retry: false });
  // Undefined while the log loads or when reading fails; the path line is then left out.
  const logPath = log.data?.logPath;

  function describeLog(): string {
    // The order matters: once pending and failed are ruled out, log.data is there to be read
    // without a check.
    if (log.isPending) return t("startup.logs.loading");
    if (log.error) return t("startup.logs.loadFailed", { message: toErrorMessage(log.error) });
    // A log that was read but is empty gets the "unavailable" text, so the surface is not left
    // blank.
    return log.data.contents || t("startup.logs.unavailable");
  }

  /** The log is likely to go into a public report, so names and addresses of hosts are taken out. */
  function copyLog(): void {
    // With a path and a log, the path goes first: "/log" and "token=abc" become "/log", a blank
    // line and "token=abc". Otherwise the copy holds the same message that the page shows.
    const text = log.data && logPath ? `${logPath}\n\n${log.data.contents}` : describeLog();
    // Redaction covers the whole text, path and error messages included. A refused copy is caught
    // here, as the button's handler does not wait for the promise; it ends in a console warning
    // and a toast.
    copyText(redactAppDiagnosticReport(text, hosts)).catch((cause: unknown) => {
      console.warn("[StartupErrorScreen] Failed to copy the log", cause);
      toast.error(t("workspace.tabs.toasts.copyFailed"));
    });
  }

  return (
    <ScrollView style={styles.screen} contentContainerStyle={styles.page} testID="startup-error">
      <View style={styles.column}>
        <RuvakLogo size={64} />
        <Text role="heading" style={styles.title}>
          {t("startup.errorTitle")}
        </Text>
        <Text style={styles.muted}>{t("startup.errorDescription")}</Text>
        <Text selectable style={styles.error} dataSet={CODE_SURFACE_DATASET}>
          {error}
        </Text>
        {logPath ? <Text style={styles.muted}>{logPath}</Text> : null}
        <ScrollableCodeSurface style={styles.log}>{describeLog()}</ScrollableCodeSurface>
        <View style={styles.actions}>
          <Button leftIcon={Copy} onPress={copyLog}>
            Copy logs
          </Button>
          <Button variant="outline" leftIcon={TriangleAlert} onPress={() => openExternalUrl(NEW_ISSUE_URL)}>
            Open GitHub issue
          </Button>
          <Button variant="outline" leftIcon={BookOpen} onPress={() => openExternalUrl(DOCS_URL)}>
            Docs
          </Button>
          <Button variant="default" leftIcon={RotateCw} onPress={onRetry}>
            Retry
          </Button>
        </View>
      </View>
    </ScrollView>
  );
}

/**
 * The log has a fixed height, so a long one does not push the buttons far down. The page grows to
 * fill the window, which centres the column, and scrolls when the content is taller.
 */
const styles = StyleSheet.create(({ colors, fontFamily, spacing, text }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  page: { flexGrow: 1, alignItems: "center", justifyContent: "center", padding: spacing[6] },
  column: { width: "100%", maxWidth: 720, gap: spacing[4] },
  title: { color: colors.foreground, ...text.title },
  muted: { color: colors.foregroundMuted, ...text.body },
  error: { color: colors.statusDanger, fontFamily: fontFamily.mono, ...text.code },
  log: { height: 200 },
  actions: { flexDirection: "row", flexWrap: "wrap", gap: spacing[2] },
}));

/*
 * Shows the daemon on this machine and lets a person start it, stop it, read its logs and set how
 * the desktop app manages it. `useDaemonStatus` holds the status and the logs, and the process id
 * in that status decides between the card for stopping and the one for starting. Both cards hand
 * the status they get back to `setStatus`, so the section switches cards without waiting for
 * another fetch. The two switches write to the desktop settings by separate paths, each with its
 * own busy flag.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { isVersionMismatch } from "@/base/version-text";
import { resolveAppVersion } from "@/device/app-version";
import { copyText } from "@/device/clipboard";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { showAlert } from "@/device/show-alert";
import { confirmAndStopDesktopDaemon } from "@/host-runtime/desktop-daemon/confirm-and-stop-desktop-daemon";
import {
  startDesktopDaemon,
  type DesktopDaemonStatus,
  type DesktopLogs,
} from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { CONFIGURATION_DOCS_URL } from "@/navigation/product-pages";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { Copy, FileText } from "@/ui/icons";
import { SettingsAction } from "@/ui/settings-rows/settings-action";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSwitch } from "@/ui/settings-rows/settings-switch";
import { useDesktopSettings } from "@/ui/settings/use-desktop-settings";
import { CliStatusRow } from "./cli-status-row";
import { TextSheet } from "./text-sheet";
import { useBuiltInDaemonManagement } from "./use-built-in-daemon-management";
import { useDaemonStatus } from "./use-daemon-status";

/** The daemon that the desktop app runs, or has found, on this machine. */
export function LocalDaemonSection() {
  const { t } = useTranslation();
  // Passes the function itself, so React calls it once at the first render and keeps the answer.
  const [isInShell] = useState(isDesktopShellRuntime);
  const { data, isLoading, error, setStatus } = useDaemonStatus();
  const { settings, isLoading: isLoadingSettings, isSaving, updateSettings } = useDesktopSettings();
  const { isUpdating, toggle } = useBuiltInDaemonManagement();
  // Has to stay below the hooks, since React needs them to run in the same order at every render.
  if (!isInShell) return null;
  const { manageBuiltInDaemon, keepRunningAfterQuit } = settings.daemon;
  const status = data?.status;
  // An error takes the place of the state text. Without one, any status other than "running" reads
  // as not running, including "starting" and a status that is missing.
  const state = error ?? t(`desktop.daemon.status.${status?.status === "running" ? "running" : "notRunning"}`);
  // A process id gives the stop card, a status without one gives the start card, and no status
  // gives neither. An id of 0 counts as none, and the row then shows a dash.
  return (
    <SettingsSection
      title={t("desktop.daemon.title")}
      trailing={
        <ExternalLink
          href={CONFIGURATION_DOCS_URL}
          label={t("desktop.daemon.advancedSettings")}
          accessibilityLabel={t("desktop.daemon.openAdvancedSettings")}
        />
      }
    >
      {isLoading || isLoadingSettings ? (
        <SettingsCard>
          <LoadingSpinner style={styles.loading} />
        </SettingsCard>
      ) : (
        <>
          <SettingsCard>
            <SettingsRow label={t("desktop.daemon.status.title")} hint={t("desktop.daemon.status.builtInOnly")}>
              <View style={styles.status}>
                <Text style={styles.state}>{state}</Text>
                <Text style={styles.detail}>{t("desktop.daemon.status.pid", { pid: status?.pid || "—" })}</Text>
              </View>
            </SettingsRow>
            <SettingsSwitch
              label={t("desktop.daemon.management.title")}
              hint={t("desktop.daemon.management.hint")}
              value={manageBuiltInDaemon}
              disabled={isUpdating}
              onValueChange={toggle}
            />
            <SettingsSwitch
              label={t("desktop.daemon.keepRunning.title")}
              hint={t("desktop.daemon.keepRunning.hint")}
              value={keepRunningAfterQuit}
              disabled={isSaving}
              onValueChange={(next) =>
                // A failure has been shown by then.
                void updateSettings({ daemon: { keepRunningAfterQuit: next } }).catch(() => {})
              }
            />
            <LogsRow logs={data?.logs ?? null} />
            <CliStatusRow />
          </SettingsCard>
          {status?.pid ? <StopCard status={status} onStopped={setStatus} /> : null}
          {status && !status.pid && <StartCard status={status} onStarted={setStatus} />}
          {isVersionMismatch(resolveAppVersion(), status?.version) && (
            <Alert size="sm" variant="warning" title={t("desktop.daemon.versionMismatch")} />
          )}
        </>
      )}
    </SettingsSection>
  );
}

interface StopCardProps {
  status: DesktopDaemonStatus;
  /**
   * Gets the status from after the stop, which makes the section draw the start card if it has no
   * process id.
   */
  onStopped: (status: DesktopDaemonStatus) => void;
}

function StopCard({ status: { ownedByDesktop, home }, onStopped }: StopCardProps) {
  const { t } = useTranslation();
  const [isStopping, setStopping] = useState(false);
  // The button stays disabled from the question to the end of the stop, so a second press can't
  // ask again.
  async function stop() {
    setStopping(true);
    try {
      const status = await confirmAndStopDesktopDaemon();
      // Without a status in return there is nothing new to show, and the card stays as it was.
      if (status) onStopped(status);
    } catch (error) {
      showAlert({ title: t("desktop.daemon.lifecycle.stopFailed"), message: toErrorMessage(error) });
    }
    // Reached after a failure as well, because the `catch` doesn't throw again. Otherwise the
    // button would stay disabled.
    setStopping(false);
  }
  return (
    <SettingsCard>
      <SettingsAction
        label={t(`desktop.daemon.lifecycle.${ownedByDesktop ? "owned" : "attached"}`)}
        hint={home}
        actionLabel={t(`desktop.daemon.lifecycle.${isStopping ? "stopping" : "stop"}`)}
        disabled={isStopping}
        onPress={() => void stop()}
      />
    </SettingsCard>
  );
}

interface StartCardProps {
  status: DesktopDaemonStatus;
  /**
   * Called as soon as the start has returned, before the app has connected to the daemon.
   */
  onStarted: (status: DesktopDaemonStatus) => void;
}

function StartCard({ status: { status, home }, onStarted }: StartCardProps) {
  const { t } = useTranslation();
  const [isStarting, setStarting] = useState(false);
  // Covers a start made from this card and one that the status itself reports. With status
  // "starting" the button is disabled even though nobody pressed it here.
  const isBusy = isStarting || status === "starting";
  async function start() {
    setStarting(true);
    try {
      const started = await startDesktopDaemon();
      // Comes before the probe below so that the section shows the new status while the connection
      // is still being made. If that status has a process id, the stop card takes this card's
      // place in the meantime.
      onStarted(started);
      // Connects at once, and not only when the app looks for its hosts again.
      await getHostRuntimeStore().runProbeCycleNow(started.serverId);
    } catch (error) {
      showAlert({ title: t("desktop.daemon.lifecycle.startFailed"), message: toErrorMessage(error) });
    }
    setStarting(false);
  }
  return (
    <SettingsCard>
      <SettingsAction
        label={t("desktop.daemon.status.notRunning")}
        hint={home}
        actionLabel={isBusy ? t("common.states.starting") : t("desktop.daemon.lifecycle.start")}
        disabled={isBusy}
        onPress={() => void start()}
      />
    </SettingsCard>
  );
}

/**
 * Shows where the log file is and opens its contents in a sheet. The text comes in with `logs`, so
 * opening the sheet makes no request of its own.
 */
function LogsRow({ logs }: { logs: DesktopLogs | null }) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  // Missing logs and an empty path both end as "", which hides the copy button and puts the
  // "unavailable" text in the hint.
  const path = logs?.logPath ?? "";
  // For display alone. `copyPath` uses `path`, so the placeholder text never reaches the
  // clipboard.
  const shownPath = path || t("desktop.daemon.logs.unavailable");
  async function copyPath() {
    try {
      await copyText(path);
      showAlert({ title: t("common.states.copied"), message: t("desktop.daemon.logs.copied") });
    } catch (error) {
      console.error("[Settings] Failed to copy log path", error);
      showAlert({ title: t("common.errors.error"), message: t("desktop.daemon.logs.copyFailed") });
    }
  }
  // The open button depends on `logs` and not on the path: logs without a path can still be read,
  // and empty contents bring up the "empty" text in the sheet.
  return (
    <SettingsRow label={t("desktop.daemon.logs.title")} hint={shownPath}>
      <View style={styles.buttons}>
        {path !== "" && (
          <Button size="sm" variant="outline" leftIcon={Copy} onPress={() => void copyPath()}>
            {t("desktop.daemon.logs.copyPath")}
          </Button>
        )}
        <Button size="sm" variant="outline" leftIcon={FileText} disabled={!logs} onPress={() => setOpen(true)}>
          {t("desktop.daemon.logs.open")}
        </Button>
      </View>
      <TextSheet
        visible={isOpen}
        onClose={() => setOpen(false)}
        title={t("desktop.daemon.logs.modalTitle")}
        snapPoints={["70%", "92%"]}
        hint={shownPath}
        text={logs?.contents || t("desktop.daemon.logs.empty")}
      />
    </SettingsRow>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  loading: { padding: spacing[4] },
  status: { alignItems: "flex-end" },
  state: { color: colors.foregroundMuted, textAlign: "right", ...text.body },
  detail: { color: colors.foregroundMuted, textAlign: "right", ...text.caption },
  buttons: { flexDirection: "row", flexWrap: "wrap", justifyContent: "flex-end", gap: spacing[2] },
}));

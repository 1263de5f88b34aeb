/*
 * Turns the desktop app's management of its daemon on or off. A run goes through
 * executeDaemonManagementToggle, which gets the confirm dialog, the settings write and the start
 * and stop commands as callbacks. An enabled outcome then has its daemon saved as a host
 * connection, and one that was not cancelled updates the shared daemon status. Errors are caught
 * and reported here, so callers get null instead of a rejection.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { confirmDialog } from "@/device/confirm-dialog";
import {
  DaemonConnectionRegistrationError,
  describeDaemonManagementError,
  executeDaemonManagementToggle,
  type DaemonManagementOutcome,
} from "@/host-runtime/desktop-daemon/daemon-management";
import { upsertDesktopDaemonConnection } from "@/host-runtime/desktop-daemon/daemon-start-service";
import { startDesktopDaemon, stopDesktopDaemon } from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useDesktopIpcErrorReporter } from "@/ui/settings/desktop-ipc-errors";
import { useDesktopSettings } from "@/ui/settings/use-desktop-settings";
import { useDaemonStatus } from "./use-daemon-status";

/** Switches whether the desktop app looks after its daemon. It tells of failures by itself. */
export function useBuiltInDaemonManagement() {
  const { t } = useTranslation();
  const report = useDesktopIpcErrorReporter();
  const { settings, updateSettings } = useDesktopSettings();
  const { data, setStatus, refetch } = useDaemonStatus();
  const [isUpdating, setUpdating] = useState(false);
  // Two presses may come before anything has been drawn.
  const isRunning = useRef(false);
  // Null until a first report has loaded, and outside the desktop shell, where the query is
  // disabled.
  const status = data?.status ?? null;

  // Without a status, ownedByDesktop is undefined and the wording for a daemon that the desktop
  // does not own is used.
  const confirm = () =>
    confirmDialog({
      title: t("desktop.daemon.management.pauseTitle"),
      cancelLabel: t("common.actions.cancel"),
      destructive: true,
      ...(status?.ownedByDesktop
        ? {
            message: t("desktop.daemon.management.pauseMessage"),
            confirmLabel: t("desktop.daemon.management.pauseAndStop"),
          }
        : { message: t("desktop.daemon.lifecycle.pauseAttached"), confirmLabel: t("desktop.daemon.lifecycle.pause") }),
    });

  // The argument is the state to leave, not the one to reach: run(false) turns management on,
  // run(true) pauses it.
  async function run(isManaged: boolean): Promise<DaemonManagementOutcome | null> {
    if (isRunning.current) return null;
    isRunning.current = true;
    setUpdating(true);
    try {
      const outcome = await executeDaemonManagementToggle(isManaged, status, {
        confirm,
        persist: (manageBuiltInDaemon) => updateSettings({ daemon: { manageBuiltInDaemon } }),
        startDaemon: startDesktopDaemon,
        stopDaemon: () => stopDesktopDaemon({ reason: "settings" }),
      });
      if (outcome.kind === "enabled") {
        const saved = await upsertDesktopDaemonConnection(getHostRuntimeStore(), outcome.newStatus);
        // The store returns a failed save as a value. Throwing it brings it to the catch below,
        // with a class that tells it apart from a failed toggle.
        if (!saved.ok) throw new DaemonConnectionRegistrationError(saved.error);
      }
      if (outcome.kind !== "cancelled") {
        // The known status is shown at once; the refetch then brings logs that fit it.
        if (outcome.newStatus) setStatus(outcome.newStatus);
        void refetch();
      }
      return outcome;
    } catch (error) {
      // Here the toggle itself went through and only saving the connection failed, so the status
      // on screen may be out of date.
      if (error instanceof DaemonConnectionRegistrationError) void refetch();
      report({
        error,
        message: describeDaemonManagementError(error, isManaged),
        logLabel: "[Settings] Failed to update built-in daemon management",
      });
      return null;
    } finally {
      isRunning.current = false;
      setUpdating(false);
    }
  }

  return {
    isUpdating,
    toggle: () => void run(settings.daemon.manageBuiltInDaemon),
    /** Whatever the setting says. Null when it has failed, and while something else is under way. */
    enable: () => run(false),
  };
}

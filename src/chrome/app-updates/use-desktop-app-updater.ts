import { useCallback, useEffect, useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { formatMessageTimestamp } from "@/base/time-text";
import { formatVersionWithPrefix } from "@/base/version-text";
import {
  checkDesktopAppUpdate,
  installDesktopAppUpdate,
  shouldShowDesktopUpdateSection,
  type DesktopAppUpdateRequest,
} from "@/device/desktop-updates";
import { useDesktopIpcErrorReporter } from "@/ui/settings/desktop-ipc-errors";
import { useDesktopSettings } from "@/ui/settings/use-desktop-settings";
import { useStableEvent } from "@/ui/use-stable-event";
import { createDesktopAppUpdater } from "./desktop-app-updater";
import { formatStatusText } from "./format-status-text";

const PENDING_RECHECK_MS = 10_000;

interface CheckOptions {
  intent?: DesktopAppUpdateRequest["intent"];
  silent?: boolean;
}

const quietly: CheckOptions = { intent: "automatic", silent: true };

/** Updates of the desktop app, checked for quietly while this is mounted. Does nothing outside the desktop shell. */
export function useDesktopAppUpdater() {
  const { t } = useTranslation();
  const { settings, isLoading } = useDesktopSettings();
  const { releaseChannel } = settings;
  const reportInstallError = useStableEvent(useDesktopIpcErrorReporter());
  const [isDesktopApp] = useState(shouldShowDesktopUpdateSection);
  const [updater] = useState(() =>
    createDesktopAppUpdater({
      port: { checkDesktopAppUpdate, installDesktopAppUpdate },
      now: Date.now,
      reportInstallError,
    }),
  );
  const snapshot = useSyncExternalStore(updater.subscribe, updater.getSnapshot);

  const checkForUpdates = useCallback(
    async (options: CheckOptions = {}) =>
      isDesktopApp ? updater.checkForUpdates({ releaseChannel, ...options }) : null,
    [isDesktopApp, updater, releaseChannel],
  );
  const installUpdate = async () => (isDesktopApp ? updater.installUpdate({ releaseChannel }) : null);

  useEffect(() => {
    // Until then the channel is not known, and the other one may offer an older version.
    if (isLoading) return;
    // A check under way asks the channel that was chosen before, so its answer no longer counts. The person may be
    // waiting for it: the new check is then not a quiet one.
    void checkForUpdates(updater.getSnapshot().isChecking ? {} : quietly);
  }, [isLoading, updater, checkForUpdates]);

  const isPending = snapshot.status === "pending";
  useEffect(() => {
    if (!isPending) return;
    // A check overtakes the one before it: on a slow line, none of them would ever count.
    let isAsking = false;
    const timer = setInterval(async () => {
      if (isAsking) return;
      isAsking = true;
      await checkForUpdates(quietly);
      isAsking = false;
    }, PENDING_RECHECK_MS);
    return () => clearInterval(timer);
  }, [isPending, checkForUpdates]);

  const statusText = formatStatusText({
    ...snapshot,
    t,
    formatVersion: formatVersionWithPrefix,
    formatLastCheckedAt: (milliseconds) => formatMessageTimestamp(new Date(milliseconds)),
  });
  return { ...snapshot, isDesktopApp, statusText, checkForUpdates, installUpdate };
}

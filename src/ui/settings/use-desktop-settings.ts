/*
 * Joins the query and the update of the desktop settings store into one hook for components.
 * Failures to load and to save each end in a log entry and a toast.
 */
import { useMutation, useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { useDesktopIpcErrorReporter, useDesktopIpcQueryErrorToast } from "./desktop-ipc-errors";
import { DEFAULT_DESKTOP_SETTINGS } from "./desktop-settings";
import { desktopSettingsStore } from "./desktop-settings-store";

/** The desktop shell's settings, or the defaults where there is none. Tells the person of failures by itself. */
export function useDesktopSettings() {
  const { t } = useTranslation();
  const report = useDesktopIpcErrorReporter();
  // The store's own query options let each component share one cached result.
  const { data, isLoading, error } = useQuery(desktopSettingsStore.query);
  useDesktopIpcQueryErrorToast({
    error,
    message: t("desktop.settings.loadFailed"),
    logLabel: "[DesktopSettings] Failed to load settings",
  });
  // The promise of mutateAsync still rejects after onError has reported the failure, so callers
  // must handle it but needn't tell the person again.
  const { mutateAsync: updateSettings, isPending: isSaving } = useMutation({
    mutationFn: desktopSettingsStore.update,
    onError: (saveError) =>
      report({
        error: saveError,
        message: t("desktop.settings.saveFailed"),
        logLabel: "[DesktopSettings] Failed to save settings",
      }),
  });
  return { settings: data ?? DEFAULT_DESKTOP_SETTINGS, isLoading, isSaving, error, updateSettings };
}

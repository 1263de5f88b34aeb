/*
 * Loads the desktop daemon's status and logs as one React Query entry, shared by all users of the
 * hook. The entry is read again on each mount, and a failed load is not retried but goes to the
 * error toast. A status that is already known can be written into the entry without a request,
 * while refetch marks it stale so that mounted users load it again.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback, useState } from "react";
import { useTranslation } from "react-i18next";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import {
  getDesktopDaemonLogs,
  getDesktopDaemonStatus,
  type DesktopDaemonStatus,
  type DesktopLogs,
} from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { useDesktopIpcQueryErrorToast } from "@/ui/settings/desktop-ipc-errors";

interface DaemonReport {
  status: DesktopDaemonStatus;
  logs: DesktopLogs;
}

const queryKey = ["desktopDaemonStatus"];

/**
 * If either call fails the whole report does, so there is no status without logs.
 */
async function loadReport(): Promise<DaemonReport> {
  const [status, logs] = await Promise.all([getDesktopDaemonStatus(), getDesktopDaemonLogs()]);
  return { status, logs };
}

/** How the desktop shell's daemon is, the same for all who show it. Nothing outside of that shell. */
export function useDaemonStatus() {
  const { t } = useTranslation();
  const [enabled] = useState(isDesktopShellRuntime);
  const queryClient = useQueryClient();
  const { data, isLoading, error } = useQuery({
    queryKey,
    queryFn: loadReport,
    enabled,
    staleTime: 30_000,
    refetchOnMount: "always",
    retry: false,
  });
  useDesktopIpcQueryErrorToast({
    error,
    message: t("desktop.daemon.loadFailed"),
    logLabel: "[DesktopDaemon] Failed to load daemon status",
  });
  // With no report loaded yet the updater returns undefined, which leaves the cache as it is: a
  // status alone would not make a whole report.
  const setStatus = useCallback(
    (status: DesktopDaemonStatus) =>
      queryClient.setQueryData<DaemonReport>(queryKey, (report) => report && { ...report, status }),
    [queryClient],
  );
  const refetch = useCallback(() => queryClient.invalidateQueries({ queryKey }), [queryClient]);
  return { data: data ?? null, isLoading, error: error?.message ?? null, setStatus, refetch };
}

/*
 * Keeps the install status in the query cache and joins it with the mutation that installs the
 * tool. Both go through the desktop commands, and both report their failures from here, so the
 * component needs no error handling.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { getCliInstallStatus, installCli } from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { useDesktopIpcErrorReporter, useDesktopIpcQueryErrorToast } from "@/ui/settings/desktop-ipc-errors";

const queryKey = ["desktop", "integrations", "cli-install-status"];

/** Whether the command-line tool is on this machine, and the way to put it there. Tells the person of failures. */
export function useCliInstall() {
  const { t } = useTranslation();
  const queryClient = useQueryClient();
  const report = useDesktopIpcErrorReporter();
  // Without retries a failure is told at once, not after several silent attempts.
  const { data, error, refetch } = useQuery({ queryKey, queryFn: getCliInstallStatus, retry: false });
  useDesktopIpcQueryErrorToast({
    error,
    message: t("desktop.integrations.cli.statusFailed"),
    logLabel: "[Integrations] Failed to load CLI status",
  });
  const { mutate, isPending } = useMutation({
    mutationFn: installCli,
    onSuccess(status) {
      // The answer of the installer goes into the cache first, so the row changes without waiting.
      // The invalidation then reads the status anew.
      queryClient.setQueryData(queryKey, status);
      void queryClient.invalidateQueries({ queryKey });
    },
    onError: (failure) =>
      report({
        error: failure,
        message: t("desktop.integrations.cli.installFailed"),
        logLabel: "[Integrations] Failed to install CLI",
      }),
  });
  // While there is no data yet, this is false.
  const isInstalled = data?.installed === true;
  return {
    isInstalled,
    path: isInstalled ? data.path : undefined,
    isInstalling: isPending,
    // Wrapped so that the press event of a button is not handed to the mutation as its variables.
    install: () => mutate(),
    refresh: refetch,
  };
}

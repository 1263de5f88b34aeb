/*
 * Restarts a host's daemon after asking for confirmation. One press runs through a single attempt:
 * look for an online client, ask, look again, then hand the restart to the lifecycle code with a
 * status reader and the request itself. Trouble at any of these steps ends in an alert, and the
 * button shows the restart from the answer until the attempt is over.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { showAlert } from "@/device/show-alert";
import { createWorkerReader } from "@/host-runtime/daemon-lifecycle/host-workers";
import { restartDaemonFromSettings } from "@/host-runtime/daemon-lifecycle/replace-worker";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostName } from "@/host-runtime/use-hosts";
import { Button } from "@/ui/controls/button";
import { RotateCw } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { useSingleAttempt } from "@/ui/use-single-attempt";
import { findOnlineClient } from "./find-online-client";

/** A host agrees when its successor is ready, and may have to install and build that first. */
const LONGEST_PREPARATION_MS = 300_000;

/**
 * The restarting flag is set after the confirmation, so it does not cover the time of the
 * question. The single attempt does: a second press in that time opens no second question.
 */
export function RestartDaemonCard({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const name = useHostName(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const [isRestarting, setRestarting] = useState(false);
  // The button can still be pressed while the question is on its way.
  const { run } = useSingleAttempt();

  /** Says so if there is none. */
  function findClient() {
    // The problem doubles as the start of two translation keys, one ending in Title and one in
    // Message. A new kind of problem needs both texts here and for the update card.
    const { client, problem } = findOnlineClient(serverId);
    if (problem) {
      showAlert({
        title: t(`settings.host.daemon.restart.${problem}Title`),
        message: t(`settings.host.daemon.restart.${problem}Message`),
      });
    }
    return client;
  }

  // Resolves to false both when the person declines and when the dialog cannot be opened, so the
  // caller has one case to handle. The second case shows an alert first.
  async function confirm(): Promise<boolean> {
    try {
      return await confirmDialog({
        title: t("settings.host.daemon.restart.confirmTitle", { name }),
        message: t("settings.host.daemon.restart.confirmMessage"),
        confirmLabel: t("settings.host.daemon.restart.confirm"),
        cancelLabel: t("common.actions.cancel"),
        destructive: true,
      });
    } catch (error) {
      console.error(`[HostPage] Failed to open restart confirmation for ${name}`, error);
      showAlert({
        title: t("settings.host.daemon.restart.requestFailedTitle"),
        message: t("settings.host.daemon.restart.dialogFailedMessage"),
      });
      return false;
    }
  }

  async function restart() {
    // The first search comes before the question so that nobody is asked about a host that cannot
    // be reached. Its client is deliberately not kept.
    if (!findClient() || !(await confirm())) return;
    // While the question stood there, the host may have got another client: the one from before is closed then.
    const client = findClient();
    if (!client) return;
    setRestarting(true);
    try {
      // The status reader goes by server id, not by the client found above, whereas the restart
      // request is bound to that client.
      await restartDaemonFromSettings(serverId, `settings_daemon_restart_${serverId}`, {
        getStatus: createWorkerReader(serverId),
        // The timeout is the third argument, hence the undefined before it. It allows 300,000 ms,
        // which is five minutes.
        restartServer: (reason) => client.restartServer(reason, undefined, { timeout: LONGEST_PREPARATION_MS }),
      });
    } catch (error) {
      showAlert({ title: t("settings.host.daemon.restart.requestFailedTitle"), message: toErrorMessage(error) });
    }
    // Runs after success and failure alike, because the catch above does not throw again. Without
    // it the button would stay disabled.
    setRestarting(false);
  }

  return (
    <SettingsCard>
      <SettingsRow label={t("settings.host.daemon.restart.title")} hint={t("settings.host.daemon.restart.hint")}>
        <Button
          size="sm"
          variant="outline"
          leftIcon={RotateCw}
          disabled={isRestarting || !isConnected}
          onPress={() => void run(restart)}
        >
          {t(`settings.host.daemon.restart.${isRestarting ? "restarting" : "confirm"}`)}
        </Button>
      </SettingsRow>
    </SettingsCard>
  );
}

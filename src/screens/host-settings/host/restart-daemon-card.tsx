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
import { findOnlineClient } from "./find-online-client";

export function RestartDaemonCard({ serverId }: { serverId: string }) {
  const { t } = useTranslation();
  const name = useHostName(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const [isRestarting, setRestarting] = useState(false);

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
    const { client, problem } = findOnlineClient(serverId);
    if (!client) {
      return showAlert({
        title: t(`settings.host.daemon.restart.${problem}Title`),
        message: t(`settings.host.daemon.restart.${problem}Message`),
      });
    }
    if (!(await confirm())) return undefined;
    setRestarting(true);
    try {
      await restartDaemonFromSettings(serverId, `settings_daemon_restart_${serverId}`, {
        getStatus: createWorkerReader(serverId),
        restartServer: (reason) => client.restartServer(reason),
      });
    } catch (error) {
      showAlert({ title: t("settings.host.daemon.restart.requestFailedTitle"), message: toErrorMessage(error) });
    }
    return setRestarting(false);
  }

  return (
    <SettingsCard>
      <SettingsRow label={t("settings.host.daemon.restart.title")} hint={t("settings.host.daemon.restart.hint")}>
        <Button
          size="sm"
          variant="outline"
          leftIcon={RotateCw}
          disabled={isRestarting || !isConnected}
          onPress={() => void restart()}
        >
          {t(`settings.host.daemon.restart.${isRestarting ? "restarting" : "confirm"}`)}
        </Button>
      </SettingsRow>
    </SettingsCard>
  );
}

/*
 * Offers to remove a host and asks in a sheet before doing so. A remote host is just taken off the
 * list, while a local daemon goes through a procedure that is also handed the means to store
 * settings and to start or stop the daemon. The sheet closes and the caller is told after success;
 * a failure raises an alert and leaves the sheet open. Whether the daemon is local decides the
 * path, and whether the desktop owns it decides most of the wording.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { showAlert } from "@/device/show-alert";
import { startDesktopDaemon, stopDesktopDaemon } from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { removeLocalHost } from "@/host-runtime/desktop-daemon/remove-local-host";
import { useHostMutations, useHostName } from "@/host-runtime/use-hosts";
import { Button } from "@/ui/controls/button";
import { Trash2 } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { StyleSheet } from "react-native-unistyles";
import { useDesktopSettings } from "@/ui/settings/use-desktop-settings";
import { useDaemonStatus } from "../built-in-daemon/use-daemon-status";
import { RemovalSheet } from "../removal-sheet";

interface Props {
  serverId: string;
  isLocalDaemon: boolean;
  /** Called once the host is gone, which the page shows a little earlier. */
  onRemoved: (() => void) | undefined;
}

/**
 * A colour picked from the theme's colours by function, so the icon can follow the theme instead
 * of holding a fixed value.
 */
const danger: IconColor = ({ statusDanger }) => statusDanger;

export function RemoveHostSection({ serverId, isLocalDaemon, onRemoved }: Props) {
  const { t } = useTranslation();
  const name = useHostName(serverId);
  const { removeHost } = useHostMutations();
  const { settings, updateSettings } = useDesktopSettings();
  const { data, setStatus } = useDaemonStatus();
  const [isAsking, setAsking] = useState(false);
  // Null until a daemon status has arrived, and passed on as null if removal is confirmed before
  // that.
  const status = data?.status ?? null;
  // Affects wording alone. A local daemon that the desktop does not own still goes through
  // removeLocalHost below, but its hint and question are those of a remote host.
  const isOwned = isLocalDaemon && status?.ownedByDesktop === true;

  // Handles its own errors, so the promise given to the sheet does not reject when a removal step
  // fails.
  async function remove() {
    try {
      if (isLocalDaemon) {
        // The steps go in as callbacks, which leaves it to removeLocalHost when each one runs.
        // This component supplies the current setting, the last known status and the way to write
        // both back.
        await removeLocalHost({
          wasManaged: settings.daemon.manageBuiltInDaemon,
          status,
          persist: (manageBuiltInDaemon) => updateSettings({ daemon: { manageBuiltInDaemon } }),
          // Starting and stopping both return a status, which is put straight into the shared
          // daemon status so that its readers see the change.
          startDaemon: async () => setStatus(await startDesktopDaemon()),
          stopDaemon: async () => setStatus(await stopDesktopDaemon({ reason: "host_remove" })),
          removeHost: () => removeHost(serverId),
        });
      } else {
        await removeHost(serverId);
      }
      // Reached when the awaited removal has succeeded. After an error the sheet stays open and
      // the person can try again or close it.
      setAsking(false);
      onRemoved?.();
    } catch (error) {
      console.error("[HostPage] Failed to remove host", error);
      showAlert({
        title: t("settings.host.daemon.remove.errorTitle"),
        message: t(`settings.host.daemon.remove.${isLocalDaemon ? "localErrorMessage" : "errorMessage"}`),
      });
    }
  }

  return (
    <>
      <SettingsCard>
        <SettingsRow
          label={t(`settings.host.daemon.remove.${isLocalDaemon ? "localTitle" : "title"}`)}
          hint={t(`settings.host.daemon.remove.${isOwned ? "localHint" : "hint"}`)}
        >
          <Button
            size="sm"
            variant="outline"
            leftIcon={<ThemedIcon icon={Trash2} size={14} color={danger} />}
            textStyle={styles.remove}
            onPress={() => setAsking(true)}
          >
            {t("settings.host.connections.removeAction")}
          </Button>
        </SettingsRow>
      </SettingsCard>
      <RemovalSheet
        visible={isAsking}
        title={t(`settings.host.daemon.remove.${isOwned ? "localConfirmTitle" : "title"}`)}
        message={
          isOwned
            ? t("settings.host.daemon.remove.localConfirmMessage")
            : t("settings.host.daemon.remove.confirmMessage", { name })
        }
        onClose={() => setAsking(false)}
        onRemove={remove}
      />
    </>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ remove: { color: colors.statusDanger } }));

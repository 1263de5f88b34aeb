/*
 * Reads the desktop daemon's status, asks the person, and stops the daemon only on a yes.
 */
import { confirmDialog } from "@/device/confirm-dialog";
import { i18n } from "@/i18n/i18n";
import { getDesktopDaemonStatus, stopDesktopDaemon, type DesktopDaemonStatus } from "./desktop-daemon-commands";

/** Gives the daemon's status afterwards, or null when the person would rather not. */
export async function confirmAndStopDesktopDaemon(): Promise<DesktopDaemonStatus | null> {
  const status = await getDesktopDaemonStatus();
  const { pid, startedAt, home, ownedByDesktop } = status;
  // Without both values no particular daemon can be named to the stop command, so nothing is asked
  // and the status goes back as it is.
  if (!pid || !startedAt) return status;
  const { t } = i18n;
  const ownership = ownedByDesktop
    ? t("desktop.daemon.lifecycle.ownedMessage")
    : t("desktop.daemon.lifecycle.attachedMessage");
  const isConfirmed = await confirmDialog({
    title: t("desktop.daemon.lifecycle.stopTitle"),
    message: t("desktop.daemon.lifecycle.stopMessage", { ownership, home, pid }),
    confirmLabel: t("desktop.daemon.lifecycle.stop"),
    cancelLabel: t("common.actions.cancel"),
    destructive: true,
  });
  // These values were read before the question, so the stop names the daemon the person was asked
  // about, even if another has replaced it meanwhile.
  return isConfirmed ? stopDesktopDaemon({ pid, startedAt }) : null;
}

import { i18n } from "@/i18n/i18n";
import type { DesktopDaemonStatus } from "./desktop-daemon-commands";

/** The daemon runs, but could not be saved among the hosts. */
export class DaemonConnectionRegistrationError extends Error {
  override readonly name = "DaemonConnectionRegistrationError";
}

export interface DaemonManagementSteps {
  /** Asks the person. */
  confirm: () => Promise<boolean>;
  persist: (manageBuiltInDaemon: boolean) => Promise<unknown>;
  startDaemon: () => Promise<DesktopDaemonStatus>;
  stopDaemon: () => Promise<DesktopDaemonStatus>;
}

export type DaemonManagementOutcome =
  | { kind: "enabled"; newStatus: DesktopDaemonStatus }
  /** Without a status, the daemon was left alone. */
  | { kind: "disabled"; newStatus: DesktopDaemonStatus | null }
  | { kind: "cancelled" };

/** Has the desktop app look after its daemon, or leave off. The choice is written first, and stays if the rest fails. */
export async function executeDaemonManagementToggle(
  isManaged: boolean,
  status: DesktopDaemonStatus | null,
  { confirm, persist, startDaemon, stopDaemon }: DaemonManagementSteps,
): Promise<DaemonManagementOutcome> {
  if (!isManaged) {
    await persist(true);
    return { kind: "enabled", newStatus: await startDaemon() };
  }
  if (!(await confirm())) return { kind: "cancelled" };
  await persist(false);
  // A daemon that was already running belongs to whoever started it.
  const isOurs = status?.ownedByDesktop && (status.status === "running" || status.status === "starting");
  return { kind: "disabled", newStatus: isOurs ? await stopDaemon() : null };
}

export function describeDaemonManagementError(error: unknown, wasManaged: boolean): string {
  if (error instanceof DaemonConnectionRegistrationError) {
    return i18n.t("desktop.daemon.management.registrationFailed");
  }
  return i18n.t(`desktop.daemon.management.${wasManaged ? "pausedStopFailed" : "updateFailed"}`);
}

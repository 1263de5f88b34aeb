/*
 * Keeps a single snapshot of where updates of the desktop app stand, and moves it along as checks
 * and installs start, succeed or fail. Both operations talk to the device through the injected
 * `port` and write through `update`, which replaces the snapshot and then calls the listeners, so
 * that a React external store can read it. Checks are numbered, and an answer may change the
 * snapshot only while its number is still the newest. Errors end up in the snapshot or in the log
 * rather than being thrown to the caller.
 */
import { toErrorMessage } from "@/base/error-message";
import { Listeners } from "@/base/listeners";
import type {
  checkDesktopAppUpdate,
  DesktopAppUpdateCheck,
  DesktopAppUpdateInstall,
  DesktopAppUpdateRequest,
  installDesktopAppUpdate,
  ReleaseChannel,
} from "@/device/desktop-updates";
import { i18n } from "@/i18n/i18n";
import type { DesktopIpcErrorReport } from "@/ui/settings/desktop-ipc-errors";

export type DesktopAppUpdaterStatus =
  | "idle"
  | "checking"
  /** A newer version exists, but cannot be installed yet. */
  | "pending"
  | "available"
  | "up-to-date"
  | "installing"
  | "installed"
  | "error";

interface State {
  status: DesktopAppUpdaterStatus;
  availableUpdate: DesktopAppUpdateCheck | null;
  errorMessage: string | null;
  installMessage: string | null;
  /** When the person last asked, in milliseconds. */
  lastCheckedAt: number | null;
}

export interface DesktopAppUpdaterSnapshot extends State {
  isChecking: boolean;
  /** Stays true to the end of an install, though a check may change the status meanwhile. */
  isInstalling: boolean;
}

export interface DesktopAppUpdateCheckOptions extends Partial<DesktopAppUpdateRequest> {
  releaseChannel: ReleaseChannel;
  /** Shows neither that it runs nor that it fails. */
  silent?: boolean | undefined;
}

interface DesktopAppUpdaterOptions {
  port: {
    checkDesktopAppUpdate: typeof checkDesktopAppUpdate;
    installDesktopAppUpdate: typeof installDesktopAppUpdate;
  };
  now: () => number;
  reportInstallError?: (report: DesktopIpcErrorReport) => void;
}

const idle: DesktopAppUpdaterSnapshot = {
  status: "idle",
  availableUpdate: null,
  errorMessage: null,
  installMessage: null,
  lastCheckedAt: null,
  isChecking: false,
  isInstalling: false,
};

/**
 * `readyToInstall` is looked at first, so it wins whatever `hasUpdate` says. An update with
 * `hasUpdate` true and `readyToInstall` false becomes "pending"; with both false the update is
 * dropped and the status is "up-to-date".
 */
function describeUpdate(update: DesktopAppUpdateCheck): Pick<State, "status" | "availableUpdate"> {
  if (update.readyToInstall) return { status: "available", availableUpdate: update };
  if (update.hasUpdate) return { status: "pending", availableUpdate: update };
  return { status: "up-to-date", availableUpdate: null };
}

/** Checks for and installs updates of the desktop app, and says how that stands. */
export function createDesktopAppUpdater({ port, now, reportInstallError }: DesktopAppUpdaterOptions) {
  const listeners = new Listeners();
  let snapshot = idle;
  // Kept apart from the status, which a check during an install overwrites: with this true and the
  // status "checking", the snapshot has both `isChecking` and `isInstalling` true.
  let isInstalling = false;
  let latestCheck = 0;

  function update(change: Partial<State>): void {
    // Builds a new object for each change, since `useSyncExternalStore` compares snapshots by
    // identity. The two flags are worked out here, so callers pass only the plain state.
    const next = { ...snapshot, ...change };
    const { status } = next;
    snapshot = { ...next, isChecking: status === "checking", isInstalling: isInstalling || status === "installing" };
    listeners.call();
  }

  /** Null when the check fails or need not run. The answer of a check that a later one has overtaken changes nothing. */
  async function checkForUpdates(options: DesktopAppUpdateCheckOptions): Promise<DesktopAppUpdateCheck | null> {
    const { releaseChannel, intent = "manual", silent = false } = options;
    // A silent check gives way to a visible one. Otherwise it would take the newer number, the
    // visible answer would be ignored, and a silent failure would leave the status at "checking".
    if (silent && snapshot.status === "checking") return null;
    const check = ++latestCheck;
    // Called when the answer is in, so the time is that of the answer. An automatic check leaves
    // the earlier time as it is.
    const askedFor = () => (intent === "manual" ? { lastCheckedAt: now() } : {});
    function fail(errorMessage: string, isQuiet: boolean, change?: Partial<State>): void {
      if (isQuiet) console.warn("[DesktopUpdater] Silent update check failed", errorMessage);
      else update({ ...change, ...askedFor(), status: "error", errorMessage });
    }

    if (!silent) update({ status: "checking", errorMessage: null });
    try {
      const result = await port.checkDesktopAppUpdate({ releaseChannel, intent });
      // If check 2 starts while check 1 is waiting, 1 is no longer the latest: its caller still
      // gets the result, but the snapshot is left to check 2.
      if (check !== latestCheck) return result;
      const { errorMessage, hasUpdate } = result;
      // An answer can carry an error without being thrown. Even a silent check shows it if there
      // is an update; otherwise it is only logged.
      if (errorMessage) fail(errorMessage, silent && !hasUpdate, { availableUpdate: null, installMessage: null });
      else update({ ...describeUpdate(result), ...askedFor(), errorMessage: null, installMessage: null });
      return result;
    } catch (error) {
      // Passes no further change, so after a thrown error the update found earlier stays in the
      // snapshot.
      if (check === latestCheck) fail(toErrorMessage(error), silent);
      return null;
    }
  }

  /** Null when it fails, which the person is told. */
  async function installUpdate(options: { releaseChannel: ReleaseChannel }): Promise<DesktopAppUpdateInstall | null> {
    isInstalling = true;
    update({ status: "installing", errorMessage: null });
    try {
      const result = await port.installDesktopAppUpdate(options);
      // Must come before `update`, which reads it: the snapshot would otherwise still say that an
      // install is running.
      isInstalling = false;
      update({
        status: result.installed ? "installed" : "up-to-date",
        availableUpdate: null,
        installMessage: result.message,
        lastCheckedAt: now(),
      });
      return result;
    } catch (error) {
      const message = i18n.t("desktop.updates.installError");
      reportInstallError?.({ error, message, logLabel: "[DesktopUpdater] Failed to install app update" });
      isInstalling = false;
      update({ status: "error", errorMessage: toErrorMessage(error) });
      return null;
    }
  }

  return {
    getSnapshot: () => snapshot,
    subscribe: (listener: () => void) => listeners.add(listener),
    checkForUpdates,
    installUpdate,
  };
}

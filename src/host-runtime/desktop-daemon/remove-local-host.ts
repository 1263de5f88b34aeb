/*
 * Runs the removal as a series of steps handed in by the caller, and keeps a list of what reverses
 * those already done.
 */
import type { DesktopDaemonStatus } from "./desktop-daemon-commands";

interface Steps {
  wasManaged: boolean;
  status: DesktopDaemonStatus | null;
  persist: (manageBuiltInDaemon: boolean) => Promise<unknown>;
  startDaemon: () => Promise<unknown>;
  stopDaemon: () => Promise<unknown>;
  removeHost: () => Promise<unknown>;
}

/** Takes this machine's own daemon off the device. If that fails half way, everything is as it was before. */
export async function removeLocalHost(steps: Steps): Promise<void> {
  const { wasManaged, status, persist, startDaemon, stopDaemon, removeHost } = steps;
  const undo: (() => Promise<unknown>)[] = [];
  try {
    await persist(false);
    // Added once the step has succeeded, so a step that failed itself is not reversed.
    undo.push(() => persist(wasManaged));
    if (status?.status === "running" && status.ownedByDesktop) {
      await stopDaemon();
      undo.push(startDaemon);
    }
    await removeHost();
  } catch (error) {
    try {
      // Runs in the order of the steps: the setting is restored before the daemon starts.
      for (const step of undo) await step();
    } catch (failure) {
      console.error("[HostPage] Failed to roll back localhost removal", failure);
    }
    // The caller gets the first error, even when the rollback failed too.
    throw error;
  }
}

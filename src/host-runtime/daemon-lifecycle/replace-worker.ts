import type { PayloadOf } from "@/client/message-types";

/** What a worker says of itself. Another `pid` is another worker, and nothing else is. */
export interface WorkerStatus {
  serverId: string;
  pid: number;
  version: string | null;
}

interface WorkerReader {
  /** Asks whichever worker answers now. */
  getStatus: () => Promise<WorkerStatus>;
}

export interface DaemonRestarter extends WorkerReader {
  /** Resolves when the daemon has agreed to restart. */
  restartServer: (reason: string) => Promise<unknown>;
}

export interface DaemonUpdater extends WorkerReader {
  updateDaemon: () => Promise<Pick<PayloadOf<"daemon.update.response">, "success" | "error" | "newVersion">>;
}

const LONGEST_WAIT_MS = 600_000;
const PAUSE_MS = 250;

const codesWhileAway = new Set(["DAEMON_CONNECTION_LOST", "DAEMON_REQUEST_TIMEOUT"]);

/** What questions end with while one worker is gone and the next has not come yet. */
function isAway(error: unknown): boolean {
  return error instanceof Error && "code" in error && codesWhileAway.has(String(error.code));
}

async function readSelectedWorker({ getStatus }: WorkerReader, serverId: string): Promise<WorkerStatus> {
  const worker = await getStatus();
  if (worker.serverId !== serverId) throw new Error("Daemon identity changed");
  return worker;
}

async function observeReplacement(reader: WorkerReader, before: WorkerStatus): Promise<WorkerStatus> {
  const deadline = Date.now() + LONGEST_WAIT_MS;
  while (Date.now() < deadline) {
    try {
      const worker = await readSelectedWorker(reader, before.serverId);
      if (worker.pid !== before.pid) return worker;
    } catch (error) {
      if (!isAway(error)) throw error;
    }
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
  }
  throw new Error("Replacement worker could not be confirmed. Check daemon status and logs.");
}

/** Has a daemon restart, and resolves when another worker has taken over. */
export async function restartDaemonFromSettings(
  serverId: string,
  reason: string,
  daemon: DaemonRestarter,
): Promise<void> {
  const before = await readSelectedWorker(daemon, serverId);
  let isAcknowledged = true;
  try {
    await daemon.restartServer(reason);
  } catch (error) {
    // The daemon may have ended before it could answer.
    if (!isAway(error)) throw error;
    isAcknowledged = false;
  }
  try {
    await observeReplacement(daemon, before);
  } catch (cause) {
    throw new Error(`Restart acknowledged: ${isAcknowledged}. ${String(cause)}`, { cause });
  }
}

/** Has a daemon update itself, and resolves with its version when a worker of that version has taken over. */
export async function updateDaemonFromSettings(serverId: string, daemon: DaemonUpdater): Promise<string> {
  const before = await readSelectedWorker(daemon, serverId);
  const { success, error, newVersion } = await daemon.updateDaemon();
  if (!success) throw new Error(error ?? "Package installation failed");
  try {
    const { version } = await observeReplacement(daemon, before);
    if (version && version === newVersion) return version;
    throw new Error(`Expected installed version ${newVersion ?? "unknown"}; observed worker ${version}.`);
  } catch (cause) {
    throw new Error(`Package installed; replacement worker version was not confirmed. ${String(cause)}`, { cause });
  }
}

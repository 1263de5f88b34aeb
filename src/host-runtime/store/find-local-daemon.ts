import { getConnectionAuthFailureReason } from "../clients/connection-probe";
import { connectionFromListen, type HostConnection } from "../hosts/host-connection";
import type { HostProfile } from "../hosts/host-profile";
import { registryHasConnection } from "../hosts/merge-host-connection";
import type { InitialDaemonConnectionHint } from "./initial-connection-hint";

/** The development server names the daemon that goes with it. */
const BUILD_ENDPOINT = process.env.EXPO_PUBLIC_DAEMON;
const DEFAULT_ENDPOINT = "localhost:6767";
const TIMEOUT_MS = 2500;
/**
 * The page was served by a daemon, so there is one, however busy it is or slow the line. It gets more time than others,
 * since the app is empty without it.
 */
const HINT_TIMEOUT_MS = 30_000;

type Save = (found: { connection: HostConnection; timeoutMs: number }) => Promise<unknown>;

interface Store {
  getHosts: () => readonly HostProfile[];
  probeAndUpsertConnection: Save;
  /** Saves it if the person says so. */
  offerFoundConnection: Save;
}

function readHint({ listen, useTls }: InitialDaemonConnectionHint): HostConnection | null {
  const connection = connectionFromListen(listen);
  return connection?.type === "directTcp" ? { ...connection, useTls } : connection;
}

/**
 * Saves the daemon that the page or the build names, if it answers. Else the one that answers on this machine is offered,
 * which nobody waits for. `onPasswordNeeded` is called when the daemon that the page names wants a password.
 */
export async function findLocalDaemon(
  store: Store,
  hint: InitialDaemonConnectionHint | null,
  onPasswordNeeded: () => void,
): Promise<void> {
  const saveUnlessKnown = async (connection: HostConnection, timeoutMs: number, save: Save) => {
    if (!registryHasConnection(store.getHosts(), connection)) await save({ connection, timeoutMs });
  };
  const hinted = hint && readHint(hint);
  if (hinted) {
    try {
      return await saveUnlessKnown(hinted, HINT_TIMEOUT_MS, store.probeAndUpsertConnection);
    } catch (error) {
      if (getConnectionAuthFailureReason(error)) onPasswordNeeded();
      console.warn("[HostRuntime] initial connection hint probe failed", { ...hint, error });
    }
  }
  const endpoint = BUILD_ENDPOINT ?? DEFAULT_ENDPOINT;
  const save = BUILD_ENDPOINT ? store.probeAndUpsertConnection : store.offerFoundConnection;
  const saving = saveUnlessKnown(connectionFromListen(endpoint)!, TIMEOUT_MS, save).catch((error: unknown) =>
    console.warn("[HostRuntime] bootstrap probe failed", { endpoint, error }),
  );
  if (BUILD_ENDPOINT) await saving;
}

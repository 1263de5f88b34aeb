import { getConnectionAuthFailureReason } from "../clients/connection-probe";
import { connectionFromListen, type HostConnection } from "../hosts/host-connection";
import type { HostProfile } from "../hosts/host-profile";
import { registryHasConnection } from "../hosts/merge-host-connection";
import type { InitialDaemonConnectionHint } from "./initial-connection-hint";

/** The development server names another where the daemon does not listen as usual. */
const DEFAULT_ENDPOINT = process.env.EXPO_PUBLIC_DAEMON ?? "localhost:6767";
const TIMEOUT_MS = 2500;
/**
 * The page was served by a daemon, so there is one, however busy it is or slow the line. It gets more time than others,
 * since the app is empty without it.
 */
const HINT_TIMEOUT_MS = 30_000;

interface Store {
  getHosts: () => readonly HostProfile[];
  probeAndUpsertConnection: (found: { connection: HostConnection; timeoutMs: number }) => Promise<unknown>;
}

async function saveUnlessKnown(store: Store, connection: HostConnection, timeoutMs: number): Promise<void> {
  if (registryHasConnection(store.getHosts(), connection)) return;
  await store.probeAndUpsertConnection({ connection, timeoutMs });
}

function readHint({ listen, useTls }: InitialDaemonConnectionHint): HostConnection | null {
  const connection = connectionFromListen(listen);
  return connection?.type === "directTcp" ? { ...connection, useTls } : connection;
}

/**
 * Saves the daemon that the page names, else the one on this machine, if it answers. `onPasswordNeeded` is called when
 * the daemon that the page names wants a password.
 */
export async function findLocalDaemon(
  store: Store,
  hint: InitialDaemonConnectionHint | null,
  onPasswordNeeded: () => void,
): Promise<void> {
  const hinted = hint && readHint(hint);
  if (hinted) {
    try {
      return await saveUnlessKnown(store, hinted, HINT_TIMEOUT_MS);
    } catch (error) {
      if (getConnectionAuthFailureReason(error)) onPasswordNeeded();
      console.warn("[HostRuntime] initial connection hint probe failed", { ...hint, error });
    }
  }
  try {
    await saveUnlessKnown(store, connectionFromListen(DEFAULT_ENDPOINT)!, TIMEOUT_MS);
  } catch (error) {
    console.warn("[HostRuntime] bootstrap probe failed", { endpoint: DEFAULT_ENDPOINT, error });
  }
}

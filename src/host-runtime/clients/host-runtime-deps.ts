import { DaemonClient } from "@/client/daemon-client";
import type { ClientCapabilities } from "@/protocol/frames";
import type { HostConnection } from "../hosts/host-connection";
import type { HostProfile } from "../hosts/host-profile";
import { buildClientConfig, type DesktopDaemonTransport } from "./client-config";
import { getOrCreateClientId } from "./client-identity";
import { connectAndProbe, type ProbedDaemon } from "./connection-probe";

interface Way {
  host: HostProfile;
  connection: HostConnection;
}

/** All that the saved hosts need of the world to be connected. */
export interface HostRuntimeDeps {
  /** A client that is not connected yet. */
  createClient(options: Way & { clientId: string; runtimeGeneration: number }): DaemonClient;
  /** Finds out whether a daemon answers there, and which. Without a time the kind of connection decides. */
  connectToDaemon(options: Way & { timeoutMs?: number | undefined }): Promise<ProbedDaemon>;
  getClientId(): Promise<string>;
  /** Runs for every client that goes live, once it is connected. Gives back what ends it. */
  mountClientHandlers?(options: Way & { client: DaemonClient }): () => void;
}

/** What only higher floors and the desktop shell have to offer. */
export interface HostRuntimePorts extends Pick<HostRuntimeDeps, "mountClientHandlers"> {
  /** Without it, connections through a socket, a pipe or SSH fail. */
  desktopTransport?: DesktopDaemonTransport;
  /** What else the app can do for a daemon, beside what every client can. */
  capabilities?: ClientCapabilities;
}

const PROBE_TIMEOUT_MS: Record<HostConnection["type"], number> = {
  directTcp: 6000,
  directSocket: 6000,
  directPipe: 6000,
  remoteSsh: 15_000,
  relay: 10_000,
};

export function createDefaultDeps(ports: HostRuntimePorts = {}): HostRuntimeDeps {
  const { mountClientHandlers, desktopTransport, capabilities } = ports;
  const configure = (way: Way, clientId: string) =>
    buildClientConfig({ ...way, clientId, desktopTransport, capabilities });
  return {
    createClient({ clientId, runtimeGeneration, ...way }) {
      return new DaemonClient({ ...configure(way, clientId), runtimeGeneration, providerSnapshots: "wire" });
    },
    async connectToDaemon({ timeoutMs, ...way }) {
      const config = configure(way, await getOrCreateClientId());
      const client = new DaemonClient({ ...config, reconnect: { enabled: false } });
      return connectAndProbe(client, timeoutMs || PROBE_TIMEOUT_MS[way.connection.type]);
    },
    getClientId: getOrCreateClientId,
    ...(mountClientHandlers && { mountClientHandlers }),
  };
}

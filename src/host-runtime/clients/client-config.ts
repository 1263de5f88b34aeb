/*
 * Turns a stored connection of a host into the configuration a daemon client starts with. The type
 * of the connection decides the route: a WebSocket URL for direct and relay connections, or a URL
 * and transport from the desktop shell for sockets, pipes and ssh. Identity, password and the
 * settings common to all routes are then added. Nothing is connected here, but a route that cannot
 * be built throws at once.
 */
import type { DaemonClientConfig } from "@/client/daemon-client-config";
import type { DaemonTransportFactory } from "@/client/transport/daemon-transport";
import { resolveAppVersion } from "@/device/app-version";
import { nativePerformanceTrace } from "@/device/performance-trace";
import type { ClientCapabilities } from "@/protocol/frames";
import { buildRelayWebSocketUrl } from "@/protocol/wire/relay-url";
import { buildDaemonWebSocketUrl, shouldUseTlsForDefaultHostedRelay } from "../addresses/endpoint";
import type { SshTarget } from "../addresses/ssh-target";
import type { HostConnection } from "../hosts/host-connection";
import type { HostProfile } from "../hosts/host-profile";
import { openWebSocket } from "./open-web-socket";

export type DesktopDaemonTransportTarget =
  | { transportType: "socket" | "pipe"; transportPath: string }
  | ({ transportType: "ssh" } & SshTarget);

/** The desktop shell's way to daemons that a page cannot reach by itself. */
export interface DesktopDaemonTransport {
  buildUrl(target: DesktopDaemonTransportTarget): string;
  createFactory(): DaemonTransportFactory;
}

interface ClientConfigOptions {
  host: HostProfile;
  connection: HostConnection;
  clientId: string;
  capabilities: ClientCapabilities | undefined;
  /**
   * May be undefined where there is no desktop shell; direct and relay connections work without
   * it.
   */
  desktopTransport: DesktopDaemonTransport | undefined;
}

/** How to reach a host's daemon over one of its connections, and what to say there. */
export function buildClientConfig(options: ClientConfigOptions): DaemonClientConfig {
  // An empty password is left out altogether, just like a missing one.
  const { host, connection, clientId, capabilities, desktopTransport } = options;
  return {
    ...buildRoute(connection, host.serverId, desktopTransport),
    clientId,
    clientType: "mobile",
    appVersion: resolveAppVersion() ?? undefined,
    ...(host.password && { password: host.password }),
    capabilities,
    suppressSendErrors: true,
    trace: nativePerformanceTrace,
  };
}

function buildRoute(
  connection: HostConnection,
  serverId: string,
  desktopTransport: DesktopDaemonTransport | undefined,
): Pick<DaemonClientConfig, "url" | "transportFactory" | "webSocketFactory" | "e2ee"> {
  // Throws while the configuration is built, before there is a client that would have to be
  // closed.
  function throughDesktop(target: DesktopDaemonTransportTarget) {
    if (!desktopTransport) throw new Error("Desktop events API is unavailable.");
    return { url: desktopTransport.buildUrl(target), transportFactory: desktopTransport.createFactory() };
  }
  // Each case returns, so under strict null checks a new connection type without a case here does
  // not compile.
  switch (connection.type) {
    case "directTcp":
      return { url: buildDaemonWebSocketUrl(connection.endpoint, connection), webSocketFactory: openWebSocket };
    case "directSocket":
      return throughDesktop({ transportType: "socket", transportPath: connection.path });
    case "directPipe":
      return throughDesktop({ transportType: "pipe", transportPath: connection.path });
    case "remoteSsh": {
      const { host, sshPort, daemonPort } = connection;
      return throughDesktop({ transportType: "ssh", host, sshPort, daemonPort });
    }
    case "relay": {
      // An address without it would not be taken for a relay's, and nothing would be encrypted.
      if (!serverId) throw new Error("serverId is required to probe a relay connection");
      const { relayEndpoint: endpoint, daemonPublicKeyB64 } = connection;
      // Only a missing setting falls back to the endpoint's default. With || instead of ??, a
      // stored false would be overruled for the hosted relay.
      const useTls = connection.useTls ?? shouldUseTlsForDefaultHostedRelay(endpoint);
      return {
        url: buildRelayWebSocketUrl({ endpoint, useTls, serverId }),
        e2ee: { enabled: true, daemonPublicKeyB64 },
      };
    }
  }
}

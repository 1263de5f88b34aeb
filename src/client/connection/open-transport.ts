/*
 * Stacks transport factories to suit the address and calls the result once. A direct address gets
 * the plain factory, a relay address a wrapped one, and enabled encryption adds a second wrapping
 * around that. The check at the end of the file repeats the same two conditions, so both must
 * change together.
 */
import { isRelayClientWebSocketUrl } from "../../protocol/wire/relay-url.ts";
import type { DaemonClientLogger } from "../client-log.ts";
import type { DaemonClientConfig } from "../daemon-client-config.ts";
import type { DaemonTransport } from "../transport/daemon-transport.ts";
import { createRelayE2eeTransportFactory, createRelayTransportFactory } from "../transport/relay-transport.ts";
import { createWebSocketTransportFactory, defaultWebSocketFactory } from "../transport/web-socket-transport.ts";
import type { ConnectionAuth } from "./connection-auth.ts";

/** Starts a new line to the daemon, by the road that its address asks for. */
export function openTransport(
  config: DaemonClientConfig,
  { headers, protocols }: ConnectionAuth,
  logger: DaemonClientLogger,
): DaemonTransport {
  const { url, e2ee, webSocketFactory = defaultWebSocketFactory } = config;
  const options = { url, headers, ...(protocols && { protocols }) };
  const factory = config.transportFactory ?? createWebSocketTransportFactory(webSocketFactory);
  if (!isRelayClientWebSocketUrl(url)) return factory(options);

  const baseFactory = createRelayTransportFactory(factory);
  if (!e2ee?.enabled) return baseFactory(options);
  const { daemonPublicKeyB64 } = e2ee;
  // Encryption that is enabled without a key stops here, before any transport is made, rather than
  // falling back to the readable relay line.
  if (!daemonPublicKeyB64) throw new Error("daemonPublicKeyB64 is required for relay E2EE");
  return createRelayE2eeTransportFactory({ baseFactory, daemonPublicKeyB64, logger })(options);
}

/** Whether a relay would read what is said on this line. */
export function isOpenToRelay({ url, e2ee }: DaemonClientConfig): boolean {
  return isRelayClientWebSocketUrl(url) && !e2ee?.enabled;
}

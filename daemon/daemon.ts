import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { buildConnectionOfferUrl } from "../src/protocol/connection-offer.ts";
import { messages } from "./handlers/messages.ts";
import { loadIdentity } from "./identity.ts";
import { RelayLink } from "./relay/relay-link.ts";
import { serveFolder } from "./serve-folder.ts";
import { acceptSockets } from "./sessions/accept-sockets.ts";
import type { SessionHost } from "./sessions/session-host.ts";
import { Sessions } from "./sessions/sessions.ts";
import { openWorld } from "./world/world.ts";

export interface DaemonOptions {
  /** 0 takes any free one. */
  port: number;
  /** The folder of the web build. */
  dist: string;
  /** The folder of the daemon's own data. */
  home: string;
  password?: string | undefined;
  /** Host and port of a relay through which clients can come in too. */
  relay?: string | undefined;
}

export interface Daemon {
  readonly port: number;
  /** Its password and its faults can change while it runs. */
  readonly host: SessionHost;
  readonly sessions: Sessions;
  /** With it, an app reaches the daemon through the relay. */
  readonly pairingUrl: string | undefined;
  close(): Promise<void>;
}

/** The app's pages and its sessions on one port of the loopback host. */
export async function startDaemon({ port, dist, home, password, relay }: DaemonOptions): Promise<Daemon> {
  const identity = await loadIdentity(home);
  const host = { identity, world: await openWorld(home), messages, password, faults: {} };
  const sessions = new Sessions(host);
  const server = createServer(serveFolder(dist));
  acceptSockets(server, sessions);
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "127.0.0.1", resolve);
  });
  const address = server.address() as AddressInfo;
  const relayLink = relay ? new RelayLink(relay, identity, sessions) : undefined;
  return {
    port: address.port,
    host,
    sessions,
    pairingUrl: relayLink && buildConnectionOfferUrl(`http://127.0.0.1:${address.port}/`, relayLink.offer),
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        relayLink?.close();
        sessions.close();
        server.closeAllConnections();
      }),
  };
}

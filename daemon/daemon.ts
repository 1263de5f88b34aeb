import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { serveFolder } from "./serve-folder.ts";

export interface DaemonOptions {
  /** 0 takes any free one. */
  port: number;
  /** The folder of the web build. */
  dist: string;
  /** The folder of the daemon's own data. */
  home: string;
}

export interface Daemon {
  readonly port: number;
  close(): Promise<void>;
}

/** The app's pages and its sessions on one port of the loopback host. */
export async function startDaemon({ port, dist }: DaemonOptions): Promise<Daemon> {
  const server = createServer(serveFolder(dist));
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, "127.0.0.1", resolve);
  });
  return {
    port: (server.address() as AddressInfo).port,
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

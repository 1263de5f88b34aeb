import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll } from "vitest";
import { startDaemon, type Daemon, type DaemonOptions } from "../daemon/daemon.ts";
import type { DaemonClientConfig } from "../src/client/daemon-client-config.ts";
import { DaemonClient } from "../src/client/daemon-client.ts";
import { createTestLogger } from "./fakes/daemon-line.ts";

export interface LocalDaemon {
  readonly daemon: Daemon;
  /** The folder of its data. */
  readonly home: string;
  /** A client over a real socket, not connected yet, and closed when the test ends. */
  createClient(config?: Partial<DaemonClientConfig>): DaemonClient;
  /** A client that is connected already. */
  connect(): Promise<DaemonClient>;
  /** Ends the daemon and starts it anew with the same data. */
  restart(): Promise<void>;
}

/** A local daemon for the tests of one file, with agents that don't wait and need no programs. */
export function prepareLocalDaemon(options: Partial<DaemonOptions> = {}): LocalDaemon {
  let daemon: Daemon;
  let home: string;
  const clients: DaemonClient[] = [];
  const start = async () => {
    daemon = await startDaemon({ port: 0, dist: home, home, speed: Infinity, allProviders: true, ...options });
  };

  beforeAll(async () => {
    home = await mkdtemp(join(tmpdir(), "ruvak-"));
    await start();
  });
  afterEach(async () => {
    for (const client of clients.splice(0)) await client.close();
    Object.assign(daemon.host, { password: options.password, faults: {} });
  });
  afterAll(async () => {
    await daemon.close();
    await rm(home, { recursive: true });
  });

  function createClient(config: Partial<DaemonClientConfig> = {}): DaemonClient {
    const url = `ws://127.0.0.1:${daemon.port}/ws`;
    const logger = createTestLogger();
    const client = new DaemonClient({ url, clientId: "test", reconnect: { baseDelayMs: 1 }, logger, ...config });
    clients.push(client);
    return client;
  }

  return {
    createClient,
    get daemon() {
      return daemon;
    },
    get home() {
      return home;
    },
    async connect() {
      const client = createClient();
      await client.connect();
      return client;
    },
    async restart() {
      await daemon.close();
      await start();
    },
  };
}

/*
 * Makes a daemon client from the given options, puts the plugin API on top, and adds control of
 * the connection, which the caller opens with `connect`.
 */
import { newId } from "../../base/random.ts";
import type { DaemonClientConfig } from "../daemon-client-config.ts";
import { DaemonClient } from "../daemon-client.ts";
import { createRuvakApi } from "./ruvak-api.ts";

/** The same API for a script, over a connection of its own. */
export function createRuvakClient(
  options: Omit<DaemonClientConfig, "clientId" | "clientType"> & { clientId?: string },
) {
  const { clientId = `ruvak-sdk-${newId()}` } = options;
  // The options are spread first, so they cannot override the client type.
  const client = new DaemonClient({ ...options, clientId, clientType: "cli" });
  const api = createRuvakApi(client);
  return {
    ...api,
    connect: () => client.connect(),
    ensureConnected: () => client.ensureConnected(),
    getConnectionState: () => client.getConnectionState(),
    async close(): Promise<void> {
      // Subscriptions are released while the connection can still carry it. The client is closed
      // even when that fails.
      try {
        await api.dispose();
      } finally {
        await client.close();
      }
    },
  };
}

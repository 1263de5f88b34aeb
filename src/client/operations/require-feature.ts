import { hostSupportsFeature, type ServerFeature } from "../../protocol/server-info.ts";
import type { DaemonConnection } from "../connection/daemon-connection.ts";

/** Fails unless the connected daemon can do it. `purpose` is what the host would have to be updated for. */
export function requireFeature(connection: DaemonConnection, feature: ServerFeature, purpose: string): void {
  if (!hostSupportsFeature(connection.serverInfo, feature)) throw new Error(`Update the host to ${purpose}.`);
}

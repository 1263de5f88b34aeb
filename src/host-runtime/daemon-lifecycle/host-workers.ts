import type { DaemonClient } from "@/client/daemon-client";
import { RequestNotSentError } from "@/client/errors";
import { getHostRuntimeStore } from "../store/get-host-runtime-store";
import type { WorkerStatus } from "./replace-worker";

const CONNECT_EVERY_MS = 1000;
const STATUS_TIMEOUT_MS = 5000;

function findClient(serverId: string): DaemonClient {
  const client = getHostRuntimeStore().getSnapshot(serverId)?.client;
  // The host may come back with another client, and by another connection.
  if (!client) throw new RequestNotSentError("The host has no client");
  return client;
}

/** Gives what asks a host for its worker, by whichever client leads there at that moment. */
export function createWorkerReader(serverId: string): () => Promise<WorkerStatus> {
  let lastTry = -Infinity;
  let hasAnswered = false;
  return async () => {
    const client = findClient(serverId);
    if (!client.isConnected) {
      // By itself it would wait ever longer between its tries.
      if (Date.now() - lastTry >= CONNECT_EVERY_MS) {
        lastTry = Date.now();
        client.ensureConnected();
      }
      throw new RequestNotSentError("The host is not connected");
    }
    // Without a first answer nothing is begun, and a host that is slow may be restarted for just that.
    const { pid } = await client.getDaemonStatus(hasAnswered ? { timeout: STATUS_TIMEOUT_MS } : {});
    hasAnswered = true;
    const info = client.getLastServerInfoMessage();
    return { serverId: info?.serverId ?? "", pid, version: info?.version ?? null };
  };
}

import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import { hostSupportsFeature } from "@/protocol/server-info";
import { whenHostIsOnline } from "@/session/sending/wait-for-host";

type Creation = Parameters<DaemonClient["createWorkspace"]>[0] & { idempotencyKey: string };

/**
 * Asks for the workspace until there is an answer. A client sees to a lost line by itself, but ends with it when the host
 * is reached by another way: the next one then goes on with the same creation.
 */
export async function createWorkspaceOnHost(
  serverId: string,
  client: Pick<DaemonClient, "createWorkspace" | "getLastServerInfoMessage">,
  creation: Creation,
): ReturnType<DaemonClient["createWorkspace"]> {
  // Older hosts would make a second one.
  const isSafeToRepeat = hostSupportsFeature(client.getLastServerInfoMessage(), "creationLifecycle");
  try {
    return await client.createWorkspace(creation);
  } catch (error) {
    const isLost = error instanceof DaemonConnectionError && error.code === "DAEMON_CONNECTION_LOST";
    const next = isSafeToRepeat && isLost && (await Promise.race([whenHostIsOnline(serverId), whenGivenUp(creation)]));
    if (!next) throw error;
    return createWorkspaceOnHost(serverId, next, creation);
  }
}

function whenGivenUp({ signal }: Creation): Promise<null> {
  return new Promise((resolve) => {
    if (signal?.aborted) resolve(null);
    else signal?.addEventListener("abort", () => resolve(null));
  });
}

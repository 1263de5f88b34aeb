import type { DaemonClient } from "../../client/daemon-client.ts";
import type { SessionState } from "../session-state.ts";
import { sessionStore } from "../session-store.ts";

/** Resolves with the first thing that `find` gives, now or after a change of the host's session. */
function waitFor<Found>(
  serverId: string,
  find: (session: SessionState | undefined) => Found | undefined,
): Promise<Found> {
  return new Promise((resolve) => {
    const stop = sessionStore.subscribe(look);
    function look() {
      const found = find(sessionStore.getState().sessions.get(serverId));
      if (found === undefined) return;
      stop();
      resolve(found);
    }
    look();
  });
}

/** Resolves once the app knows the host, connected or not. */
export function whenHostIsThere(serverId: string): Promise<SessionState> {
  return waitFor(serverId, (session) => session);
}

/** Resolves with the host's client once that is connected, or with null when the host has been removed. */
export function whenHostIsOnline(serverId: string): Promise<DaemonClient | null> {
  return waitFor(serverId, (session) => {
    if (!session) return null;
    return session.client?.isConnected ? session.client : undefined;
  });
}

export const isBeingTold = (session: SessionState | undefined, agentId: string): boolean =>
  session?.messageSubmissions.get(agentId)?.some(({ status }) => status === "sending") ?? false;

/** Resolves once no message is on its way to the agent. */
export async function whenAllIsTold(serverId: string, agentId: string): Promise<void> {
  await waitFor(serverId, (session) => !isBeingTold(session, agentId) || undefined);
}

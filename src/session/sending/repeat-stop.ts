import { DaemonConnectionError } from "../../client/errors.ts";
import { normalizeAgentSnapshot, type AgentSnapshot } from "../agent-snapshot.ts";
import { isUnstopped } from "../message-submissions.ts";
import { sessionStore } from "../session-store.ts";
import { isSameTurn } from "../timeline/turn-liveness.ts";
import { whenHostIsOnline } from "./wait-for-host.ts";

/**
 * For a stop whose line was lost, or that has had no answer. `before` is the agent as it was when the person pressed. The stop
 * was meant for what the agent was at, and for nothing that it has been told since.
 */
export async function repeatStop(before: AgentSnapshot): Promise<void> {
  const { serverId, id } = before;
  for (;;) {
    const client = await whenHostIsOnline(serverId);
    if (!client) return;
    try {
      const found = await client.fetchAgent(id);
      if (!found || !isStillAtIt(before, normalizeAgentSnapshot(found.agent, serverId)) || isToldMore(before)) return;
      return await client.cancelAgent(id, found.agent.lastUserMessageAt);
    } catch (error) {
      if (!(error instanceof DaemonConnectionError)) throw error;
    }
  }
}

/** The turn alone doesn't tell: a message can join it, and whoever answers the agent's question wants it to go on. */
function isStillAtIt(before: AgentSnapshot, now: AgentSnapshot): boolean {
  if (before.turn.phase === "idle" || now.turn.phase === "idle") return false;
  const isUntold = before.lastUserMessageAt?.getTime() === now.lastUserMessageAt?.getTime();
  const stillAsked = new Set(now.pendingPermissions.map(({ id }) => id));
  const isUnanswered = before.pendingPermissions.every(({ id }) => stillAsked.has(id));
  return isUntold && isUnanswered && isSameTurn(before.turn.turnId, now.turn.turnId);
}

/** What the person has written after the stop is on its way too. */
function isToldMore({ serverId, id }: AgentSnapshot): boolean {
  return sessionStore.getState().sessions.get(serverId)?.messageSubmissions.get(id)?.some(isUnstopped) ?? false;
}

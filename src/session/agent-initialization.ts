import {
  createInitDeferred,
  getInitDeferred,
  getInitKey,
  INIT_TIMEOUT_MS,
  refreshInitTimeout,
  rejectInitDeferred,
  resolveInitDeferred,
} from "./initialization-waits.ts";
import { withEntry } from "./preserve-identity.ts";
import { selectAgentTimelineState } from "./session-selectors.ts";
import { sessionStore } from "./session-store.ts";
import type { TimelineFetchPlan } from "./timeline/timeline-fetch-plans.ts";

/** Marks an agent whose history is on its way, so that screens can say so. */
export function setAgentInitializing(serverId: string, agentId: string, isInitializing: boolean): void {
  const { setInitializingAgents } = sessionStore.getState();
  setInitializingAgents(serverId, (agents) => withEntry(agents, agentId, isInitializing));
}

export function createHistorySyncTimeoutError(): Error {
  return new Error(`History sync timed out after ${Math.round(INIT_TIMEOUT_MS / 1000)}s`);
}

/** The agent's history is there, or with an error it cannot be had. */
export function endAgentInitialization(serverId: string, agentId: string, error?: Error): void {
  const key = getInitKey(serverId, agentId);
  if (!getInitDeferred(key)) return;
  setAgentInitializing(serverId, agentId, false);
  if (error) rejectInitDeferred(key, error);
  else resolveInitDeferred(key);
}

/** Starts the time anew for those who wait for the agent's history. */
export function refreshAgentInitializationTimeout(serverId: string, agentId: string): void {
  const onTimeout = () => endAgentInitialization(serverId, agentId, createHistorySyncTimeoutError());
  refreshInitTimeout({ key: getInitKey(serverId, agentId), onTimeout });
}

/**
 * Fetches a page through `fetchPage`, which also merges it. Until the timeline is synced, the agent counts as initializing
 * and others can wait for it; the page that syncs it ends that, or a failure here.
 */
export async function fetchInitializingAgent<Page>(
  { serverId, agentId, plan }: { serverId: string; agentId: string; plan: TimelineFetchPlan },
  fetchPage: () => Promise<Page>,
): Promise<Page> {
  const session = sessionStore.getState().sessions.get(serverId);
  if (selectAgentTimelineState(session, agentId).status === "synced") return fetchPage();
  const key = getInitKey(serverId, agentId);
  if (!getInitDeferred(key)) createInitDeferred(key, plan.direction);
  refreshAgentInitializationTimeout(serverId, agentId);
  setAgentInitializing(serverId, agentId, true);
  try {
    const page = await fetchPage();
    refreshAgentInitializationTimeout(serverId, agentId);
    return page;
  } catch (error) {
    endAgentInitialization(serverId, agentId, error instanceof Error ? error : new Error(String(error)));
    throw error;
  }
}

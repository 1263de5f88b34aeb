import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { selectOldestHeld } from "@/session/session-selectors";
import { sessionStore } from "@/session/session-store";
import { planTimelineOlderFetch } from "@/session/timeline/timeline-fetch-plans";

interface OlderHistoryRequest {
  serverId: string;
  agentId: string;
  onFailure: () => void;
}

/**
 * Fetches the page before the oldest entry that is held. Gives false where there is nothing to ask for; a request that
 * failed was made all the same, so that it is not repeated automatically.
 */
export async function loadOlderAgentHistory({ serverId, agentId, onFailure }: OlderHistoryRequest): Promise<boolean> {
  const { sessions, setAgentTimelineOlderFetchInFlight } = sessionStore.getState();
  const session = sessions.get(serverId);
  if (session?.agentTimelineOlderFetchInFlight.get(agentId)) return true;
  const oldest = selectOldestHeld(session, agentId);
  if (!session?.client || !oldest?.hasOlder) return false;
  setAgentTimelineOlderFetchInFlight(serverId, agentId, true);
  try {
    const plan = planTimelineOlderFetch({ epoch: oldest.epoch, seq: oldest.seq });
    await getHostRuntimeStore().fetchAgentTimeline(serverId, agentId, plan);
  } catch (error) {
    console.warn("[Timeline] failed to load older agent history", { agentId, error });
    onFailure();
  } finally {
    setAgentTimelineOlderFetchInFlight(serverId, agentId, false);
  }
  return true;
}

import type { DaemonClient } from "@/client/daemon-client";
import { getDraftStore } from "@/session/drafts/draft-store";
import { withoutKeys } from "@/session/preserve-identity";
import { sessionStore } from "@/session/session-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";

/**
 * What was written to an agent and not sent goes with the agent. One that was archived is no longer on its host's list
 * either, but it can come back, and only the host can tell the two apart. Without its answer everything stays.
 */
export async function forgetUnsent(client: DaemonClient, serverId: string, agentId: string): Promise<void> {
  const draftKey = buildDraftStoreKey({ serverId, agentId });
  const { hydrateDraftInput, clearDraftInput } = getDraftStore().getState();
  const isWaiting = sessionStore.getState().sessions.get(serverId)?.queuedMessages.has(agentId);
  if (!isWaiting && !(await hydrateDraftInput({ draftKey }))) return;
  if (await client.fetchAgent(agentId)) return;
  clearDraftInput({ draftKey });
  sessionStore.getState().setQueuedMessages(serverId, (queues) => withoutKeys(queues, [agentId]));
}

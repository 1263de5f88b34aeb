import type { DaemonClient } from "@/client/daemon-client";
import type { AgentSnapshotPayload } from "@/protocol/agent-records";
import { getInitialClientMessageId } from "@/session/create-flow/create-flow-store";
import type { DraftCreationMark } from "@/session/create-flow/draft-creation";
import { isEchoOf } from "@/session/message-submissions";
import { planTimelineTailFetch } from "@/session/timeline/timeline-fetch-plans";

/** The host may still be at work on what came over the line that was lost. */
const SLOW_HOST_MS = 10_000;
/** The clocks of a host and this device differ by less. */
const CLOCK_DIFFERENCE_MS = 24 * 60 * 60 * 1000;
const LATEST = 20;

/**
 * Finds the agent that a host has made for a draft, where the host is too old to keep a record of that: it is the one
 * whose first message is the draft's.
 */
export async function findAgentToldFirst(
  client: DaemonClient,
  creation: DraftCreationMark,
): Promise<AgentSnapshotPayload | null> {
  const agent = await look(client, creation);
  if (agent) return agent;
  await new Promise<void>((resolve) => setTimeout(resolve, SLOW_HOST_MS));
  return look(client, creation);
}

async function look(client: DaemonClient, { draftId, sentAt, text }: DraftCreationMark) {
  const sort = [{ key: "created_at" as const, direction: "desc" as const }];
  const { entries } = await client.fetchAgents({ sort, page: { limit: LATEST } });
  const clientMessageId = getInitialClientMessageId(draftId);
  for (const { agent } of entries) {
    if (Date.parse(agent.createdAt) < sentAt - CLOCK_DIFFERENCE_MS) break;
    const page = await client.fetchAgentTimeline(agent.id, planTimelineTailFetch());
    const first = page.entries.find(({ item }) => item.type === "user_message")?.item;
    if (first?.type !== "user_message") continue;
    // Some echo a prompt with no more than its text.
    const isAlike = first.clientMessageId === undefined && first.text.trim() === text;
    if (isAlike || isEchoOf(first, clientMessageId)) return agent;
  }
  return null;
}

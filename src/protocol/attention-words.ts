import type { AgentAttentionReason } from "./agent-records.ts";

/** What a notification says of an agent, where nothing is known of its work, or nothing may be told. */
export const attentionWords: Record<AgentAttentionReason, { title: string; body: string }> = {
  finished: { title: "Agent finished", body: "Finished working." },
  permission: { title: "Agent needs permission", body: "Permission requested." },
  error: { title: "Agent needs attention", body: "Encountered an error." },
};

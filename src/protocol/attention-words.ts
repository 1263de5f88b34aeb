import type { AgentStreamEvent } from "./stream-events.ts";

export type AttentionReason = Extract<AgentStreamEvent, { type: "attention_required" }>["reason"];

/** What a notification says of an agent, where nothing is known of its work, or nothing may be told. */
export const attentionWords: Record<AttentionReason, { title: string; body: string }> = {
  finished: { title: "Agent finished", body: "Finished working." },
  permission: { title: "Agent needs permission", body: "Permission requested." },
  error: { title: "Agent needs attention", body: "Encountered an error." },
};

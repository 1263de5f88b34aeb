import type { AgentUsage } from "../../../src/protocol/agent-records.ts";
import type { AgentTimelineEntry } from "../../../src/protocol/timeline-items.ts";

const contextWindowMaxTokens = 200_000;
const charactersPerToken = 4;
const usdPerToken = 0.000_01;

/** What a conversation of this length would cost. */
export function estimateUsage(entries: readonly AgentTimelineEntry[], before: AgentUsage = {}): AgentUsage {
  let read = 0;
  let written = 0;
  for (const { item } of entries) {
    const tokens = Math.ceil(JSON.stringify(item).length / charactersPerToken);
    if (item.type === "assistant_message" || item.type === "reasoning") written += tokens;
    else read += tokens;
  }
  const used = Math.min(read + written, contextWindowMaxTokens);
  return {
    inputTokens: (before.inputTokens ?? 0) + used,
    outputTokens: written,
    totalCostUsd: (before.totalCostUsd ?? 0) + used * usdPerToken,
    contextWindowMaxTokens,
    contextWindowUsedTokens: used,
  };
}

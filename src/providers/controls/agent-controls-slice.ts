import type { SessionData } from "@/session/session-access";

/** What the controls show of an agent. Compare it field by field: most of what an agent does is none of theirs. */
export function selectAgentControlsSlice(
  { sessions }: Pick<SessionData, "sessions">,
  serverId: string,
  agentId: string,
) {
  const agent = sessions.get(serverId)?.agents.get(agentId);
  if (!agent) return null;
  return {
    provider: agent.provider,
    cwd: agent.cwd,
    runtimeModelId: agent.runtimeInfo?.model ?? null,
    model: agent.model,
    features: agent.features,
    thinkingOptionId: agent.thinkingOptionId,
    currentModeId: agent.currentModeId,
  };
}

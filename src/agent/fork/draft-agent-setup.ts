import type { AgentSnapshot } from "@/session/agent-snapshot";
import type { WorkspaceDraftTabSetup } from "@/session/workspace-tabs/workspace-tab-target";

/** Has a new agent start from what this one runs on. */
export function buildDraftAgentSetup(agent: AgentSnapshot): WorkspaceDraftTabSetup {
  const { provider, cwd, runtimeInfo, features = [] } = agent;
  return {
    provider,
    cwd,
    modeId: agent.currentModeId ?? runtimeInfo?.modeId ?? null,
    model: agent.model ?? runtimeInfo?.model ?? null,
    thinkingOptionId: agent.thinkingOptionId ?? runtimeInfo?.thinkingOptionId ?? null,
    featureValues: Object.fromEntries(features.map(({ id, value }) => [id, value])),
  };
}

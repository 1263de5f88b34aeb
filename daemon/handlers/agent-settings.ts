import { PARENT_AGENT_ID_LABEL } from "../../src/protocol/agent-labels.ts";
import type { AgentConfigApply } from "../../src/protocol/agent-messages.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { setFeatures } from "../world/agent-providers/provider-features.ts";
import type { World } from "../world/world.ts";

/** Changes what is given. Fails for what the agent's provider doesn't offer, and then changes nothing. */
async function applySettings({ agents, acpAgents, providers }: World, agentId: string, settings: AgentConfigApply) {
  const agent = agents.get(agentId);
  const before = agent.snapshot;
  const { modelId = before.model, modeId = before.currentModeId } = settings;
  const { thinkingOptionId = before.thinkingOptionId } = settings;
  const { models = [], modes = [] } = providers.get(before.provider);
  const model = models.find((offered) => offered.id === modelId || offered.aliases?.includes(modelId ?? ""));
  if (modelId !== null && !model) throw new Error(`There is no model "${modelId}" here.`);
  if (modeId !== null && !modes.some(({ id }) => id === modeId)) throw new Error(`There is no mode "${modeId}" here.`);
  const values = Object.fromEntries((before.features ?? []).map(({ id, value }) => [id, value]));
  agent.change({
    model: modelId,
    currentModeId: modeId,
    thinkingOptionId,
    effectiveThinkingOptionId: thinkingOptionId ?? model?.defaultThinkingOptionId ?? null,
    features: setFeatures(before.features ?? [], { ...values, ...settings.featureValues }),
    runtimeInfo: { provider: before.provider, sessionId: agentId, model: modelId, modeId },
  });
  await acpAgents.applyChoice(agent.snapshot);
  return { agentId, accepted: true, error: null };
}

export const agentSettings: MessageFamily = {
  features: ["agentConfigApply", "agentThinkingUpdate", "agentDetach"],
  handlers: {
    set_agent_mode_request: ({ agentId, modeId }, { world }) => applySettings(world, agentId, { modeId }),
    set_agent_model_request: ({ agentId, modelId }, { world }) => applySettings(world, agentId, { modelId }),
    set_agent_thinking_request: ({ agentId, thinkingOptionId }, { world }) =>
      applySettings(world, agentId, { thinkingOptionId }),
    set_agent_feature_request: ({ agentId, featureId, value }, { world }) =>
      applySettings(world, agentId, { featureValues: { [featureId]: value } }),
    "agent.config.apply.request": ({ agentId, config }, { world }) => applySettings(world, agentId, config),

    update_agent_request({ agentId, name, labels }, { world: { agents } }) {
      const agent = agents.get(agentId);
      agent.change({ title: name ?? agent.snapshot.title, labels: { ...agent.snapshot.labels, ...labels } });
      return { agentId, accepted: true, error: null };
    },
    "agent.detach.request"({ agentId }, { world: { agents } }) {
      const agent = agents.get(agentId);
      const { [PARENT_AGENT_ID_LABEL]: _parent, ...labels } = agent.snapshot.labels;
      agent.change({ labels });
      return { agentId, accepted: true, error: null };
    },
  },
};

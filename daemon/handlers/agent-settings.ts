import { PARENT_AGENT_ID_LABEL } from "../../src/protocol/agent-labels.ts";
import type { AgentConfigApply } from "../../src/protocol/agent-messages.ts";
import type { AgentSnapshotPayload, ProviderNotice } from "../../src/protocol/agent-records.ts";
import type { AgentModelDefinition } from "../../src/protocol/provider-records.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { setFeatures } from "../world/agent-providers/set-features.ts";
import { readFreedom } from "../world/agents/freedom.ts";
import type { World } from "../world/world.ts";

/** An empty text leaves the choice to the provider, as null does. Nothing keeps what there is. */
const readWish = (wish: string | null | undefined, before: string | null | undefined) =>
  (wish === undefined ? before : wish) || null;

/** Changes what is given. Fails for what the agent's provider doesn't offer, and then changes nothing. */
async function applySettings({ agents, acpAgents, providers }: World, agentId: string, settings: AgentConfigApply) {
  const agent = agents.get(agentId);
  const before = agent.snapshot;
  const { provider } = before;
  const { models = [], modes = [] } = providers.get(provider, before.cwd);
  const modelId = readWish(settings.modelId, before.model);
  const modeId = readWish(settings.modeId, before.currentModeId);
  const isWanted = ({ id, aliases }: AgentModelDefinition) => id === modelId || aliases?.includes(modelId ?? "");
  const model = models.find(modelId === null ? ({ isDefault }) => isDefault : isWanted);
  if (settings.modelId && !model) throw new Error(`There is no model "${modelId}" here.`);
  if (settings.modeId && !modes.some(({ id }) => id === modeId)) throw new Error(`There is no mode "${modeId}" here.`);

  const wish = readWish(settings.thinkingOptionId, before.thinkingOptionId);
  const isOffered = wish === null || model?.thinkingOptions?.some(({ id }) => id === wish);
  if (settings.thinkingOptionId && !isOffered) throw new Error(`${model?.label ?? "The model"} has no "${wish}".`);
  const thinkingOptionId = isOffered ? wish : null;

  const values = Object.fromEntries((before.features ?? []).map(({ id, value }) => [id, value]));
  const wanted = { ...values, ...settings.featureValues };
  const { isScripted } = agent;
  // What a program's agent offers, it has said itself.
  const features = isScripted
    ? setFeatures(providers.listFeatures(provider, { model: modelId, featureValues: wanted }), { web_search: false })
    : setFeatures(before.features ?? [], wanted);
  const next = {
    model: modelId,
    currentModeId: modeId,
    thinkingOptionId,
    effectiveThinkingOptionId: thinkingOptionId ?? model?.defaultThinkingOptionId ?? null,
    features,
    runtimeInfo: {
      provider,
      sessionId: before.runtimeInfo?.sessionId ?? null,
      model: modelId ?? model?.id ?? null,
      modeId,
    },
  };
  await agent.changeForGood(next);
  await acpAgents.applyChoice(agent.snapshot);
  return { agentId, accepted: true, error: null, notice: isScripted ? findNotice(before, next, settings) : null };
}

/** What the person should know about a change, besides that it was made. */
function findNotice(
  before: AgentSnapshotPayload,
  next: Pick<AgentSnapshotPayload, "currentModeId" | "features">,
  { featureValues }: AgentConfigApply,
): ProviderNotice | null {
  if (featureValues?.["web_search"] === true)
    return { type: "error", message: "The web can't be searched from this host. Web search stays off." };
  if (next.currentModeId === before.currentModeId) return null;
  switch (readFreedom({ ...before, ...next })) {
    case "plan":
      return { type: "info", message: "From now on the agent only plans." };
    case "everything":
      return { type: "warning", message: "The agent no longer asks before it does something." };
    default:
      return null;
  }
}

export const agentSettings: MessageFamily = {
  features: ["agentConfigApply", "agentThinkingUpdate", "agentDetach"],
  handlers: {
    set_agent_mode_request: ({ agentId, modeId }, { world }) => applySettings(world, agentId, { modeId }),
    set_agent_model_request: ({ agentId, modelId }, { world }) => applySettings(world, agentId, { modelId }),
    set_agent_thinking_request: ({ agentId, thinkingOptionId }, { world }) =>
      applySettings(world, agentId, { thinkingOptionId }),
    async set_agent_feature_request({ agentId, featureId, value }, { world }) {
      const answer = await applySettings(world, agentId, { featureValues: { [featureId]: value } });
      const feature = world.agents.get(agentId).snapshot.features?.find(({ id }) => id === featureId);
      if (feature?.value !== value && !answer.notice)
        throw new Error(`The agent does not take this for "${feature?.label ?? featureId}".`);
      return answer;
    },
    "agent.config.apply.request": ({ agentId, config }, { world }) => applySettings(world, agentId, config),

    async update_agent_request({ agentId, name, labels }, { world: { agents } }) {
      const agent = agents.get(agentId);
      await agent.changeForGood({
        title: name ?? agent.snapshot.title,
        labels: { ...agent.snapshot.labels, ...labels },
      });
      return { agentId, accepted: true, error: null };
    },
    async "agent.detach.request"({ agentId }, { world: { agents } }) {
      const agent = agents.get(agentId);
      const { [PARENT_AGENT_ID_LABEL]: _parent, ...labels } = agent.snapshot.labels;
      await agent.changeForGood({ labels });
      return { agentId, accepted: true, error: null };
    },
  },
};

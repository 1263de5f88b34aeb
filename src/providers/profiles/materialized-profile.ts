import type { AgentConfigApply } from "@/protocol/agent-messages";
import type { AgentProfile } from "@/protocol/agent-profiles";

/** What a profile sets, each text trimmed and empty where it sets nothing. */
export interface MaterializedAgentProfile {
  provider: string;
  modelId: string;
  modeId: string;
  thinkingOptionId: string;
  /** By feature id. Whatever the host keeps there. */
  featureValues: Readonly<Record<string, unknown>>;
}

export function materializeAgentProfile(profile: AgentProfile): MaterializedAgentProfile {
  const { provider, model = "", modeId = "", thinkingOptionId = "", featureValues = {} } = profile;
  return {
    provider: provider.trim(),
    modelId: model.trim(),
    modeId: modeId.trim(),
    thinkingOptionId: thinkingOptionId.trim(),
    featureValues,
  };
}

/** Without a mode that the agent does not have. Null while its modes are not known. */
export function reconcileMaterializedProfileMode(
  profile: MaterializedAgentProfile,
  modeIds: readonly string[] | null,
): MaterializedAgentProfile | null {
  if (!modeIds) return null;
  return profile.modeId && !modeIds.includes(profile.modeId) ? { ...profile, modeId: "" } : profile;
}

/** What is sent to the host for an agent that runs. */
export function toAgentConfigApply(profile: MaterializedAgentProfile): AgentConfigApply {
  const { modelId, modeId, thinkingOptionId, featureValues } = profile;
  return {
    ...(modelId && { modelId }),
    ...(modeId && { modeId }),
    ...(thinkingOptionId && { thinkingOptionId }),
    ...(Object.keys(featureValues).length > 0 && { featureValues }),
  };
}

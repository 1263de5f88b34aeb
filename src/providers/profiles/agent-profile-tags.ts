import type { TFunction } from "i18next";
import type { AgentProfile } from "@/protocol/agent-profiles";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { formatAgentModeLabel, formatThinkingOptionLabel } from "../models/control-labels";

export interface AgentProfileTag {
  id: "provider" | "model" | "mode" | "thinking" | "features";
  label: string;
}

/** What a profile sets, in words. What the host does not list goes by its id. */
export function buildAgentProfileTags({
  profile,
  entries,
  formatFeatureCount,
}: {
  profile: AgentProfile;
  entries: readonly ProviderSnapshotEntry[] | undefined;
  formatFeatureCount: (count: number) => string;
}): AgentProfileTag[] {
  const entry = entries?.find(({ provider }) => provider === profile.provider);
  const modelId = profile.model?.trim();
  const modeId = profile.modeId?.trim();
  const thinkingId = profile.thinkingOptionId?.trim();
  const featureCount = Object.keys(profile.featureValues ?? {}).length;
  const mode = entry?.modes?.find(({ id }) => id === modeId);
  const tags: (AgentProfileTag | false | undefined | "")[] = [
    { id: "provider", label: entry?.label ?? profile.provider },
    modelId && { id: "model", label: entry?.models?.find(({ id }) => id === modelId)?.label ?? modelId },
    modeId && { id: "mode", label: mode ? formatAgentModeLabel(mode) : modeId },
    thinkingId && { id: "thinking", label: formatThinkingOptionLabel({ id: thinkingId }) },
    featureCount > 0 && { id: "features", label: formatFeatureCount(featureCount) },
  ];
  return tags.filter((tag) => typeof tag === "object");
}

/** The same on one line. */
export function summarizeAgentProfile(
  profile: AgentProfile,
  entries: readonly ProviderSnapshotEntry[] | undefined,
  t: TFunction,
): string {
  const formatFeatureCount = (count: number) =>
    t(count === 1 ? "settings.host.agentProfiles.featureCountOne" : "settings.host.agentProfiles.featureCount", {
      count,
    });
  return buildAgentProfileTags({ profile, entries, formatFeatureCount })
    .map(({ label }) => label)
    .join(" · ");
}

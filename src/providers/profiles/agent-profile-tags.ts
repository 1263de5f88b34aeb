/*
 * Turns one profile into a list of short texts: provider, model, mode, thinking option and feature
 * count, in that fixed order. Labels come from the provider's snapshot entry where it has them,
 * and parts without a value drop out at the end.
 */
import type { TFunction } from "i18next";
import type { AgentProfile } from "@/protocol/agent-profiles";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import { formatAgentModeLabel, formatThinkingOptionLabel } from "../models/control-labels";

/** What a profile sets, in words. What the host does not list goes by its id. */
export function buildAgentProfileTags(
  profile: AgentProfile,
  entries: readonly ProviderSnapshotEntry[] | undefined,
  t: TFunction,
): string[] {
  const entry = entries?.find(({ provider }) => provider === profile.provider);
  // Trimmed, so that an id of nothing but spaces becomes "" and is filtered out below.
  const modelId = profile.model?.trim();
  const modeId = profile.modeId?.trim();
  const thinkingId = profile.thinkingOptionId?.trim();
  const mode = entry?.modes?.find(({ id }) => id === modeId);
  // Counts the stored keys whatever their values: two keys give 2 even if one holds false, and 0
  // adds no feature tag.
  const count = Object.keys(profile.featureValues ?? {}).length;
  return [
    entry?.label || profile.provider,
    entry?.models?.find(({ id }) => id === modelId)?.label ?? modelId,
    mode ? formatAgentModeLabel(mode) : modeId,
    thinkingId && formatThinkingOptionLabel({ id: thinkingId }),
    count === 1 && t("settings.host.agentProfiles.featureCountOne", { count }),
    count > 1 && t("settings.host.agentProfiles.featureCount", { count }),
  ].filter((tag): tag is string => typeof tag === "string" && tag !== "");
}

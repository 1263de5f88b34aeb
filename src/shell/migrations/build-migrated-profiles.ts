import type { AgentProfile } from "@/protocol/agent-profiles";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";

export interface FavoriteModel {
  provider: string;
  modelId: string;
}

/** The first name that is free: the model's, more and more of what tells it apart, and at last a number. */
function chooseName(isTaken: (name: string) => boolean, provider: string, model: string, modelId: string): string {
  const longest = `${provider} · ${model} (${modelId})`;
  const free = [model, `${provider} · ${model}`, longest].find((name) => !isTaken(name));
  if (free !== undefined) return free;
  let number = 2;
  while (isTaken(`${longest} ${number}`)) number += 1;
  return `${longest} ${number}`;
}

/** The profiles that stand for favourite models, without those that the host has already. */
export function buildMigratedProfiles(
  favorites: readonly FavoriteModel[],
  existing: readonly AgentProfile[],
  catalog: readonly ProviderSnapshotEntry[],
): AgentProfile[] {
  const profiles = [...existing];
  for (const { provider, modelId } of favorites) {
    const id = `legacy_favorite:${encodeURIComponent(provider)}:${encodeURIComponent(modelId)}`;
    const isThere = profiles.some(
      (profile) => profile.id === id || (profile.provider === provider && (profile.model ?? "").trim() === modelId),
    );
    if (isThere) continue;
    const entry = catalog.find((each) => each.provider === provider);
    const model = entry?.models?.find((each) => each.id === modelId);
    const isTaken = (name: string) => profiles.some((profile) => profile.name === name);
    const name = chooseName(isTaken, entry?.label?.trim() || provider, model?.label.trim() || modelId, modelId);
    profiles.push({ id, name, provider, model: modelId });
  }
  return profiles.slice(existing.length);
}

import { mapUnlessSame } from "@/base/map-unless-same";
import { ownEntry } from "@/base/own-entry";
import type { AgentFeature } from "@/protocol/agent-records";
import type { FeatureValues } from "./form-preferences";

type Values = Readonly<Record<string, unknown>>;

function fits(feature: AgentFeature | undefined, value: unknown): boolean {
  if (feature?.type === "toggle") return typeof value === "boolean";
  return feature?.type === "select" && feature.options.some(({ id }) => id === value);
}

/** The features with these values, where they fit. */
export function applyFeatureValues(features: AgentFeature[], values: Values): AgentFeature[] {
  return mapUnlessSame(features, (feature) => {
    const value = ownEntry(values, feature.id);
    return fits(feature, value) && value !== feature.value ? ({ ...feature, value } as AgentFeature) : feature;
  });
}

/** Without the values that no feature takes; the very same map when there are none. */
export function pruneFeatureValues<Kept extends Values>(values: Kept, features: readonly AgentFeature[]): Kept {
  const byId = new Map(features.map((feature) => [feature.id, feature]));
  const entries = Object.entries(values);
  const fitting = entries.filter(([id, value]) => fits(byId.get(id), value));
  return fitting.length === entries.length ? values : (Object.fromEntries(fitting) as Kept);
}

/** What a new agent starts with: what was chosen for this one, and else what was chosen last for what it offers. */
export function resolveFeatureValues({
  features,
  persistedFeatureValues,
  localFeatureValues,
}: {
  /** Empty while the host has not answered. */
  features: readonly AgentFeature[];
  persistedFeatureValues: FeatureValues;
  localFeatureValues: FeatureValues;
}): FeatureValues {
  return { ...pruneFeatureValues(persistedFeatureValues, features), ...localFeatureValues };
}

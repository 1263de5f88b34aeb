import type { AgentFeature } from "../../../src/protocol/agent-records.ts";

/** Switches and choices as they are set. Values that a feature can't take are left out. */
export function setFeatures(all: readonly AgentFeature[], values: Record<string, unknown> = {}): AgentFeature[] {
  return all.map((feature) => {
    const value = Object.hasOwn(values, feature.id) ? values[feature.id] : undefined;
    if (feature.type === "toggle") return typeof value === "boolean" ? { ...feature, value } : feature;
    return feature.options.some(({ id }) => id === value) ? { ...feature, value: String(value) } : feature;
  });
}

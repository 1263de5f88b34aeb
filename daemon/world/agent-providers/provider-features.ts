import type { AgentFeature } from "../../../src/protocol/agent-records.ts";

const planMode: AgentFeature = {
  type: "toggle",
  id: "plan_mode",
  label: "Plan",
  tooltip: "Plan first, then wait for a go-ahead",
  value: false,
};
const fastMode: AgentFeature = {
  type: "toggle",
  id: "fast_mode",
  label: "Fast",
  tooltip: "Answer sooner, for more money",
  value: false,
};
const tone: AgentFeature = {
  type: "select",
  id: "tone",
  label: "Tone",
  value: "plain",
  options: [
    { id: "plain", label: "Plain", isDefault: true },
    { id: "teaching", label: "Teaching", description: "Explains what it does" },
  ],
};

const features: Record<string, readonly AgentFeature[]> = {
  claude: [fastMode],
  codex: [planMode, fastMode],
  opencode: [tone],
};

/** The switches and choices that the scripts of a provider have. */
export function listScriptedFeatures(provider: string): readonly AgentFeature[] {
  return features[provider] ?? [];
}

/** Switches and choices as they are set. Values that a feature can't take are left out. */
export function setFeatures(all: readonly AgentFeature[], values: Record<string, unknown> = {}): AgentFeature[] {
  return all.map((feature) => {
    const value = values[feature.id];
    if (feature.type === "toggle") return typeof value === "boolean" ? { ...feature, value } : feature;
    return feature.options.some(({ id }) => id === value) ? { ...feature, value: String(value) } : feature;
  });
}

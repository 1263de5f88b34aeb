import type { AgentFeature } from "../../../src/protocol/agent-records.ts";
import type { AgentModelDefinition, AgentSelectOption } from "../../../src/protocol/provider-records.ts";

export type ScriptedModel = Omit<AgentModelDefinition, "provider">;

const level = (id: string, label: string, description: string): AgentSelectOption => ({ id, label, description });
const levels = [
  level("low", "Low", "Answers soonest"),
  level("medium", "Medium", "Thinks where it pays"),
  level("high", "High", "Takes its time"),
];
const contextWindowMaxTokens = 200_000;

/** Scripts speak for all of them, so they differ only in what can be chosen. Nobody should take them for real ones. */
export const scriptedModels: readonly ScriptedModel[] = [
  {
    id: "steady",
    aliases: ["steady-latest"],
    label: "Steady",
    description: "Plays a script",
    isDefault: true,
    contextWindowMaxTokens,
    thinkingOptions: levels,
    defaultThinkingOptionId: "medium",
  },
  {
    id: "deep",
    label: "Deep",
    description: "Plays a script",
    contextWindowMaxTokens,
    thinkingOptions: [...levels, level("max", "Max", "For problems that resist")],
    defaultThinkingOptionId: "high",
  },
  { id: "swift", label: "Swift", description: "Plays a script", contextWindowMaxTokens },
  { id: "steady-old", label: "Steady (old)", isSelectable: false, contextWindowMaxTokens },
];

const autoAccept: AgentFeature = {
  type: "toggle",
  id: "auto_accept",
  label: "Auto-accept",
  icon: "shield-check",
  tooltip: "Do everything without asking first",
  value: false,
};
const fastMode: AgentFeature = {
  type: "toggle",
  id: "fast_mode",
  label: "Fast",
  icon: "zap",
  tooltip: "Answer sooner, for more money",
  value: false,
};
const planMode: AgentFeature = {
  type: "toggle",
  id: "plan_mode",
  label: "Plan",
  icon: "list-todo",
  tooltip: "Plan first, and change nothing",
  value: false,
};
const webSearch: AgentFeature = {
  type: "toggle",
  id: "web_search",
  label: "Web search",
  tooltip: "Look things up on the web",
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

const features = new Map<string, readonly AgentFeature[]>([
  ["swift", [autoAccept, tone]],
  ["deep", [autoAccept, planMode, webSearch, tone]],
]);

/** The switches and choices that an agent on this model has. */
export function listScriptedFeatures(modelId: string | null | undefined): readonly AgentFeature[] {
  return features.get(modelId ?? "") ?? [autoAccept, fastMode, tone];
}

import type { AgentModelDefinition, AgentSelectOption } from "../../../src/protocol/provider-records.ts";

type Model = Omit<AgentModelDefinition, "provider">;

/** What a host finds out about a provider when it looks: its models, or why it can't be used. */
export type ProviderFacts = { models: readonly Model[] } | { status: "unavailable" | "error"; error: string };

const level = (id: string, label: string, description: string): AgentSelectOption => ({ id, label, description });
const levels = [
  level("low", "Low", "Answers soonest"),
  level("medium", "Medium", "Thinks where it pays"),
  level("high", "High", "Takes its time"),
];
const thinking = { thinkingOptions: levels, defaultThinkingOptionId: "medium" };
const withMost = {
  thinkingOptions: [...levels, level("max", "Max", "For problems that resist")],
  defaultThinkingOptionId: "high",
};

/** Scripts speak for all of them here, so no model differs from another but in name. */
export const providerFacts: Record<string, ProviderFacts> = {
  claude: {
    models: [
      {
        id: "opus",
        label: "Opus",
        description: "For long and hard work",
        contextWindowMaxTokens: 200_000,
        ...withMost,
      },
      {
        id: "sonnet",
        aliases: ["sonnet-latest"],
        label: "Sonnet",
        description: "For everyday work",
        isDefault: true,
        contextWindowMaxTokens: 200_000,
        ...thinking,
      },
      { id: "haiku", label: "Haiku", description: "For quick answers", contextWindowMaxTokens: 200_000 },
    ],
  },
  codex: {
    models: [
      { id: "gpt-5.4", label: "GPT-5.4", isDefault: true, contextWindowMaxTokens: 400_000, ...withMost },
      { id: "gpt-5.4-mini", label: "GPT-5.4 mini", contextWindowMaxTokens: 400_000, ...thinking },
    ],
  },
  copilot: { status: "unavailable", error: "The command-line tool is not installed on this host." },
  opencode: {
    models: [
      { id: "local/scripted", label: "Scripted", description: "Runs on this host", isDefault: true },
      { id: "local/scripted-old", label: "Scripted (old)", isSelectable: false },
    ],
  },
  pi: { status: "error", error: "The provider did not answer within 10 seconds." },
  omp: { models: [{ id: "scripted", label: "Scripted", isDefault: true }] },
};

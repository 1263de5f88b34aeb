import { manner, type AgentWay } from "./agent-way.ts";

export const claude: AgentWay = {
  isFor: (command) => command.includes("claude"),
  meta: {
    systemPrompt: manner,
    claudeCode: { options: { tools: [], persistSession: false, settingSources: [] } },
  },
  findSmallModel: () => Promise.resolve("haiku"),
};

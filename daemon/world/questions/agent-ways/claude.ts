/*
 * Sends the manner along when a session begins, with an empty tool list and no setting sources.
 */
import { unkeptByClaude } from "../../acp-agents/drop-session.ts";
import { manner, type AgentWay } from "./agent-way.ts";

export const claude: AgentWay = {
  meta: {
    systemPrompt: manner,
    claudeCode: { options: { tools: [], settingSources: [], ...unkeptByClaude } },
  },
  findSmallModel: () => Promise.resolve("haiku"),
};

import type { ChooseScript } from "../world/agents/agent.ts";
import type { AgentSnapshotPayload } from "../../src/protocol/agent-records.ts";
import { chooseScript } from "./commands.ts";

/** Plays what the prompt asks for. Its first thought is what it runs on, which is what the app has to show as well. */
export const playScript =
  (skillsFolder: string): ChooseScript =>
  (prompt, { snapshot }) =>
  async (turn, given) => {
    turn.noteHeard(given);
    turn.tell({ type: "reasoning", text: `${nameChoice(snapshot)}\n\n` });
    await chooseScript(prompt, snapshot, skillsFolder)(turn, given);
  };

function nameChoice(agent: AgentSnapshotPayload): string {
  const { provider, model, effectiveThinkingOptionId: thinking, currentModeId, availableModes, features = [] } = agent;
  const mode = availableModes.find(({ id }) => id === currentModeId)?.label;
  const choices = features.map(({ label, value }) =>
    typeof value === "boolean" ? `${label} ${value ? "on" : "off"}` : `${label} ${value ?? "not chosen"}`,
  );
  const parts = [
    `Provider ${provider}`,
    `model ${model ?? "by default"}`,
    thinking && `thinking ${thinking}`,
    mode && `mode ${mode}`,
    ...choices,
  ];
  return parts.filter(Boolean).join(" · ");
}

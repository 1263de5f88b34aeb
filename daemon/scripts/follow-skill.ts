import type { Script } from "../world/agents/turn.ts";
import { listSkills, parseSkill } from "../world/files/list-skills.ts";
import { answer } from "./answer.ts";
import { read } from "./tools.ts";

/** Looks up what a skill of the project's, or of the host's, says. A name that none has is a message like any other. */
export const followSkill =
  (name: string, ownFolder: string): Script =>
  async (turn, prompt) => {
    const skill = (await listSkills(turn.cwd, ownFolder)).find((known) => known.name === name);
    if (!skill) return answer(turn, prompt);
    const { steps } = parseSkill((await read(turn, skill.path)) ?? "");
    await turn.say(
      `**${skill.name}** tells me to do this:\n\n${steps}\n\nI play scripts in place of a model, so I leave it at that.`,
    );
  };

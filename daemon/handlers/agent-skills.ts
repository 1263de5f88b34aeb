import { join } from "node:path";
import { AgentSkillSelectionSchema } from "../../src/protocol/agent-skills.ts";
import type { MessageFamily } from "../sessions/message-family.ts";
import { JsonFile } from "../world/json-file.ts";

export const agentSkills: MessageFamily = {
  handlers: {
    /** What an older app kept counts only where nothing has been chosen since. */
    async "agent.skills.import_legacy_selection.request"({ selection }, { world }) {
      const file = new JsonFile(join(world.home, "agent-skills.json"), AgentSkillSelectionSchema);
      const saved = await file.read();
      if (!saved) await file.write(selection);
      return { imported: !saved, selection: saved ?? selection };
    },
  },
};

import { rm } from "node:fs/promises";
import { join } from "node:path";
import { JsonFile } from "../../daemon/world/json-file.ts";
import { AgentSkillSelectionSchema } from "../../src/protocol/agent-skills.ts";
import type { Commands } from "./command.ts";

/** The skills that agents shall have, from when the shell kept them. The page hands them to the daemon. */
export function createLegacySkillCommands(home: string): Commands {
  const path = join(home, "desktop-skills.json");
  return {
    read_legacy_skill_selection: async () => (await new JsonFile(path, AgentSkillSelectionSchema).read()) ?? null,
    delete_legacy_skill_selection: () => rm(path, { force: true }),
  };
}

/*
 * Reads the project's files under src/ and says one handbook built from their texts.
 */
import type { Script } from "../world/agents/turn.ts";
import { writeHandbook } from "./handbook.ts";
import { listFiles, read } from "./tools.ts";

/** One very long answer. */
export const writeTheHandbook: Script = async (turn) => {
  await turn.think("They want all of it in one place. Then I should have read all of it.");
  const modules = (await listFiles(turn.cwd)).filter((path) => path.startsWith("src/"));
  // The reads run side by side. An unreadable file gives undefined, so it gets the fallback text
  // below, too.
  const texts = new Map(await Promise.all(modules.map(async (path) => [path, await read(turn, path)] as const)));
  await turn.say(writeHandbook((path) => texts.get(path) ?? "// Not in this folder."));
};

import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { parse } from "jsonc-parser";
import { z } from "zod";
import { unkeptByOpenCode } from "../../acp-agents/drop-session.ts";
import { readProgramEnvironment, type AgentProgram } from "../../agent-providers/agent-program.ts";
import { findOpenCodeFolder } from "../../agent-providers/opencode-folder.ts";
import { manner, type AgentWay } from "./agent-way.ts";

const mode = "ruvak-writer";
const ConfigSchema = z.looseObject({
  small_model: z.string().optional().catch(undefined),
  agent: z.record(z.string(), z.unknown()).optional().catch(undefined),
});
const parseConfig = (text = "") => ConfigSchema.safeParse(parse(text)).data ?? {};

export const opencode: AgentWay = {
  prepare(program) {
    // It adds this to the person's own configuration. What else they pass on in this way has to stay.
    const known = parseConfig(readProgramEnvironment(program)["OPENCODE_CONFIG_CONTENT"]);
    const writer = { mode: "primary", prompt: manner, permission: { "*": "deny" } };
    const config = { ...known, agent: { ...known.agent, title: { disable: true }, [mode]: writer } };
    const env = { ...unkeptByOpenCode, OPENCODE_CONFIG_CONTENT: JSON.stringify(config) };
    return { ...program, env: { ...program.env, ...env } };
  },
  modes: [mode],
  findSmallModel,
};

/** It tells its clients of all its models, but not which one its person has named for small things. */
async function findSmallModel(program: AgentProgram): Promise<string | undefined> {
  const env = readProgramEnvironment(program);
  const folder = findOpenCodeFolder(env);
  const own = env["OPENCODE_CONFIG"];
  const files = [...(own ? [own] : []), join(folder, "opencode.jsonc"), join(folder, "opencode.json")];
  const texts = await Promise.all(files.map((file) => readFile(file, "utf8").catch(() => "")));
  return texts.map((text) => parseConfig(text).small_model).find(Boolean);
}

import { readFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { readProgramEnvironment, type AgentProgram } from "../../agent-providers/agent-program.ts";
import type { AgentWay } from "./agent-way.ts";

const unused = ["shell_tool", "apps", "plugins", "goals", "multi_agent"];

/** It always keeps the session, and a few tools that read and write nothing. */
export const codex: AgentWay = {
  prepare(program, mannerFile) {
    const settings = [
      `model_instructions_file=${JSON.stringify(mannerFile)}`,
      "web_search=disabled",
      ...unused.map((feature) => `features.${feature}=false`),
      ...listToolServers(program).map((name) => `mcp_servers.${name}.enabled=false`),
    ];
    return { ...program, command: [...program.command, ...settings.flatMap((setting) => ["-c", setting])] };
  },
  modes: ["read-only"],
};

/** Those that the person has added. They can only be switched off one by one. */
function listToolServers(program: AgentProgram): string[] {
  const env = readProgramEnvironment(program);
  const folder = env["CODEX_HOME"] ?? join(env["HOME"] ?? homedir(), ".codex");
  try {
    const config = readFileSync(join(folder, "config.toml"), "utf8");
    const names = [...config.matchAll(/^\s*\[mcp_servers\.("[^"\n]+"|[\w-]+)/gm)].map(([, name = ""]) => name);
    return [...new Set(names)];
  } catch {
    return []; // There is no such file.
  }
}

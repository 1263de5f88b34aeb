import type { AgentProgram } from "../../agent-providers/agent-program.ts";
import type { AgentWay } from "./agent-way.ts";
import { claude } from "./claude.ts";
import { codex } from "./codex.ts";
import { opencode } from "./opencode.ts";

/** Its tools can't be taken away, so it is asked where it may do least. */
const unknown: AgentWay = { isFor: () => true, modes: ["read-only", "plan"] };

export function findAgentWay({ command }: AgentProgram): AgentWay {
  const line = command.join(" ").toLowerCase();
  return [claude, codex, opencode].find((way) => way.isFor(line)) ?? unknown;
}

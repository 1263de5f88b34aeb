import { isCalled, type AgentProgram } from "../../agent-providers/agent-program.ts";
import type { AgentWay } from "./agent-way.ts";
import { claude } from "./claude.ts";
import { codex } from "./codex.ts";
import { opencode } from "./opencode.ts";

/** By what their programs have in their names. */
const ways: Readonly<Record<string, AgentWay>> = { claude, codex, opencode };
/** Its tools can't be taken away, so it is asked where it may do least. */
const unknown: AgentWay = { modes: ["read-only", "plan"] };

export function findAgentWay(program: AgentProgram): AgentWay {
  const name = Object.keys(ways).find((each) => isCalled(program, each));
  return (name && ways[name]) || unknown;
}

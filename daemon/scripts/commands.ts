import type { AgentCommand } from "../../src/protocol/provider-messages.ts";
import type { Script } from "../world/agents/turn.ts";
import type { ChooseScript } from "../world/agents/agent.ts";
import { answer } from "./answer.ts";
import { exportToCsv } from "./export-to-csv.ts";
import { loseTheProvider } from "./lose-the-provider.ts";
import { mendTheSplit } from "./mend-the-split.ts";
import { showEveryCall } from "./show-every-call.ts";
import { writeTheHandbook } from "./write-the-handbook.ts";

interface ScriptedCommand extends AgentCommand {
  /** Words that ask for the same. */
  words: RegExp;
  script: Script;
}

const commands: readonly ScriptedCommand[] = [
  {
    name: "fix",
    description: "Find the missing cent in the demo project, and mend it",
    argumentHint: "",
    words: /\b(fix|mend|bug|cents?|failing|add up)\b/i,
    script: mendTheSplit,
  },
  {
    name: "export",
    description: "Add an export to the demo project, with questions first",
    argumentHint: "",
    words: /\b(csv|export|spreadsheet)\b/i,
    script: exportToCsv,
  },
  {
    name: "handbook",
    description: "Write a very long answer with every kind of block",
    argumentHint: "",
    words: /\b(handbook|guide|document(ation)?)\b/i,
    script: writeTheHandbook,
  },
  {
    name: "calls",
    description: "Show every kind of tool call in every status",
    argumentHint: "",
    words: /\btool calls?\b/i,
    script: showEveryCall,
  },
  {
    name: "fail",
    description: "Get half way, and lose the provider",
    argumentHint: "",
    words: /\b(dependenc(y|ies)|upgrade)\b/i,
    script: loseTheProvider,
  },
];

/** What can be typed after a slash. */
export const listCommands = (): AgentCommand[] =>
  commands.map(({ name, description, argumentHint }) => ({ name, description, argumentHint, kind: "command" }));

const goOn = /^(go on|continue|carry on|resume)\b/i;

export const chooseScript: ChooseScript = ({ text }, { title }) => {
  const [, name] = /^\/(\w+)/.exec(text.trim()) ?? [];
  const wish = goOn.test(text.trim()) ? (title ?? "") : text;
  const command = commands.find((known) => (name ? known.name === name : known.words.test(wish)));
  return command?.script ?? answer;
};

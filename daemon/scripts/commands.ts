/*
 * Holds the table of scripted commands and turns a prompt into the script that plays it.
 * `listCommands` offers the table's entries together with the skills found on disk, and
 * `chooseScript` goes the other way, from typed text to a script. A slash picks by exact name;
 * plain text is tried against the `words` of each entry in turn. What matches nothing ends in
 * `answer`, either directly or by way of `followSkill`.
 */
import type { AgentCommand } from "../../src/protocol/provider-messages.ts";
import type { Script } from "../world/agents/turn.ts";
import type { Prompt } from "../world/agents/unheard-prompts.ts";
import { listSkills } from "../world/files/list-skills.ts";
import { answer } from "./answer.ts";
import { askAtBadTimes } from "./ask-at-bad-times.ts";
import { browseAPage } from "./browse-a-page.ts";
import { exportToCsv } from "./export-to-csv.ts";
import { loseTheProvider } from "./lose-the-provider.ts";
import { mendTheSplit } from "./mend-the-split.ts";
import { planTheTrip } from "./plan-the-trip.ts";
import { sayOddBlocks } from "./say-odd-blocks.ts";
import { showEveryCall } from "./show-every-call.ts";
import { followSkill } from "./follow-skill.ts";
import { writeTheHandbook } from "./write-the-handbook.ts";

interface ScriptedCommand extends AgentCommand {
  /** Words that ask for the same. */
  words: RegExp;
  /**
   * Leaves the host only as a choice made by `chooseScript`; `listCommands` drops it along with
   * `words`.
   */
  script: Script;
}

/**
 * The order counts, because the first entry whose `words` match wins: "fix the csv export" plays
 * `mendTheSplit`, not `exportToCsv`. Put a new entry with common words below the ones it could
 * shadow.
 */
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
    name: "trip",
    description: "Plan a list of debts, with an approval and a form of three questions",
    argumentHint: "",
    words: /\btrip\b/i,
    script: planTheTrip,
  },
  {
    name: "handbook",
    description: "Write a very long answer with every kind of block",
    argumentHint: "",
    words: /\b(handbook|guide|document(ation)?)\b/i,
    script: writeTheHandbook,
  },
  {
    name: "blocks",
    description: "Say what is hard to draw while it comes in pieces",
    argumentHint: "",
    words: /\bodd blocks\b/i,
    script: sayOddBlocks,
  },
  {
    name: "ask",
    description: "Ask twice: somebody else answers first, and then your answer takes 15 seconds",
    argumentHint: "",
    words: /\bask me\b/i,
    script: askAtBadTimes,
  },
  {
    name: "calls",
    description: "Show every kind of tool call in every status",
    argumentHint: "",
    words: /\btool calls?\b/i,
    script: showEveryCall,
  },
  {
    name: "browse",
    description: "Open a page in a browser tab of the desktop window, and look at it",
    argumentHint: "address [close]",
    words: /\bbrowse\b/i,
    script: browseAPage,
  },
  {
    name: "fail",
    description: "Get half way, and lose the provider",
    argumentHint: "",
    words: /\b(dependenc(y|ies)|upgrade)\b/i,
    script: loseTheProvider,
  },
];

/** What can be typed after a slash to an agent that works in this folder. */
export async function listCommands(cwd: string, skillsFolder: string): Promise<AgentCommand[]> {
  // Read anew on each call, so a skill added in the meantime is in the next list.
  const skills = await listSkills(cwd, skillsFolder);
  // Fields are picked by name so that the regular expression and the function stay out of the
  // result. A skill that shares its name with a command is listed too, but `chooseScript` finds
  // the command first.
  return [
    ...commands.map(({ name, description, argumentHint }) => ({
      name,
      description,
      argumentHint,
      kind: "command" as const,
    })),
    ...skills.map(({ name, description }) => ({ name, description, argumentHint: "", kind: "skill" as const })),
  ];
}

/**
 * Tested against the start of the trimmed text only, so "please continue" is an ordinary message.
 */
const goOn = /^(go on|continue|carry on|resume)\b/i;

/** `skillsFolder`: of the host's own skills. */
export function chooseScript({ text }: Prompt, { title }: { title: string | null }, skillsFolder: string): Script {
  // "/browse address close" gives "browse"; without a leading slash `name` is undefined. Case
  // counts here, unlike in `words`: "/Fix" is not the command "fix".
  const [, name] = /^\/([\w-]+)/.exec(text.trim()) ?? [];
  // "Continue" says nothing about the subject, so the title stands in for it: under the title
  // "Plan the trip" it plays the trip again. Without a title the wish is empty, matches no entry
  // and leads to `answer`.
  const wish = goOn.test(text.trim()) ? (title ?? "") : text;
  const command = commands.find((known) => (name ? known.name === name : known.words.test(wish)));
  // An unknown name may still be a skill, which can only be looked up once the turn runs; that
  // script falls back to `answer` by itself.
  return command?.script ?? (name ? followSkill(name, skillsFolder) : answer);
}

import type { ContentBlock } from "@agentclientprotocol/sdk";
import type { Prompt } from "../agents/unheard-prompts.ts";
import type { InstalledSkill } from "../skills/agent-skills.ts";
import { describePrompt, type Reader } from "./describe-prompt.ts";

const readCommand = ({ text, isStopped }: Prompt) =>
  isStopped ? undefined : /^\/([\w:.-]+)(?=\s|$)/.exec(text.trimStart())?.[1];

interface PromptSurroundings {
  reader: Reader;
  /** Those of the host. The agent itself knows nothing of them. */
  skills: readonly InstalledSkill[];
  /** The agent's own commands. */
  commands: readonly { name: string }[];
  /** Gives what else the agent has to hear by now. */
  tellNews: () => string;
}

/**
 * Messages as an agent takes them at one go: first pictures and files, then all words as one text. Agents know a command
 * only at the beginning of the last words, and take everything behind it as meant for the command.
 */
export function arrangePrompt(
  prompts: readonly Prompt[],
  { reader, skills, commands, tellNews }: PromptSurroundings,
): ContentBlock[] {
  const findSkill = (name?: string) =>
    commands.some((command) => command.name === name) ? undefined : skills.find((skill) => skill.name === name);
  const isCommand = (prompt: Prompt) => {
    const name = readCommand(prompt);
    return name !== undefined && !findSkill(name);
  };
  const ordered = prompts.toSorted((one, other) => Number(isCommand(other)) - Number(isCommand(one)));
  const blocks = ordered.flatMap((prompt) => {
    const skill = findSkill(readCommand(prompt));
    return describePrompt(skill ? followSkill(prompt, skill) : prompt, reader);
  });
  const words = blocks.flatMap((block) => (block.type === "text" ? block.text : []));
  const news = ordered.some(isCommand) ? "" : tellNews();
  const text = [...words, news].filter(Boolean).join("\n\n");
  return [...blocks.filter(({ type }) => type !== "text"), ...(text ? [{ type: "text" as const, text }] : [])];
}

/** The agent can't look up a skill of the host's by its name, so that its text goes along. */
function followSkill(prompt: Prompt, { name, steps }: InstalledSkill): Prompt {
  const wish = prompt.text
    .trimStart()
    .slice(name.length + 1)
    .trim();
  const task = wish ? `${wish}\n\nFollow` : "Follow";
  return { ...prompt, text: `${task} the skill "${name}":\n\n${steps}` };
}

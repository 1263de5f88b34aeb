import type { TextKey } from "@/i18n/i18n";
import type { AgentCommand } from "@/protocol/provider-messages";

/** A command of the app's own. */
export interface ClientSlashCommand {
  name: string;
  /** Other words by which it is found. They don't run it, since an agent may know them as commands of its own. */
  aliases?: readonly string[];
  argumentHint: string;
  descriptionKey: TextKey;
  /** It runs as soon as it is chosen, and no agent hears of it. */
  execution: "immediate";
  kind: "archive-agent" | "replace-agent-with-draft";
}

/** Both archive the agent. They have no aliases: agents know "/new" or "/restart" as commands of their own. */
export const CLIENT_SLASH_COMMANDS: readonly ClientSlashCommand[] = [
  {
    name: "fresh",
    argumentHint: "",
    descriptionKey: "composer.clientCommands.freshDraft",
    execution: "immediate",
    kind: "replace-agent-with-draft",
  },
  {
    name: "archive",
    argumentHint: "",
    descriptionKey: "composer.clientCommands.archiveAgent",
    execution: "immediate",
    kind: "archive-agent",
  },
];

/** A plugin's command, as one composer may run it. */
export interface ComposerPluginSlashCommand {
  pluginId: string;
  name: string;
  description: string;
  argumentHint: string;
  run: (args: string) => Promise<void>;
}

interface SlashCommandSources {
  builtIn: readonly ClientSlashCommand[];
  plugins: readonly ComposerPluginSlashCommand[];
  provider: readonly AgentCommand[];
  /** Told of each plugin's command whose name is taken, and by whom. */
  onPluginCollision: (command: ComposerPluginSlashCommand, source: "built-in" | "plugin" | "provider") => void;
}

export type MergedSlashCommand =
  | { source: "built-in"; command: ClientSlashCommand }
  | { source: "plugin"; command: ComposerPluginSlashCommand }
  | { source: "provider"; command: AgentCommand };

/**
 * All commands under names of their own. The agent's come first, since the first one is chosen with a single key, and no
 * one should archive an agent by that.
 */
export function mergeSlashCommandSources(sources: SlashCommandSources): MergedSlashCommand[] {
  const { builtIn, plugins, provider, onPluginCollision } = sources;
  const takenBy = new Map<string, "built-in" | "plugin" | "provider">();
  for (const { name } of builtIn) takenBy.set(name, "built-in");
  const agents = provider.filter(({ name }) => {
    if (takenBy.has(name)) return false;
    takenBy.set(name, "provider");
    return true;
  });
  const others = plugins.filter((command) => {
    const source = takenBy.get(command.name);
    if (source) onPluginCollision(command, source);
    else takenBy.set(command.name, "plugin");
    return !source;
  });
  return [
    ...agents.map((command) => ({ source: "provider" as const, command })),
    ...others.map((command) => ({ source: "plugin" as const, command })),
    ...builtIn.map((command) => ({ source: "built-in" as const, command })),
  ];
}

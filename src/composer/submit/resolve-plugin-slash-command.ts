import type { AgentCommand } from "@/protocol/provider-messages";
import { listSlashCommandEntries } from "../autocomplete/command-options";
import type { ComposerPluginSlashCommand } from "../autocomplete/slash-commands";

interface Typed {
  text: string;
  hasAttachments: boolean;
  plugins: readonly ComposerPluginSlashCommand[];
  /**
   * The agent's own commands, which are not known before a command has been typed. So a command that is pasted before
   * that counts as the plugin's, even if the agent has one of that name.
   */
  provider: readonly AgentCommand[] | undefined;
  hasClientCommands: boolean;
}

/**
 * The plugin's command that a message begins with, and what follows it. Only one that the list offers as a plugin's: a
 * name that the agent knows is the agent's.
 */
export function resolvePluginClientSlashCommand({
  text,
  hasAttachments,
  plugins,
  provider = [],
  hasClientCommands,
}: Typed): { command: ComposerPluginSlashCommand; args: string } | undefined {
  const [, name, args = ""] = /^\/(\S+)(?:\s+([\s\S]*))?$/.exec(text.trim()) ?? [];
  if (hasAttachments || !plugins.some((command) => command.name === name)) return undefined;
  for (const entry of listSlashCommandEntries({ provider, plugins, hasClientCommands })) {
    if (entry.source === "plugin" && entry.command.name === name) return { command: entry.command, args };
  }
  return undefined;
}

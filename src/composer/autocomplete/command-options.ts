/*
 * Turns the commands of the app, of plugins and of the agent into rows for the completion list.
 * `listSlashCommandEntries` merges them so that each name occurs once;
 * `buildCommandAutocompleteOptions` then narrows them by position, ranks them by the query, orders
 * them for display and maps them to options. Nothing is kept between calls.
 */
import type { TFunction } from "i18next";
import { rankMatches, scoreTextFields } from "@/base/fuzzy-match";
import type { AgentCommand } from "@/protocol/provider-messages";
import { orderAutocompleteOptions, type AutocompleteOption } from "@/ui/autocomplete/autocomplete-option";
import {
  CLIENT_SLASH_COMMANDS,
  mergeSlashCommandSources,
  type ClientSlashCommand,
  type ComposerPluginSlashCommand,
} from "./slash-commands";
import type { ActiveFileMention, ActiveSlashCommand } from "./typed-references";

export type SlashCommandEntry =
  | { source: "client"; command: ClientSlashCommand }
  | { source: "plugin"; command: ComposerPluginSlashCommand }
  | { source: "provider"; command: AgentCommand };

/**
 * `type` tells what else a row carries. One from the provider has no command with it, so only the
 * row's own fields are there to act on.
 */
export type AgentAutocompleteOption = AutocompleteOption &
  (
    | { type: "client_command"; command: ClientSlashCommand }
    | { type: "plugin_command"; command: ComposerPluginSlashCommand }
    | { type: "provider_command" }
    | { type: "workspace_entry"; entryPath: string; mention: ActiveFileMention }
  );

interface CommandSources {
  provider: readonly AgentCommand[];
  plugins: readonly ComposerPluginSlashCommand[];
  /** Not for an agent that is yet to be made: these names are free for its own commands then. */
  hasClientCommands: boolean;
}

/** What can stand at the start of a message. */
export function listSlashCommandEntries({ provider, plugins, hasClientCommands }: CommandSources): SlashCommandEntry[] {
  // With no built-in commands their names are not reserved, so a draft's agent can offer an
  // `archive` of its own.
  const merged = mergeSlashCommandSources({
    builtIn: hasClientCommands ? CLIENT_SLASH_COMMANDS : [],
    plugins,
    provider,
    // Runs at every merge, so a clash is logged again whenever the entries are listed anew.
    onPluginCollision: ({ name, pluginId }, source) =>
      console.warn(`[Plugins] Client slash command /${name} from ${pluginId} ignored; ${source} command wins`),
  });
  return merged.map((entry) => (entry.source === "built-in" ? { source: "client", command: entry.command } : entry));
}

/** What makes sense in the middle of a message. */
export function filterInlineSkillCommandEntries(entries: readonly SlashCommandEntry[]): SlashCommandEntry[] {
  // The source is checked first because the app's commands have a `kind` too, with other values,
  // and those of plugins have none.
  return entries.filter(({ source, command }) => source === "provider" && command.kind === "skill");
}

/** The best match first. */
export function filterAndRankCommandAutocompleteEntries(
  entries: readonly SlashCommandEntry[],
  query: string,
): SlashCommandEntry[] {
  const wanted = query.trim();
  // Without a query the merged order stays, in which the agent's commands come first.
  if (!wanted) return [...entries];
  return rankMatches(
    entries,
    (entry) => {
      // Aliases only help to find a command; its row still shows the real name.
      const aliases = entry.source === "client" ? (entry.command.aliases ?? []) : [];
      return scoreTextFields(wanted, [entry.command.name, ...aliases]);
    },
    (one, other) => one.command.name.localeCompare(other.command.name),
  );
}

export function mapCommandToOption(entry: SlashCommandEntry, t: TFunction): AgentAutocompleteOption {
  const { name, argumentHint } = entry.command;
  // The bare name will do as `id`, since merging leaves each name once. An empty hint becomes
  // undefined, so the row has no detail.
  const row = { id: name, label: `/${name}`, detail: argumentHint || undefined, kind: "command" as const };
  switch (entry.source) {
    case "client":
      // Only the app's commands hold a text key to translate; the others bring their description
      // as finished text.
      return { ...row, type: "client_command", description: t(entry.command.descriptionKey), command: entry.command };
    case "plugin":
      return { ...row, type: "plugin_command", description: entry.command.description, command: entry.command };
    case "provider":
      return { ...row, type: "provider_command", description: entry.command.description };
  }
}

/** The rows for a command that is being typed. `entries` are all that can stand at the start. */
export function buildCommandAutocompleteOptions(
  entries: readonly SlashCommandEntry[],
  { position, query }: ActiveSlashCommand,
  t: TFunction,
): AgentAutocompleteOption[] {
  const candidates = position === "inline" ? filterInlineSkillCommandEntries(entries) : entries;
  const ranked = filterAndRankCommandAutocompleteEntries(candidates, query);
  // Ranking puts the best match first, but on screen it is the last row: "fi" ranks fix before
  // prefix and is shown as `/prefix`, `/fix`. Ordering must therefore come after ranking.
  return orderAutocompleteOptions(ranked).map((entry) => mapCommandToOption(entry, t));
}

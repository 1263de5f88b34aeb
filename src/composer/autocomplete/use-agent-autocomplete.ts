import { useMemo, useState } from "react";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { scorePathMatch } from "@/base/fuzzy-match";
import type { DraftCommandConfig } from "@/protocol/provider-messages";
import { findAgent } from "@/session/session-selectors";
import { useSessionStore } from "@/session/use-session-store";
import { orderAutocompleteOptions } from "@/ui/autocomplete/autocomplete-option";
import { useAutocomplete } from "@/ui/autocomplete/use-autocomplete";
import type { TextSelection } from "@/ui/text-input/editing-text-input-props";
import type { ComposerInputSnapshot, ComposerKeyPress } from "../message-input/composer-input-snapshot";
import {
  buildCommandAutocompleteOptions,
  listSlashCommandEntries,
  type AgentAutocompleteOption,
} from "./command-options";
import type { ClientSlashCommand, ComposerPluginSlashCommand } from "./slash-commands";
import {
  applyFileMentionReplacement,
  applySlashCommandReplacement,
  findActiveFileMention,
  findActiveSlashCommand,
  type ActiveFileMention,
} from "./typed-references";
import { useAgentCommandsQuery } from "./use-agent-commands-query";
import { useWorkspaceEntries, type WorkspaceEntrySuggestion } from "./use-workspace-entries";

export interface AgentAutocompleteParams {
  userInput: string;
  /** Of the caret. */
  cursorIndex: number;
  /** Puts another text into the composer, with the caret where a person would go on. */
  setUserInput: (text: string, selection?: TextSelection) => void;
  serverId: string;
  /** For a draft, the draft's id. */
  agentId: string;
  draftConfig?: DraftCommandConfig | undefined;
  /** Where files are searched for as long as there is neither an agent nor what one would run on. */
  cwd?: string;
  /** The text was changed: the composer takes the focus. */
  onAutocompleteApplied?: (() => void) | undefined;
  onClientSlashCommand?: ((command: ClientSlashCommand) => void) | undefined;
  /** Not while something is attached: to run a command would lose it. */
  canExecuteClientSlashCommand: boolean;
  pluginClientSlashCommands?: readonly ComposerPluginSlashCommand[];
}

const NO_PLUGINS: readonly ComposerPluginSlashCommand[] = [];

/** What completes the command or the file that is being typed at the caret. */
export function useAgentAutocomplete(params: AgentAutocompleteParams) {
  const { userInput, cursorIndex, serverId, agentId, pluginClientSlashCommands: plugins = NO_PLUGINS } = params;
  const { t } = useTranslation();
  const draftConfig = useMemo(() => normalizeDraftCommandConfig(params.draftConfig), [params.draftConfig]);
  const isDraft = draftConfig !== undefined;
  const agent = useSessionStore(({ sessions }) => findAgent(sessions.get(serverId), agentId));
  const { cwd: composerCwd = "" } = params;
  const cwd = (draftConfig ?? agent)?.cwd.trim() ?? composerCwd.trim();

  const typed = { text: userInput, cursorIndex };
  const mention = findActiveFileMention(typed);
  const command = mention ? null : findActiveSlashCommand(typed);
  const query = mention?.query ?? command?.query ?? "";

  /** Where the "@" or "/" stands whose list the person has closed. */
  const [closedAt, setClosedAt] = useState<number | null>(null);
  const start = (mention ?? command)?.start ?? null;
  if (closedAt !== null && closedAt !== start) setClosedAt(null);
  const isClosed = start !== null && closedAt === start;

  // Before a model is chosen, a new agent has no commands, and its host has never heard of it.
  const canLoadCommands = command !== null && serverId !== "" && (isDraft || agent !== undefined);
  const commands = useAgentCommandsQuery({ serverId, agentId, draftConfig, enabled: canLoadCommands });
  const found = useWorkspaceEntries({ serverId, cwd, query: mention?.query ?? "", enabled: mention !== null });

  const provider = commands.commands;
  const hasClientCommands = !isDraft && params.onClientSlashCommand !== undefined;
  const entries = useMemo(
    () => (canLoadCommands ? listSlashCommandEntries({ provider, plugins, hasClientCommands }) : []),
    [canLoadCommands, provider, plugins, hasClientCommands],
  );
  const commandError = commands.isError
    ? toErrorMessage(commands.error) || t("agentAutocomplete.failedToLoad")
    : undefined;
  const errorMessage = mention ? found.errorMessage : command ? commandError : undefined;
  const isVisible = !isClosed && (mention ? Boolean(serverId && cwd) : canLoadCommands && !commands.isLoading);
  // What an error hides must not be chosen with a key.
  const options =
    errorMessage || !isVisible
      ? []
      : mention
        ? buildEntryOptions(found.entries, mention)
        : command
          ? buildCommandAutocompleteOptions(entries, command, t)
          : [];

  function replace(text: string, caretFromEnd: number) {
    const caret = text.length - caretFromEnd;
    params.setUserInput(text, { start: caret, end: caret });
    params.onAutocompleteApplied?.();
  }

  /**
   * Someone who types on and presses Enter before the host has searched for the new text does not mean a row that no
   * longer fits it. The first row that fits is chosen. Without one nothing is, and the next Enter finds the new rows.
   */
  function chooseEntry(selected: string, typedQuery: string): string | undefined {
    if (found.isUpToDate && typedQuery === query) return selected;
    const paths = [selected, ...found.entries.map(({ path }) => path)];
    return paths.find((path) => scorePathMatch(typedQuery, path));
  }

  /** Goes by what stands in the field right now, which may be ahead of what was last drawn. */
  function onSelectOption(option: AgentAutocompleteOption, input?: ComposerInputSnapshot, isByKey = false) {
    const current = input ? { text: input.text, cursorIndex: input.selection.start } : typed;
    const { text } = current;
    if (option.type === "workspace_entry") {
      const active = findActiveFileMention(current);
      const relativePath = active && (isByKey ? chooseEntry(option.entryPath, active.query) : option.entryPath);
      if (!active || !relativePath) return;
      const next = applyFileMentionReplacement({ text, mention: active, relativePath });
      return replace(next, text.length - active.end);
    }
    const active = findActiveSlashCommand(current);
    if (input && !active) return;
    const isImmediate = option.type === "client_command" && option.command.execution === "immediate";
    // The field is emptied for it, so nothing may stand behind the command.
    const isAlone = text.slice(current.cursorIndex).trim() === "";
    // The list also offers commands that merely contain the typed letters. Someone who presses Enter may have meant
    // another one, so such a command is only written out and does not run yet.
    const isMeant = !isByKey || option.id.startsWith(active?.query.toLowerCase() ?? "");
    if (isImmediate && isAlone && isMeant && params.canExecuteClientSlashCommand && params.onClientSlashCommand)
      return params.onClientSlashCommand(option.command);
    if (!active) return replace(`/${option.id} `, 0);
    replace(applySlashCommandReplacement({ text, command: active, commandName: option.id }), text.length - active.end);
  }

  const list = useAutocomplete<AgentAutocompleteOption, ComposerKeyPress>({
    isVisible,
    options,
    query,
    onSelectOption: (option, { input }) => onSelectOption(option, input, true),
    // A command that is only begun goes with its list. What was written behind it stays.
    onEscape: () => {
      const isAlone = userInput.slice(cursorIndex).trim() === "";
      if (command?.position === "start" && options.length > 0 && isAlone) params.setUserInput("");
      else setClosedAt(start);
    },
  });

  /** Answers true when the key was for the list, which may still be open for a name that is complete by now. */
  function onKeyPress(event: ComposerKeyPress): boolean {
    const { text, selection } = event.input;
    const current = { text, cursorIndex: selection.start };
    const activeCommand = findActiveSlashCommand(current);
    if (!activeCommand && !findActiveFileMention(current)) return false;
    const isChoosing = event.key === "Enter" || event.key === "Tab";
    const isAhead = activeCommand !== null && command !== null && activeCommand.query !== command.query;
    if (!isChoosing || !isAhead || options.length === 0) return list.onKeyPress(event);
    // Quick typing is ahead of the list, whose row was the best for fewer letters.
    const best = buildCommandAutocompleteOptions(entries, activeCommand, t).at(-1);
    if (!best) return false;
    event.preventDefault();
    onSelectOption(best, event.input, true);
    return true;
  }

  return {
    isVisible,
    options,
    selectedIndex: list.selectedIndex,
    isLoading: mention !== null && found.isLoading && found.entries.length === 0,
    errorMessage,
    loadingText: t(mention ? "agentAutocomplete.searchingWorkspace" : "agentAutocomplete.loadingCommands"),
    emptyText: t(mention ? "agentAutocomplete.noFiles" : "agentAutocomplete.noCommands"),
    onSelectOption,
    onKeyPress,
  };
}

function buildEntryOptions(
  entries: readonly WorkspaceEntrySuggestion[],
  mention: ActiveFileMention,
): AgentAutocompleteOption[] {
  return orderAutocompleteOptions(entries).map(({ path, kind }) => ({
    type: "workspace_entry",
    id: `${kind}:${path}`,
    label: path,
    kind,
    entryPath: path,
    mention,
  }));
}

/** Without a folder there is nothing yet that commands could be listed for. */
export function normalizeDraftCommandConfig(config: DraftCommandConfig | undefined): DraftCommandConfig | undefined {
  const cwd = config?.cwd.trim();
  if (!config || !cwd) return undefined;
  const { provider, featureValues } = config;
  const texts = { modeId: config.modeId, model: config.model, thinkingOptionId: config.thinkingOptionId };
  const given = Object.entries(texts).flatMap(([key, text]) => (text?.trim() ? [[key, text.trim()]] : []));
  const hasFeatures = featureValues && Object.keys(featureValues).length > 0;
  return { provider, cwd, ...Object.fromEntries(given), ...(hasFeatures && { featureValues }) };
}

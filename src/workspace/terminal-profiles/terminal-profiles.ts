import { KNOWN_PROVIDER_ICON_NAMES } from "@/providers/icons/provider-icon-names";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { getCommandBaseName, hasPositionalArg } from "./command-line";

/** Stands for what the person has typed, wherever it is in a profile's command line. */
export const PROMPT_SENTINEL = "{{{prompt}}}";

const agentProfile = (id: string, name: string, arg = PROMPT_SENTINEL) => ({
  id,
  name,
  command: id,
  args: [arg],
  icon: id,
});

/** What a host offers that has no list of its own. */
export const DEFAULT_TERMINAL_PROFILES: readonly TerminalProfile[] = [
  agentProfile("claude", "Claude Code"),
  agentProfile("codex", "Codex"),
  agentProfile("opencode", "OpenCode", `--prompt=${PROMPT_SENTINEL}`),
  agentProfile("pi", "Pi"),
];

const PROMPT_ARGS_BY_COMMAND = new Map(
  DEFAULT_TERMINAL_PROFILES.map(({ command, args = [] }) => [
    getCommandBaseName(command),
    args.filter((arg) => arg.includes(PROMPT_SENTINEL)),
  ]),
);

const TERMINAL_PROFILE_ICON_GUESSES = new Map([
  ...KNOWN_PROVIDER_ICON_NAMES.map((name) => [name, name] as const),
  ["cursor-agent", "cursor"],
]);

/** A program with its arguments, which a host starts without a shell. */
export interface ResolvedTerminalCommand {
  command: string;
  args: string[];
}

export interface TerminalProfileLaunch extends ResolvedTerminalCommand {
  /** Of the profile, and so of the terminal. */
  name: string;
}

export function profileTakesPrompt({ command, args = [] }: TerminalProfile): boolean {
  return [command, ...args].some((part) => part.includes(PROMPT_SENTINEL));
}

/** The prompt alone, or as the value of an option. */
function isPromptOnly(arg: string): boolean {
  const equals = arg.indexOf("=");
  return arg === PROMPT_SENTINEL || (equals > 0 && arg.slice(equals + 1) === PROMPT_SENTINEL);
}

/** Without a prompt, what was there for the prompt alone falls away. */
export function substitutePrompt({ command, args = [] }: TerminalProfile, prompt: string): ResolvedTerminalCommand {
  const fill = (part: string) => part.split(PROMPT_SENTINEL).join(prompt);
  return { command: fill(command), args: args.filter((arg) => prompt !== "" || !isPromptOnly(arg)).map(fill) };
}

export function resolveTerminalProfileLaunch(profile: TerminalProfile, prompt: string): TerminalProfileLaunch {
  return { name: profile.name, ...substitutePrompt(profile, prompt) };
}

/** For showing only: nothing in it is quoted. */
export function formatResolvedCommand({ command, args }: ResolvedTerminalCommand): string {
  return [command, ...args].join(" ");
}

export function guessTerminalProfileIcon(command: string): string | undefined {
  return TERMINAL_PROFILE_ICON_GUESSES.get(getCommandBaseName(command));
}

export function getTerminalProfileIcon({ icon, command }: TerminalProfile): string | undefined {
  return icon ?? guessTerminalProfileIcon(command);
}

/** A profile of the person's own that starts a known agent takes a prompt as the agent's built-in profile does. */
function adoptPromptSentinel(profile: TerminalProfile): TerminalProfile {
  const { command, args = [] } = profile;
  const baseName = getCommandBaseName(command);
  const promptArgs = PROMPT_ARGS_BY_COMMAND.get(baseName);
  if (!promptArgs || profileTakesPrompt(profile) || hasPositionalArg(baseName, args)) return profile;
  return { ...profile, args: [...args, ...promptArgs] };
}

/** The profiles to offer. A list of the host's own, even an empty one, takes the place of the built-in ones. */
export function resolveTerminalProfiles(
  configured: readonly TerminalProfile[] | undefined,
): readonly TerminalProfile[] {
  return configured?.map(adoptPromptSentinel) ?? DEFAULT_TERMINAL_PROFILES;
}

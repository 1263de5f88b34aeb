import type { TerminalProfile } from "@/protocol/terminal-records";
import type { FormPreferences } from "@/providers/form/form-preferences";
import {
  formatResolvedCommand,
  profileTakesPrompt,
  substitutePrompt,
} from "@/workspace/terminal-profiles/terminal-profiles";

/** What a new workspace starts with. */
export type LaunchTarget = NonNullable<FormPreferences["launchTarget"]>;

export const CHAT_LAUNCH_TARGET: LaunchTarget = { kind: "chat" };
/** A plain shell. */
export const BLANK_TERMINAL_PROFILE_ID = "blank";

export const terminalLaunchTarget = (profileId: string): LaunchTarget => ({ kind: "terminal", profileId });

export function isBlankTerminalTarget(target: LaunchTarget): boolean {
  return target.kind === "terminal" && target.profileId === BLANK_TERMINAL_PROFILE_ID;
}

export function resolveLaunchProfile(
  target: LaunchTarget,
  profiles: readonly TerminalProfile[],
): TerminalProfile | null {
  if (target.kind === "chat" || isBlankTerminalTarget(target)) return null;
  return profiles.find(({ id }) => id === target.profileId) ?? null;
}

/** A profile that the host does not have gives way to the chat. */
export function resolveLaunchTarget(
  target: LaunchTarget | undefined,
  profiles: readonly TerminalProfile[],
): LaunchTarget {
  if (!target) return CHAT_LAUNCH_TARGET;
  return isBlankTerminalTarget(target) || resolveLaunchProfile(target, profiles) ? target : CHAT_LAUNCH_TARGET;
}

/** Changes with the target: the message box then shows another text, and takes the focus. */
export function launchKey(target: LaunchTarget): string {
  return target.kind === "chat" ? "chat" : `terminal:${target.profileId}`;
}

/** The command line of a profile that takes no prompt, to be read only; null where the person types. */
export function describeFixedCommand(profile: TerminalProfile | null): string | null {
  return profile && !profileTakesPrompt(profile) ? formatResolvedCommand(substitutePrompt(profile, "")) : null;
}

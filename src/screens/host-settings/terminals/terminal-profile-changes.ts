import { moveById, removeById } from "@/base/keyed-list";
import type { TerminalProfile } from "@/protocol/terminal-records";

/** A profile as it is typed. */
export interface TerminalProfileDraft {
  name: string;
  command: string;
  /** The arguments with blanks between them; null until they are changed, since some may hold a blank themselves. */
  args: string | null;
}

/** Gives the next list; the very same one where nothing is to change. */
export type TerminalProfilesChange = (profiles: readonly TerminalProfile[]) => readonly TerminalProfile[];

export function generateProfileId(): string {
  return `profile_${Date.now().toString(36)}_${Math.random().toString(36).slice(2)}`;
}

export function parseArgsString(text: string): string[] | undefined {
  return text.match(/\S+/g) ?? undefined;
}

function fill({ args: before, ...profile }: TerminalProfile, { name, command, args: text }: TerminalProfileDraft) {
  const args = text === null ? before : parseArgsString(text);
  return { ...profile, name, command, ...(args && { args }) };
}

/** Once for each id: the host may have it already, although its answer got lost. */
export const addTerminalProfile =
  (id: string, draft: TerminalProfileDraft): TerminalProfilesChange =>
  (profiles) => {
    const added = fill({ id, name: "", command: "" }, draft);
    return profiles.some((profile) => profile.id === id)
      ? profiles.map((profile) => (profile.id === id ? added : profile))
      : [...profiles, added];
  };

export const editTerminalProfile =
  (id: string, draft: TerminalProfileDraft): TerminalProfilesChange =>
  (profiles) =>
    profiles.some((profile) => profile.id === id)
      ? profiles.map((profile) => (profile.id === id ? fill(profile, draft) : profile))
      : profiles;

export const removeTerminalProfile =
  (id: string): TerminalProfilesChange =>
  (profiles) =>
    removeById(profiles, id);

export const moveTerminalProfile =
  (id: string, delta: -1 | 1): TerminalProfilesChange =>
  (profiles) =>
    moveById(profiles, id, delta);

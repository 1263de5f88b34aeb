import type { ComponentType } from "react";
import { shallow } from "zustand/shallow";
import { Listeners } from "@/base/listeners";
import type { ShortcutDisplayChord } from "../keyboard/format-shortcut";

/** Drawn in a colour of its own. */
export type CommandCenterIcon = ComponentType<{ size: number }>;

interface ActionPresentation {
  kind: "action";
  title: string;
  subtitle?: string;
  /** The title of the whole group; the group's first entry gives it. */
  sectionTitle?: string;
  icon?: CommandCenterIcon;
  shortcutKeys?: ShortcutDisplayChord;
}

/** One of several values of something. */
interface ChoicePresentation {
  kind: "choice";
  /** From the general to the particular. The last text is the choice itself. */
  path: readonly string[];
  icon?: CommandCenterIcon;
  /** Whether this is the value in effect. */
  selected: boolean;
  testId?: string;
}

/** Something that a person can find in the command center and run. */
export interface CommandCenterContribution {
  /** Unique within its source. Readers of the registry see it with the source's id and a colon before it. */
  id: string;
  /** Entries of one group stand together. */
  group: string;
  /** Groups with a lower number come first. */
  groupRank: number;
  /** Within the group, lower numbers come first. */
  rank: number;
  /** Found by these words too, which are never shown. */
  keywords: readonly string[];
  /** "query": listed only once something has been typed. */
  visibility: "always" | "query";
  run: () => void;
  presentation: ActionPresentation | ChoicePresentation;
}

/** The contributor of a list. Two owners with the same source id are told apart by their identity. */
export interface CommandCenterOwner {
  sourceId: string;
}

interface Registration {
  owner: CommandCenterOwner;
  contributions: readonly CommandCenterContribution[];
}

export interface CommandCenterSnapshot {
  /** The contributions of all sources, in the order in which they are shown. */
  contributions: readonly CommandCenterContribution[];
}

export interface CommandCenterRegistry {
  /**
   * Puts the list in place of all that the source had, even from another owner. Throws when an id is there twice, and
   * then changes nothing.
   */
  replace: (registration: Registration) => void;
  /** Takes the owner's list away, unless another owner has replaced it by now. */
  remove: (owner: CommandCenterOwner) => void;
  /** Gives back what ends it. */
  subscribe: (listener: () => void) => () => void;
  getSnapshot: () => CommandCenterSnapshot;
}

const nothing: CommandCenterSnapshot = { contributions: [] };

export function createCommandCenterRegistry(): CommandCenterRegistry {
  const listeners = new Listeners();
  let registrations: ReadonlyMap<string, Registration> = new Map();
  let snapshot = nothing;

  function publish(next: ReadonlyMap<string, Registration>): void {
    const contributions = mergeContributions(next.values());
    registrations = next;
    if (contributions.length === 0 && snapshot === nothing) return;
    snapshot = contributions.length === 0 ? nothing : { contributions };
    listeners.call();
  }

  return {
    replace(registration) {
      const { sourceId } = registration.owner;
      const known = registrations.get(sourceId);
      if (known?.owner === registration.owner && shallow(known.contributions, registration.contributions)) return;
      publish(new Map(registrations).set(sourceId, registration));
    },
    remove(owner) {
      if (registrations.get(owner.sourceId)?.owner !== owner) return;
      publish(new Map([...registrations].filter(([sourceId]) => sourceId !== owner.sourceId)));
    },
    subscribe: (listener) => listeners.add(listener),
    getSnapshot: () => snapshot,
  };
}

function mergeContributions(registrations: Iterable<Registration>): CommandCenterContribution[] {
  const merged = new Map<string, CommandCenterContribution>();
  for (const { owner, contributions } of registrations)
    for (const contribution of contributions) {
      const id = `${owner.sourceId}:${contribution.id}`;
      if (merged.has(id)) throw new Error(`Duplicate Command Center contribution id: ${id}`);
      merged.set(id, { ...contribution, id });
    }
  return [...merged.values()].toSorted(
    (one, other) =>
      one.groupRank - other.groupRank ||
      one.group.localeCompare(other.group) ||
      one.rank - other.rank ||
      one.id.localeCompare(other.id),
  );
}

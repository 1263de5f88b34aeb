import { createStore } from "zustand/vanilla";
import { withEntry } from "@/session/preserve-identity";

/** One panel on screen. */
export interface PanelInstance {
  serverId: string;
  workspaceId: string;
  tabId: string;
}

/** What the rest of a workspace has to know of an open panel. */
export interface PanelInstanceAttributes {
  /** The panel holds changes that are not saved. */
  modified: boolean;
  /** Holds back a save that is about to happen, while the person is asked. Gives back what lets it go on. */
  suspendPendingSave?: () => (() => void) | undefined;
  /** Saves at once. Resolves when that has ended, whether it has worked or not. */
  save?: () => Promise<void>;
}

const unmodified: PanelInstanceAttributes = { modified: false };

/** The panels with unsaved changes, by instance key. All others have nothing to tell. */
export const modifiedPanels = createStore<ReadonlyMap<string, PanelInstanceAttributes>>(() => new Map());

export function buildPanelInstanceKey({ serverId, workspaceId, tabId }: PanelInstance): string {
  return `${serverId}:${workspaceId}:${tabId}`;
}

export function getPanelInstanceAttributes(instance: PanelInstance): PanelInstanceAttributes {
  return modifiedPanels.getState().get(buildPanelInstanceKey(instance)) ?? unmodified;
}

/** For what is about to work with the files of a host: what has been typed into them should be there. */
export async function saveModifiedPanels(serverId: string): Promise<void> {
  const panels = [...modifiedPanels.getState()].filter(([key]) => key.startsWith(`${serverId}:`));
  await Promise.all(panels.map(async ([, { save }]) => save?.()));
}

/** Called for a panel that can hold unsaved changes, also while it is not on screen. */
export function setPanelInstanceAttributes(instance: PanelInstance, attributes: PanelInstanceAttributes): void {
  const known = getPanelInstanceAttributes(instance);
  const { modified, suspendPendingSave } = attributes;
  if (known.modified === modified && (!modified || known.suspendPendingSave === suspendPendingSave)) return;
  modifiedPanels.setState(
    (panels) => withEntry(panels, buildPanelInstanceKey(instance), modified ? attributes : undefined),
    true,
  );
}

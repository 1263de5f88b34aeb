import { createStore } from "zustand/vanilla";

/** Which agent each workspace shows, by workspace key: the whole layout, until workspaces have tabs and panes. */
export const shownAgents = createStore<ReadonlyMap<string, string>>(() => new Map());

export function showAgent(workspaceKey: string, agentId: string): void {
  shownAgents.setState((shown) => new Map(shown).set(workspaceKey, agentId), true);
}

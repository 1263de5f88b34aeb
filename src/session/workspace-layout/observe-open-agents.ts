/*
 * Gathers the agent ids from the tabs of the layouts whose key belongs to one host and hands them
 * to a listener as one flat list. An agent open in two tabs is listed twice.
 */
import { findServerIdOfWorkspaceKey } from "../workspace-identity.ts";
import { getWorkspaceLayoutStore } from "./get-layout-store.ts";
import { collectAllTabs, type WorkspaceLayout } from "./layout.ts";

/**
 * Keyed by the layout object, which holds because an edit makes a new layout and never changes the
 * old one.
 */
const known = new WeakMap<WorkspaceLayout, readonly string[]>();

function listAgentIds(layout: WorkspaceLayout): readonly string[] {
  const ids =
    known.get(layout) ??
    collectAllTabs(layout.root).flatMap(({ target }) => (target.kind === "agent" ? target.agentId : []));
  known.set(layout, ids);
  return ids;
}

/** Tells which agents of a host have tabs: at once, and after every change. Gives back what ends it. */
export function observeOpenWorkspaceAgentIds(serverId: string, listener: (agentIds: string[]) => void): () => void {
  const store = getWorkspaceLayoutStore();
  const tell = () =>
    listener(
      Object.entries(store.getState().layoutByWorkspace).flatMap(([key, layout]) =>
        findServerIdOfWorkspaceKey(key, [serverId]) ? listAgentIds(layout) : [],
      ),
    );
  tell();
  return store.subscribe((state, previous) => {
    // Compared by reference, so a changed layout is only noticed when the whole record is
    // replaced.
    if (state.layoutByWorkspace !== previous.layoutByWorkspace) tell();
  });
}

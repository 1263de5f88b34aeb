import { initialExplorerState, type ExplorerState } from "@/session/explorer-state";
import { sessionStore, type SessionStoreState } from "@/session/session-store";
import { useSessionStore } from "@/session/use-session-store";

/** Where the state of one tree lies. */
export interface ExplorerStatePlace {
  serverId: string;
  workspaceStateKey: string;
}

const findState = ({ sessions }: SessionStoreState, { serverId, workspaceStateKey }: ExplorerStatePlace) =>
  sessions.get(serverId)?.fileExplorer.get(workspaceStateKey) ?? initialExplorerState;

/** What is selected of the explorer's state, which all trees of a workspace share. */
export function useExplorerState<Slice>(place: ExplorerStatePlace, select: (state: ExplorerState) => Slice): Slice {
  return useSessionStore((sessions) => select(findState(sessions, place)));
}

/** The entry that the person is on now. */
export function getSelectedPath(place: ExplorerStatePlace): string | null {
  return findState(sessionStore.getState(), place).selectedEntryPath;
}

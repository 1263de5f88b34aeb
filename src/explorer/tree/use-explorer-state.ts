import { initialExplorerState, type ExplorerState } from "@/session/explorer-state";
import { useSessionStore } from "@/session/use-session-store";

/** Where the state of one tree lies. */
export interface ExplorerStatePlace {
  serverId: string;
  workspaceStateKey: string;
}

/** What is selected of the explorer's state, which all trees of a workspace share. */
export function useExplorerState<Slice>(
  { serverId, workspaceStateKey }: ExplorerStatePlace,
  select: (state: ExplorerState) => Slice,
): Slice {
  return useSessionStore(({ sessions }) =>
    select(sessions.get(serverId)?.fileExplorer.get(workspaceStateKey) ?? initialExplorerState),
  );
}

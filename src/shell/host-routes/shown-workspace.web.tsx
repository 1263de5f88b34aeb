import { use, useLayoutEffect } from "react";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { WorkspaceDeck, type WorkspaceDeckProps } from "./workspace-deck";
import { WorkspaceVisitsContext } from "./workspace-deck-holder";

/** Shows the workspace of the address for as long as it is mounted. */
export function ShownWorkspace({ recoveryRequested }: Pick<WorkspaceDeckProps, "recoveryRequested">) {
  const setVisits = use(WorkspaceVisitsContext);
  const selection = useActiveWorkspaceSelection();
  // Before the paint, so that nothing else is seen on the way.
  useLayoutEffect(() => {
    const visit = { Deck: WorkspaceDeck, selection, recoveryRequested };
    setVisits((before) => [...before, visit]);
    return () => setVisits((before) => before.filter((each) => each !== visit));
  }, [setVisits, selection, recoveryRequested]);
  return null;
}

import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { WorkspaceDeck, type WorkspaceDeckProps } from "./workspace-deck";

/** Shows the workspace of the address for as long as it is mounted. */
export function ShownWorkspace({ recoveryRequested }: Pick<WorkspaceDeckProps, "recoveryRequested">) {
  return <WorkspaceDeck selection={useActiveWorkspaceSelection()} recoveryRequested={recoveryRequested} />;
}

import type { ReactNode } from "react";
import { useActiveWorkspaceSelection } from "@/replica/workspace/go-to-workspace";
import { WorkspaceDeck, type WorkspaceDeckProps } from "./workspace-deck";

/** A phone keeps only the workspace on screen, so its deck can stand in the route, where one swipes back from it. */
export function WorkspaceDeckHolder({ children }: { children: ReactNode }) {
  return children;
}

/** Shows the workspace of the address for as long as it is mounted. */
export function ShownWorkspace({ recoveryRequested }: Pick<WorkspaceDeckProps, "recoveryRequested">) {
  return <WorkspaceDeck selection={useActiveWorkspaceSelection()} recoveryRequested={recoveryRequested} />;
}

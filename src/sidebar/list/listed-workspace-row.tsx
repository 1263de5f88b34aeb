import { memo } from "react";
import { useSidebarEntries } from "../model/sidebar-model-provider";
import { WorkspaceRow, type WorkspaceRowProps } from "../rows/workspace-row";

interface Props extends Omit<WorkspaceRowProps, "entry"> {
  workspaceKey: string;
}

/** A row follows its own workspace, so that the list around it stays as it is while agents are at work. */
export const ListedWorkspaceRow = memo(function ListedWorkspaceRow({ workspaceKey, ...row }: Props) {
  const entry = useSidebarEntries((entries) => entries.get(workspaceKey));
  return entry && <WorkspaceRow {...row} entry={entry} />;
});

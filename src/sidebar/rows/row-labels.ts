/*
 * Settles which name a workspace row shows and joins all that the row tells into one spoken line.
 * The title is the fallback of the branch name, and the host's name that of the title.
 */
import type { ClientSettings } from "@/ui/settings/client-settings";
import { STATUS_BUCKET_LABELS } from "../model/status-groups";
import type { SidebarWorkspaceEntry } from "../model/workspace-entry";

type Named = Pick<SidebarWorkspaceEntry, "name" | "title" | "currentBranch">;

/** What the person calls a workspace; without a title, what its host calls it. */
export function resolveWorkspaceTitle({ title, name }: Omit<Named, "currentBranch">): string {
  // Only a missing title falls back to the name; an empty one is kept.
  return title ?? name;
}

export function resolveSidebarWorkspacePrimaryLabel(
  workspace: Named,
  titleSource: ClientSettings["workspaceTitleSource"],
): string {
  // Here an empty branch name falls through to the title, as a missing one does.
  return (titleSource === "branch" && workspace.currentBranch) || resolveWorkspaceTitle(workspace);
}

interface SpokenRow {
  primaryLabel: string;
  statusBucket: SidebarWorkspaceEntry["statusBucket"];
  projectName: string | null;
  hostLabel: string | undefined;
  pullRequestLabel: string | null;
  checksLabel: string | null;
  labels: readonly string[];
  serviceLabel: string | null;
}

/** A row as one sentence, for screen readers. */
export function resolveSidebarWorkspaceAccessibilityLabel(row: SpokenRow): string {
  // A finished workspace says nothing of its status.
  const status = row.statusBucket === "done" ? null : STATUS_BUCKET_LABELS[row.statusBucket];
  const { projectName, primaryLabel, hostLabel, pullRequestLabel, checksLabel, serviceLabel, labels } = row;
  // Missing and empty parts drop out before joining, so no stray commas are read: project
  // "supper", label "main" and one tag "Urgent" on a finished row give "supper, main, Urgent".
  return [projectName, primaryLabel, hostLabel, pullRequestLabel, checksLabel, serviceLabel, ...labels, status]
    .filter(Boolean)
    .join(", ");
}

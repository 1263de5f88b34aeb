import type { WorkspaceDescriptor } from "@/session/workspace-descriptors";

export interface WorkspaceHeaderFields {
  title: string;
  /** The project. */
  subtitle: string;
  /** The workspace is not simply called as its project. */
  isSubtitleDistinct: boolean;
  isGitCheckout: boolean;
  /** Null outside of git, and on no branch. */
  currentBranchName: string | null;
}

type Named = Pick<WorkspaceDescriptor, "name" | "title" | "projectDisplayName" | "projectCustomName" | "gitRuntime">;

const normalize = (label: string) => label.trim().toLocaleLowerCase();

/** What a workspace's header says of it. */
export function deriveWorkspaceHeaderFields(workspace: Named): WorkspaceHeaderFields {
  const title = workspace.title ?? workspace.name;
  const subtitle = workspace.projectCustomName ?? workspace.projectDisplayName;
  const branch = workspace.gitRuntime?.currentBranch;
  return {
    title,
    subtitle,
    isSubtitleDistinct: normalize(title) !== normalize(subtitle) || normalize(title) === "",
    isGitCheckout: Boolean(workspace.gitRuntime),
    currentBranchName: (branch !== "HEAD" && branch?.trim()) || null,
  };
}

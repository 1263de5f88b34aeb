import {
  openTargetInFocusedPane,
  openWorkspacePullRequest,
  type PullRequestOpenLocation,
} from "@/panels/open-targets/open-workspace-target";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { buildWorkspaceTabPersistenceKey } from "@/session/workspace-identity";
import type { WorkspaceTabTarget } from "@/session/workspace-tabs/workspace-tab-target";

interface Place {
  serverId: string;
  workspaceId?: string | null | undefined;
  cwd: string;
  isMobile: boolean;
  pullRequestOpenLocation: PullRequestOpenLocation;
}

/** Where a view of changes leads. */
export function useDiffTabNavigation({ serverId, workspaceId, cwd, isMobile, pullRequestOpenLocation }: Place) {
  const workspaceKey = buildWorkspaceTabPersistenceKey({ serverId, workspaceId: workspaceId ?? cwd });
  function open(target: WorkspaceTabTarget): void {
    if (!workspaceKey) return;
    // The changes lie over the tabs there.
    if (isMobile) getPanelStore().getState().showMobileAgent();
    openTargetInFocusedPane(workspaceKey, target);
  }
  return {
    openDiff: () => !isMobile && open({ kind: "working_diff" }),
    openCommit: (sha: string) => open({ kind: "commit_diff", sha }),
    openPullRequest: () =>
      void openWorkspacePullRequest({
        isCompact: isMobile,
        workspaceKey,
        checkout: { serverId, cwd, isGit: true },
        destination: pullRequestOpenLocation,
      }),
  };
}

import { useQuery } from "@tanstack/react-query";
import { router } from "expo-router";
import { useEffect } from "react";
import { useTranslation } from "react-i18next";
import { useCanAskHost } from "@/host-runtime/use-host-query";
import { buildProjectSettingsRoute } from "@/navigation/settings-routes";
import { useActiveWorkspaceSelection } from "@/replica/opening-workspaces/last-workspace";
import { projectConfigQueryKey } from "@/replica/server-data/query-keys";
import { useWorkspaceFields } from "@/replica/workspace/use-workspaces";
import { requireClient } from "@/session/require-client";
import { getSidebarCalloutStore } from "@/ui/callouts/sidebar-callout-store";
import { shouldShowWorktreeSetupCallout, selectActiveGitWorkspaceProject } from "./worktree-setup-callout";

/** Has the sidebar say when nothing prepares the new worktrees of the project on screen. */
export function WorktreeSetupCalloutSource() {
  const { t } = useTranslation();
  const selection = useActiveWorkspaceSelection();
  const serverId = selection?.serverId ?? "";
  const project = useWorkspaceFields(serverId, selection?.workspaceId, selectActiveGitWorkspaceProject);
  const { projectId, repoRoot = "" } = project ?? {};
  const canAsk = useCanAskHost(serverId);
  const { data } = useQuery({
    queryKey: projectConfigQueryKey(serverId, repoRoot),
    queryFn: async () => requireClient(serverId).readProjectConfig(repoRoot),
    enabled: canAsk && repoRoot !== "",
    retry: false,
  });
  const isMissing = shouldShowWorktreeSetupCallout(data);

  useEffect(() => {
    if (!isMissing || projectId === undefined) return;
    const id = `worktree-setup-missing:${serverId}:${projectId}`;
    return getSidebarCalloutStore()
      .getState()
      .show({
        id,
        dismissalKey: id,
        priority: 100,
        title: t("sidebar.worktreeSetup.title"),
        paragraphs: [t("sidebar.worktreeSetup.description")],
        actions: [
          {
            label: t("sidebar.worktreeSetup.openProjectSettings"),
            variant: "primary",
            onPress: () => router.navigate(buildProjectSettingsRoute(serverId, projectId)),
          },
        ],
        testID: `worktree-setup-callout-${projectId}`,
      });
  }, [isMissing, serverId, projectId, t]);
  return null;
}

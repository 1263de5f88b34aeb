/*
 * Registers the pull request as a kind of panel and supplies both its body and its tab. The body
 * finds the workspace's directory, loads the pull request for it and hands the result to the
 * content component. The tab's descriptor asks the same hook for less, as it needs just the number
 * and whether that is loading.
 */
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { usePaneContext, usePaneTarget } from "@/panels/panes/pane-context";
import { definePanel } from "@/panels/registry/panel-registry";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import { GitPullRequest } from "@/ui/icons";
import { latePage } from "@/ui/late-page";
import { usePrPaneData } from "./use-pr-pane-data";

/**
 * The import sits inside the function, so registering the panel doesn't pull in the content with
 * its list, cards and checks.
 */
const PullRequestContent = latePage(async () => (await import("./pull-request-content")).PullRequestContent);

/** The pull request of the workspace's branch. */
function PullRequestPanel() {
  const { t } = useTranslation();
  const { serverId, workspaceId } = usePaneContext();
  usePaneTarget("pull_request");
  const cwd = useWorkspaceDirectory(serverId, workspaceId) ?? "";
  const prPane = usePrPaneData({ serverId, cwd });
  // Stands after the hooks, which must run on each render; until the directory is known they work
  // with the fallback.
  if (!cwd) return <Text style={styles.message}>{t("panels.file.directoryMissing")}</Text>;
  return <PullRequestContent serverId={serverId} workspaceId={workspaceId} cwd={cwd} prPane={prPane} />;
}

export const pullRequestPanelRegistration = definePanel("pull_request", {
  component: PullRequestPanel,
  presentation: {
    // Functions of t and not finished texts, as no translation is at hand when the module is
    // loaded.
    label: (t) => t("panels.pullRequest.label"),
    subtitle: (t) => t("panels.pullRequest.subtitle"),
    tooltip: (t) => t("panels.pullRequest.label"),
    icon: GitPullRequest,
  },
  // Runs as a hook of its own, apart from the panel's body, so it has to look up the directory
  // itself.
  useDescriptor(_target, { serverId, workspaceId }) {
    const { t } = useTranslation();
    const cwd = useWorkspaceDirectory(serverId, workspaceId) ?? "";
    // A title needs no more than the number.
    const { prNumber, isLoading } = usePrPaneData({ serverId, cwd, timelineEnabled: false });
    // Number 12 gives "12" as label and tooltip; without a pull request the panel's general name
    // is used.
    const label = prNumber === null ? t("panels.pullRequest.label") : `${prNumber}`;
    return {
      label,
      subtitle: t("panels.pullRequest.subtitle"),
      tooltip: label,
      titleState: isLoading ? "loading" : "ready",
      icon: GitPullRequest,
      statusBucket: null,
    };
  },
});

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  message: { marginTop: "20%", padding: spacing[4], color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));

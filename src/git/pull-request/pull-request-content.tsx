/*
 * Chooses which of four views stands in the pane: the pull request, a failure, a skeleton or an
 * empty state. The state comes in from the caller and is checked in that order, so data wins over
 * an error and an error over loading. Refreshing the checkout doubles as the retry of a failed
 * status.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { buildWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { useRefreshCheckout } from "../actions/use-refresh-checkout";
import { PullRequestPaneError, PullRequestPaneSkeleton } from "./pane-states";
import { PullRequestPane } from "./pull-request-pane";
import type { PrPaneState } from "./use-pr-pane-data";

interface Props {
  serverId: string;
  workspaceId?: string;
  cwd: string;
  prPane: PrPaneState;
}

/** The pull request of a workspace, or why there is none to see. What is known is shown, whatever went wrong since. */
export function PullRequestContent({ serverId, workspaceId, cwd, prPane }: Props) {
  const { t } = useTranslation();
  // Called ahead of the returns below, since a hook must run on each render, although only the
  // failure view uses it.
  const { isRefreshing, onRefresh } = useRefreshCheckout({ serverId, cwd });
  const { data, error, isLoading, activityLoading, activityGap } = prPane;
  // Comes first so that a refresh that fails or is still running doesn't take a known pull request
  // off the screen. Trouble with the activity alone is passed down as a gap.
  if (data) {
    return (
      <PullRequestPane
        serverId={serverId}
        cwd={cwd}
        data={data}
        activityLoading={activityLoading}
        activityGap={activityGap}
        workspaceAttachmentScopeKey={buildWorkspaceAttachmentScopeKey({ serverId, workspaceId, cwd })}
      />
    );
  }
  if (error) {
    return (
      <PullRequestPaneError
        problem={t("workspace.git.pr.errors.statusLoadFailed")}
        reason={toErrorMessage(error)}
        onRetry={onRefresh}
        isRetrying={isRefreshing}
      />
    );
  }
  if (isLoading) return <PullRequestPaneSkeleton />;
  // Reached with no data, no error and nothing loading, which is also the case while a hidden
  // panel has not asked yet.
  return (
    <View testID="pull-request-empty-state" style={styles.empty}>
      <Text style={styles.title}>{t("panels.pullRequest.emptyTitle")}</Text>
      <Text style={styles.description}>{t("panels.pullRequest.emptyDescription")}</Text>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  empty: { flex: 1, alignItems: "center", justifyContent: "center", gap: 8, padding: spacing[6] },
  title: { color: colors.foreground, textAlign: "center", ...text.bodyStrong },
  description: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));

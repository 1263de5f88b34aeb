/*
 * Draws the foldable head of the activity list, with counts of approvals, refusals and comments,
 * and whatever has to stand in for the cards. The counts come from one pass over the activity and
 * feed both the pills and the spoken label, so the two agree. An empty list shows a skeleton while
 * loading, then either the load problem with a possible retry or a plain notice. Folding and
 * adding to the chat are left to the owner through callbacks; the retry is handled here by
 * refreshing the checkout.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { MessageSquare, MessageSquarePlus } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useRefreshCheckout } from "../actions/use-refresh-checkout";
import { CheckPresentationIcon } from "../checks/check-presentation-icon";
import { Section, sectionKitStyles } from "../checks/section";
import { SummaryPill } from "../checks/summary-pill";
import { canAddPullRequestActivityToChat } from "./context-attachments";
import { LoadProblem, PrActivitySkeleton } from "./pane-states";
import type { PrPaneActivity } from "./timeline";
import type { ActivityGap } from "./use-pr-pane-data";

interface Props {
  serverId: string;
  cwd: string;
  activity: readonly PrPaneActivity[];
  isLoading: boolean;
  /**
   * Why activity is missing. It is shown once loading is over and the list is empty; null then
   * means that there really is nothing.
   */
  gap: ActivityGap | null;
  open: boolean;
  onToggle: () => void;
  onAddAllToChat: () => void;
}

/**
 * The keys of the counts are the review states themselves, so a review is counted under its own
 * state and anything else as a comment. One approving review, one review that merely comments and
 * two comments give approved 1, changes_requested 0, commented 3.
 */
function countActivity(activity: readonly PrPaneActivity[]) {
  const counts = { approved: 0, changes_requested: 0, commented: 0 };
  for (const item of activity) counts[item.kind === "review" ? item.reviewState : "commented"] += 1;
  return counts;
}

/** Stands above the cards, and in their place as long as there are none. */
export function ActivitySectionHead({ activity, isLoading, gap, open, onToggle, onAddAllToChat, ...checkout }: Props) {
  const { approved, changes_requested: refused, commented } = countActivity(activity);
  // Parts with a count of zero become false and are filtered out before joining, so the counts 1,
  // 0 and 3 are read as "Activity, 1 approved, 3 commented".
  const spoken = [
    "Activity",
    approved > 0 && `${approved} approved`,
    refused > 0 && `${refused} requested changes`,
    commented > 0 && `${commented} commented`,
  ];
  // The button for adding everything needs at least one item that a chat can take, and it is
  // disabled during loading. The skeleton depends on loading alone, so it also shows when there
  // are items already.
  return (
    <View style={styles.section}>
      <Section
        title="Activity"
        accessibilityLabel={spoken.filter(Boolean).join(", ")}
        open={open}
        onToggle={onToggle}
        summary={
          <>
            <SummaryPill
              count={approved}
              icon={<CheckPresentationIcon presentation="success" size={12} />}
              variant="success"
            />
            <SummaryPill
              count={refused}
              icon={<CheckPresentationIcon presentation="failure" size={12} />}
              variant="danger"
            />
            <SummaryPill
              count={commented}
              icon={<ThemedIcon icon={MessageSquare} size={11} color={foregroundMuted} />}
              variant="muted"
            />
          </>
        }
      >
        {activity.some(canAddPullRequestActivityToChat) && (
          <View style={styles.all}>
            <Button
              variant="ghost"
              size="xs"
              leftIcon={MessageSquarePlus}
              disabled={isLoading}
              onPress={onAddAllToChat}
            >
              Add all to chat
            </Button>
          </View>
        )}
        {isLoading && <PrActivitySkeleton />}
        {!isLoading && activity.length === 0 && (gap ? <MissingActivity {...checkout} gap={gap} /> : <NoActivity />)}
      </Section>
    </View>
  );
}

const NoActivity = () => <Text style={sectionKitStyles.emptyText}>No activity yet</Text>;

/** Says that comments are missing: otherwise it would look as if nobody objected to a merge. */
function MissingActivity({
  gap: { reason, canRetry },
  ...checkout
}: Pick<Props, "serverId" | "cwd"> & { gap: ActivityGap }) {
  const { t } = useTranslation();
  // The remaining props are the server and directory, which name the checkout to refresh. The hook
  // lives in this component, so it runs just where a problem is shown.
  const { isRefreshing, onRefresh } = useRefreshCheckout(checkout);
  return (
    <LoadProblem
      problem={t("workspace.git.pr.errors.activityLoadFailed")}
      reason={reason}
      onRetry={canRetry ? onRefresh : null}
      isRetrying={isRefreshing}
    />
  );
}

const styles = StyleSheet.create(({ borderWidth, colors, spacing }) => ({
  section: {
    marginTop: spacing[1],
    paddingTop: spacing[1],
    borderTopWidth: borderWidth[1],
    borderTopColor: colors.border,
  },
  all: { flexDirection: "row", justifyContent: "flex-end", paddingHorizontal: spacing[2] },
}));

/*
 * Chooses what fills the body of a diff view: a waiting state, a reason why nothing can be shown,
 * or the caller's children. The checks run from the repository's status to the diff itself, and
 * the first that applies wins, so their order is part of the behaviour. From the point where the
 * diff is no longer loading, the states without a file list also carry the review thread.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";
import { AfterAMoment } from "@/ui/after-a-moment";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { mutedIconColorMapping } from "@/ui/controls/icon-button-chrome";
import { FileExclamationPoint } from "@/ui/icons";
import { ScrollView } from "@/ui/scroll-view";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { toHeadTarget } from "../reviews/head-target";
import { InlineReviewThread } from "../reviews/inline-review-thread";
import type { WorkingDiff } from "./working-diff/use-working-diff";

interface Props {
  diff: WorkingDiff;
  /** The comparison that has something to show while this one has nothing. */
  emptyAction: WorkingDiffComparison | null;
  /** Shown once there are files. */
  children: ReactNode;
}

/** The changes, or why there are none to see. */
export function DiffBodyContent({ diff, emptyAction, children }: Props) {
  const { t } = useTranslation();
  if (diff.isStatusLoading)
    return (
      <View style={styles.state}>
        <Spinner />
        <Text style={styles.message}>{t("workspace.git.diff.checkingRepository")}</Text>
      </View>
    );
  // Status failures come before the repository check and show no comments, which are built further
  // down. An empty message counts as no failure.
  if (diff.statusErrorMessage) return <Failure>{diff.statusErrorMessage}</Failure>;
  if (diff.notGit)
    return (
      <View style={styles.state} testID="changes-not-git">
        <Text style={styles.message}>{t("workspace.git.diff.notRepository")}</Text>
      </View>
    );
  // While the host is away the spinner gives way to a message that it is disconnected.
  if (diff.isDiffLoading)
    return (
      <View style={styles.state}>
        {diff.isHostAway ? (
          <AfterAMoment>
            <Text style={[styles.message, styles.failure]}>{t("workspace.terminal.hostDisconnected")}</Text>
          </AfterAMoment>
        ) : (
          <Spinner />
        )}
      </View>
    );
  // Also without lines to stand on, they can be read, changed and sent.
  const comments = (
    <View style={styles.comments}>
      <InlineReviewThread reviewTarget={toHeadTarget()} reviewActions={diff.reviewActions} height={0} />
    </View>
  );
  // Tested before the error and the files, so a diff marked too large shows this state even if
  // files came with it.
  if (diff.diffTooLarge) return <DiffTooLargeState>{comments}</DiffTooLargeState>;
  if (diff.diffPayloadError) return <Failure comments={comments}>{diff.diffPayloadError.message}</Failure>;
  // The children are returned as they are, without the `comments` block built above.
  if (diff.files.length > 0) return children;
  // Loaded without files. `emptyAction` names the comparison to switch to: "base" offers the
  // committed changes and calls `selectBase`, the other value offers the uncommitted ones, and
  // null leaves the button out.
  return (
    <ScrollView style={styles.view} contentContainerStyle={styles.state}>
      {comments}
      <Text style={styles.message}>{t("diffViewer.empty")}</Text>
      {emptyAction && (
        <Button
          variant="ghost"
          size="xs"
          testID="changes-empty-switch-mode"
          onPress={emptyAction === "base" ? diff.selectBase : diff.selectUncommitted}
        >
          {t(
            emptyAction === "base"
              ? "workspace.git.diff.seeCommittedChanges"
              : "workspace.git.diff.seeUncommittedChanges",
          )}
        </Button>
      )}
    </ScrollView>
  );
}

const Spinner = () => <ActivityIndicator size="large" uniProps={mutedIconColorMapping} aria-hidden />;

/**
 * The message can be selected, so that it can be copied, and scrolls if it is long. Comments are
 * passed for diff failures but not for status failures.
 */
const Failure = ({ children, comments }: { children: string; comments?: ReactNode }) => (
  <ScrollView style={styles.view} contentContainerStyle={styles.state}>
    {comments}
    <Text selectable style={[styles.message, styles.failure]}>
      {children}
    </Text>
  </ScrollView>
);

/**
 * Its children are the review comments; they stand above the explanation so that they stay within
 * reach without a diff.
 */
function DiffTooLargeState({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  return (
    <ScrollView style={styles.view} contentContainerStyle={styles.state} testID="diff-too-large">
      {children}
      <ThemedIcon icon={FileExclamationPoint} size={ICON_SIZE.lg} color={foregroundMuted} />
      <View style={styles.explanation}>
        <Text style={[styles.message, styles.title]}>{t("workspace.git.diff.previewTooLargeTitle")}</Text>
        <Text style={[styles.message, styles.details]}>{t("workspace.git.diff.previewTooLargeDescription")}</Text>
      </View>
    </ScrollView>
  );
}

/**
 * `state` grows to fill the scroll view, which centres short content and still lets long content
 * scroll. `comments` stretches because the centring would otherwise shrink the thread to its own
 * width.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  view: { flex: 1 },
  state: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: spacing[3], padding: spacing[4] },
  message: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
  failure: { color: colors.statusDanger },
  comments: { alignSelf: "stretch" },
  explanation: { maxWidth: 360, gap: spacing[1] },
  title: { color: colors.foreground },
  details: text.caption,
}));

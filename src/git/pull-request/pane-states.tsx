/*
 * Draws what the pull request pane shows while there is no content: grey shapes while it loads, or
 * a message once loading has failed. Both skeletons build on the same activity rows, one for the
 * activity alone and one for the whole pane, so the two look alike where they overlap. The failure
 * side is layered the same way: a bare alert that fits inside other content, and a version that
 * centres it in a full pane. Nothing here fetches or keeps state; texts, retry handler and busy
 * flag come from the caller.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type DimensionValue } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { RotateCw } from "@/ui/icons";
import { PaneContentToolbar } from "@/ui/pane-toolbar/pane-content-toolbar";
import { Pulse } from "@/ui/pulse";

// What stands in the pane's place, or in that of its activity, until there is something to show.

const Bar = ({ width, height }: { width: DimensionValue; height: number }) => (
  <View style={[styles.bar, { width, height }]} />
);
/**
 * A circle because width and height are both set from one size, with the full radius and the ban
 * on shrinking coming from the shared style; a row that runs short of space would otherwise
 * squeeze it into an oval.
 */
const Dot = ({ size }: { size: number }) => <View style={[styles.dot, { width: size, height: size }]} />;
/**
 * Hands each row its index, 0 to 2, which the callers use as key. That is enough here, as the rows
 * are fixed and never change places.
 */
const three = (row: (index: number) => ReactNode) => [0, 1, 2].map(row);

/**
 * Has no Pulse of its own: each caller wraps it in one, so that in the full skeleton the rows beat
 * together with the shapes above them.
 */
function ActivityRows() {
  return (
    <View testID="pr-pane-activity-skeleton" style={styles.activity}>
      {three((index) => (
        <View key={index} style={styles.activityRow}>
          <Dot size={20} />
          <View style={styles.lines}>
            <Bar width="70%" height={12} />
            <Bar width="45%" height={10} />
          </View>
        </View>
      ))}
    </View>
  );
}

/**
 * For a pane whose head is already drawn while what was said is still on its way.
 */
export function PrActivitySkeleton() {
  return (
    <Pulse>
      <ActivityRows />
    </Pulse>
  );
}

export function PullRequestPaneSkeleton() {
  const { t } = useTranslation();
  return (
    <View testID="pr-pane-skeleton" aria-busy style={styles.pane}>
      <Pulse>
        <PaneContentToolbar style={styles.toolbar}>
          <View style={styles.button} />
          <View style={styles.button} />
        </PaneContentToolbar>
        <View style={styles.header}>
          <Bar width="75%" height={16} />
          <Bar width="40%" height={12} />
        </View>
        <Text style={styles.title}>{t("workspace.git.pr.sections.checks")}</Text>
        {three((index) => (
          <View key={index} style={styles.check}>
            <Dot size={14} />
            <Bar width="60%" height={12} />
          </View>
        ))}
        <ActivityRows />
      </Pulse>
    </View>
  );
}

interface ProblemProps {
  /** What could not be loaded. */
  problem: string;
  /** What the host or the forge said of it. */
  reason: string | null;
  /** Null where asking again can't help. */
  onRetry: (() => void) | null;
  /**
   * Has an effect only together with onRetry, since it does no more than set the button's loading
   * look.
   */
  isRetrying?: boolean;
}

/**
 * The reason is left out when it is null, empty or the same text as the problem, so a failure that
 * has only one sentence to tell isn't told twice. With onRetry null there is no button at all,
 * rather than a disabled one.
 */
export function LoadProblem({ problem, reason, onRetry, isRetrying = false }: ProblemProps) {
  const { t } = useTranslation();
  return (
    <View role="alert" style={styles.problem}>
      <Text style={styles.problemText}>{problem}</Text>
      {reason && reason !== problem && <Text style={styles.reason}>{reason}</Text>}
      {onRetry && (
        <Button variant="ghost" size="xs" leftIcon={RotateCw} loading={isRetrying} onPress={onRetry}>
          {t("common.actions.retry")}
        </Button>
      )}
    </View>
  );
}

/**
 * Takes the same props as the alert and passes them on unchanged, so a prop added to ProblemProps
 * reaches both.
 */
export function PullRequestPaneError(problem: ProblemProps) {
  return (
    <View testID="pr-pane-error" style={[styles.pane, styles.centred]}>
      <LoadProblem {...problem} />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  pane: { flex: 1, backgroundColor: colors.surfaceSidebar },
  centred: { justifyContent: "center" },
  problem: { alignItems: "center", gap: spacing[1], padding: spacing[3] },
  problemText: { color: colors.foreground, textAlign: "center", ...text.caption },
  reason: { color: colors.foregroundMuted, textAlign: "center", ...text.caption },
  bar: { borderRadius: borderRadius.sm, backgroundColor: colors.surface3 },
  dot: { flexShrink: 0, borderRadius: borderRadius.full, backgroundColor: colors.surface3 },
  activity: { gap: spacing[3], padding: spacing[3] },
  activityRow: { flexDirection: "row", gap: spacing[2] },
  lines: { flex: 1, gap: spacing[1.5] },
  toolbar: { paddingHorizontal: spacing[3], backgroundColor: "transparent" },
  button: { width: 96, height: 24, borderRadius: borderRadius.lg, backgroundColor: colors.surface3 },
  header: { gap: spacing[2], padding: spacing[3] },
  title: { paddingHorizontal: spacing[3], color: colors.foregroundMuted, ...text.captionStrong },
  check: { minHeight: 32, flexDirection: "row", alignItems: "center", gap: spacing[2], paddingHorizontal: spacing[3] },
}));

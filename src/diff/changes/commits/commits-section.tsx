/*
 * Draws a foldable list of a checkout's commits that are not on the base branch. The fold state
 * belongs to the caller: a press on the header asks for the opposite value, and the new
 * `collapsed` prop then switches both the query and the clock. The query result is handed down
 * whole, and the content picks error, skeleton, empty note or rows from its status. Header count
 * and rows filter the same data by the same test, so the two must be changed together.
 */
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatBaseRefLabel } from "@/git/actions/describe-checkout";
import { ScrollView } from "@/ui/scroll-view";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { TreeChevron } from "@/ui/tree-row/tree-chevron";
import { treeRowPaddingLeft } from "@/ui/tree-row/tree-row-metrics";
import type { CheckoutCommitsQueryResult } from "./checkout-commits";
import { CommitRow } from "./commit-row";
import { useCheckoutCommitsQuery } from "./use-checkout-commits-query";

interface Props {
  serverId: string;
  cwd: string;
  onCommitPress: (sha: string) => void;
  /**
   * Folded when left out. No state is kept here, so without `onCollapsedChange` a press on the
   * header changes nothing.
   */
  collapsed?: boolean;
  onCollapsedChange?: (collapsed: boolean) => void;
}

/** The commits that the base branch does not have yet. While it is folded nothing is asked for. */
export function CommitsSection({ serverId, cwd, onCommitPress, collapsed = true, onCollapsedChange }: Props) {
  const { t } = useTranslation();
  const query = useCheckoutCommitsQuery({ serverId, cwd, enabled: !collapsed });
  const now = useClock(!collapsed);
  // Stands after the hooks, since React needs them to run in the same order on each render. The
  // header goes too.
  if (query.status === "unsupported") return null;
  // Null hides the number, whereas 0 is shown as a loaded result. Of five commits with two on the
  // base, the header says 3.
  const count = query.status === "loaded" ? query.data.commits.filter(({ isOnBase }) => !isOnBase).length : null;
  return (
    <View style={styles.section}>
      <Pressable
        role="button"
        aria-expanded={!collapsed}
        testID="commits-section-header"
        onPress={() => onCollapsedChange?.(!collapsed)}
        style={styles.header}
      >
        <TreeChevron expanded={!collapsed} />
        <Text style={styles.title}>{t("workspace.git.diff.commits.title")}</Text>
        {count !== null && (
          <Text aria-label={t("workspace.git.diff.commits.countLabel", { count })} style={styles.count}>
            {count}
          </Text>
        )}
      </Pressable>
      {!collapsed && (
        <ScrollView style={styles.body}>
          <CommitsSectionContent query={query} now={now} onCommitPress={onCommitPress} />
        </ScrollView>
      )}
    </View>
  );
}

const TICK_MS = 10_000;

/** The time as of the last tick. It stands still while it is out of sight. */
function useClock(isShown: boolean): Date {
  // The hook stands to the left of `&&` so that it also runs while `isShown` is false; swapped,
  // the number of hooks would change with the fold.
  const isRunning = useRetainedPanelActive() && isShown;
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    if (!isRunning) return;
    const tick = () => setNow(new Date());
    // Catches up at once when the section comes back into view; otherwise the old time would stay
    // for another ten seconds.
    tick();
    const timer = setInterval(tick, TICK_MS);
    // Folding, hiding the panel or unmounting ends the timer, so no interval is left behind.
    return () => clearInterval(timer);
  }, [isRunning]);
  return now;
}

interface ContentProps {
  query: CheckoutCommitsQueryResult;
  now: Date;
  onCommitPress: (sha: string) => void;
}

function CommitsSectionContent({ query, now, onCommitPress }: ContentProps) {
  const { t } = useTranslation();
  if (query.status === "error")
    return (
      <Text testID="commits-section-error" style={[styles.note, styles.error]}>
        {t("workspace.git.diff.commits.loadError")}
      </Text>
    );
  // Whatever is neither an error nor loaded counts as waiting. The check also narrows the type, so
  // `query.data` can be read below.
  if (query.status !== "loaded") return <CommitsSectionSkeleton />;
  const commits = query.data.commits.filter(({ isOnBase }) => !isOnBase);
  // Also reached when commits did arrive but are on the base already; the note then names that
  // base.
  if (commits.length === 0)
    return (
      <Text testID="commits-section-no-workspace-commits" style={styles.note}>
        {t("workspace.git.diff.commits.noneAhead", { baseRef: formatBaseRefLabel(query.data.baseRef, t) })}
      </Text>
    );
  // First and last are judged after the filter, so they mark the ends of what is shown; a single
  // commit is both.
  return (
    <View style={styles.rows}>
      {commits.map((commit, index) => (
        <CommitRow
          key={commit.sha}
          commit={commit}
          isFirst={index === 0}
          isLast={index === commits.length - 1}
          now={now}
          onCommitPress={onCommitPress}
        />
      ))}
    </View>
  );
}

function CommitsSectionSkeleton() {
  const { t } = useTranslation();
  return (
    <View
      accessible
      role="status"
      aria-label={t("workspace.git.diff.commits.loading")}
      testID="commits-section-skeleton"
      style={styles.skeleton}
    >
      <View style={[styles.shape, styles.dot]} />
      <View style={[styles.shape, { width: 48 }]} />
      <View style={[styles.shape, styles.subject]} />
      <View style={[styles.shape, { width: 40 }]} />
      <View style={styles.caret} />
    </View>
  );
}

/**
 * The section takes at most half of its parent's height. The header keeps its size while the body
 * shrinks, so a long list scrolls.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing, text }, { insets }) => ({
  section: {
    flexShrink: 0,
    maxHeight: "50%",
    borderTopWidth: borderWidth[1],
    borderTopColor: colors.border,
    paddingBottom: insets.bottom,
  },
  header: {
    flexDirection: "row",
    alignItems: "center",
    flexShrink: 0,
    gap: spacing[2],
    paddingLeft: treeRowPaddingLeft(0),
    paddingRight: spacing[3],
    paddingVertical: spacing[2],
    _web: { outlineOffset: -2 },
  },
  title: { color: colors.foreground, userSelect: "none", ...text.body },
  count: { flex: 1, color: colors.foregroundMuted, ...text.caption },
  body: { flexGrow: 0, flexShrink: 1 },
  rows: { paddingBottom: spacing[1] },
  note: {
    paddingLeft: spacing[2],
    paddingRight: spacing[3],
    paddingTop: spacing[1],
    paddingBottom: spacing[2],
    color: colors.foregroundMuted,
    ...text.caption,
  },
  error: { paddingTop: spacing[2], color: colors.statusDanger },
  skeleton: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    minHeight: 20 + spacing[1],
    paddingHorizontal: spacing[2],
    paddingVertical: spacing[1],
  },
  shape: { height: 10, borderRadius: borderRadius.sm, backgroundColor: colors.surface2 },
  dot: { width: 8, height: 8, borderRadius: borderRadius.full },
  subject: { flex: 1, height: 12 },
  caret: { width: 16, height: 16 },
}));

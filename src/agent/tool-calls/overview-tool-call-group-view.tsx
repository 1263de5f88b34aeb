/*
 * Shows a run of tool calls as a badge with a summary. On a wide screen the calls unfold below it,
 * on a compact one they open in a sheet. The owner holds the expanded state for both, and the
 * badge's toggle and the sheet's closing report to it with the run's id.
 */
import { memo, Suspense, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { type ScrollViewInstance } from "react-native";
import { ScrollView } from "@/ui/scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { Wrench } from "@/ui/icons";
import { lazySheet } from "@/ui/sheets/lazy-sheet";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { ExpandableBadge } from "./expandable-badge";
import { useFollowedRows } from "./follow-rows";
import { formatOverviewSummary } from "./overview-summary";
import type { OverviewToolCallGroup } from "./tool-call-groups";

/**
 * The sheet comes through a dynamic import, hence the Suspense around it.
 */
const { Sheet: OverviewToolCallGroupSheet, useAhead } = lazySheet(() => import("./overview-tool-call-group-sheet"));

export interface OverviewToolCallGroupViewProps {
  group: OverviewToolCallGroup;
  expanded: boolean;
  isLastInSequence?: boolean;
  /** Asks the owner, who knows which runs are open by their ids. */
  onExpandedChange: (runId: string, expanded: boolean) => void;
  /** The rows of the run's calls, while the group is open. */
  children?: ReactNode;
}

/** A run of tool calls in one row. */
export const OverviewToolCallGroupView = memo(function OverviewToolCallGroupView({
  group,
  expanded,
  isLastInSequence,
  onExpandedChange,
  children,
}: OverviewToolCallGroupViewProps) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  useAhead(isCompact);
  const { id } = group.run;
  const summary = formatOverviewSummary(group.summary, t);
  // On a compact screen the badge stays folded even when expanded is true, or the rows would be
  // drawn twice. The sheet remains in the tree while closed and follows its visible prop, so that
  // it can still show its rows as it goes.
  return (
    <>
      <ExpandableBadge
        testID="tool-call-group"
        label={summary}
        icon={Wrench}
        isLoading={group.isLoading}
        isLastInSequence={isLastInSequence}
        borderlessWhenExpanded
        onToggle={() => onExpandedChange(id, !expanded)}
        isExpanded={expanded && !isCompact}
        renderDetails={() => <Rows>{children}</Rows>}
      />
      {isCompact && (
        <Suspense>
          <OverviewToolCallGroupSheet visible={expanded} summary={summary} onClose={() => onExpandedChange(id, false)}>
            {children}
          </OverviewToolCallGroupSheet>
        </Suspense>
      )}
    </>
  );
});

/**
 * A component of its own, mounted with the details: its count of followed rows starts at 0 on each
 * unfolding, so that the list first jumps to its end and then again whenever the number of rows
 * changes.
 */
function Rows({ children }: { children: ReactNode }) {
  return (
    <ScrollView
      {...useFollowedRows<ScrollViewInstance>(children)}
      nestedScrollEnabled
      showsVerticalScrollIndicator
      style={styles.list}
      contentContainerStyle={styles.rows}
    >
      {children}
    </ScrollView>
  );
}

/**
 * The padding of 13 makes up for the negative margin of badges within the list.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  list: { maxHeight: 400 },
  rows: { paddingTop: spacing[1], paddingHorizontal: 13 },
}));

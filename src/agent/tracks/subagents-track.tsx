/*
 * Draws an agent's subagents as one pill that sums up their states, with a panel that lists a row
 * for each. The pill's counts and the rows' icons rest on the same presentation data, so both
 * place a subagent in the same bucket. No subagent is changed here: a press hands the row's ids to
 * a callback from the props, and the archive status comes in from outside as well.
 */
import { useTranslation } from "react-i18next";
import type { TFunction } from "i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { isNative } from "@/device/platform";
import { WorkspaceTabIcon } from "@/panels/tab-presentation/workspace-tab-icon";
import { STATUS_BUCKET_ORDER } from "@/protocol/agent-state-bucket";
import { useProviderIcon } from "@/providers/icons/use-provider-icon";
import { IconButton } from "@/ui/controls/icon-button";
import { Archive, Unlink } from "@/ui/icons";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { ArchiveFinishedStatus } from "./archive-finished";
import { ComposerTrackActions, ComposerTrackPill, ComposerTrackRow, type ComposerTrackSegment } from "./composer-track";
import { buildSubagentRowPresentationData, isFinishedSubagent, type SubagentRow } from "./subagent-row";

/** Says who needs something and who works; those that are done only when there are no others. */
export function buildSubagentPillPresentation(
  t: TFunction,
  rows: readonly SubagentRow[],
): { segments: ComposerTrackSegment[]; accessibilityLabel: string } {
  const buckets = rows.map((row) => buildSubagentRowPresentationData(row).statusBucket);
  // Segments follow the order of `STATUS_BUCKET_ORDER`, not that of the rows, and a bucket without
  // rows adds none. Two running rows and a failed one give two segments, with counts 2 and 1.
  const segments = STATUS_BUCKET_ORDER.flatMap((bucket): ComposerTrackSegment[] => {
    const count = buckets.filter((other) => other === bucket).length;
    if (count === 0) return [];
    switch (bucket) {
      case "running":
        return [{ bucket, text: t("subagents.pillLabelWorking", { count }) }];
      case "failed":
        return [{ bucket, text: t("subagents.pillLabelFailed", { count }) }];
      case "attention":
        return [{ bucket, text: t("subagents.pillLabelReadyToReview", { count }) }];
      case "needs_input":
        return [
          {
            bucket,
            text:
              count === 1 ? t("subagents.pillLabelNeedsInputOne") : t("subagents.pillLabelNeedsInputMany", { count }),
          },
        ];
      // Rows in other buckets get no segment and are left out of the counts. Of three rows with
      // one running and two in such a bucket, the pill speaks only of the one at work.
      default:
        return [];
    }
  });
  // Commas set the parts off from each other when read aloud; the pill's own fallback would join
  // them with mere spaces.
  if (segments.length > 0) return { segments, accessibilityLabel: segments.map(({ text }) => text).join(", ") };
  // Reached when no row is in a bucket named above, so the count is that of all rows. With no rows
  // at all, as when a run has emptied the list but is still going, it is the label for many with a
  // count of 0.
  const text = rows.length === 1 ? t("subagents.pillLabelOne") : t("subagents.pillLabelMany", { count: rows.length });
  return { segments: [{ bucket: null, text }], accessibilityLabel: text };
}

interface Props {
  serverId: string;
  rows: readonly SubagentRow[];
  onOpenSubagent: (agentId: string) => void;
  onOpenProviderSubagent: (parentAgentId: string, subagentId: string) => void;
  onArchiveSubagent: (subagentId: string) => void;
  /**
   * When undefined, the rows have no detach button.
   */
  onDetachSubagent?: ((subagentId: string) => void) | undefined;
  onArchiveFinished?: () => void;
  archiveFinishedStatus?: ArchiveFinishedStatus;
}

/**
 * One shared value for a caller that passes no status, which is then treated as having no run
 * under way and none failed.
 */
const idle: ArchiveFinishedStatus = { kind: "idle" };

/** The agents that this one has started. */
export function SubagentsTrack({ rows, archiveFinishedStatus: status = idle, onArchiveFinished, ...actions }: Props) {
  const { t } = useTranslation();
  // An empty list still draws the pill while a run is going or has failed; otherwise its progress
  // and the way to try again would vanish with the last row.
  if (rows.length === 0 && status.kind === "idle") return null;
  // The action needs its handler. Given that, it is offered when some row is finished, and also
  // throughout a run and after a failure, whatever the rows say by then.
  const canArchive = onArchiveFinished && (status.kind !== "idle" || rows.some(isFinishedSubagent));
  return (
    <ComposerTrackPill
      {...buildSubagentPillPresentation(t, rows)}
      panelTitle={t("subagents.title")}
      testID="subagents-track-header"
    >
      {canArchive && (
        <ComposerTrackActions divided={rows.length > 0}>
          <ArchiveFinishedRow status={status} onPress={onArchiveFinished} />
        </ComposerTrackActions>
      )}
      {rows.map((row) => (
        <SubagentsTrackRow key={`${row.kind}:${row.id}`} row={row} {...actions} />
      ))}
    </ComposerTrackPill>
  );
}

/**
 * One row serves as the button, the progress display and the retry. It leaves the panel open when
 * pressed, so the counts can be followed there, for example `2/5`. While a run is going it is
 * disabled, in line with `archiveFinished`, which returns at once during a run.
 */
function ArchiveFinishedRow({ status, onPress }: { status: ArchiveFinishedStatus; onPress: () => void }) {
  const { t } = useTranslation();
  const label = t("subagents.archiveFinishedAction");
  return (
    <ComposerTrackRow
      accessibilityLabel={label}
      testID="subagents-track-archive-finished"
      disabled={status.kind === "archiving"}
      closeOnSelect={false}
      onPress={onPress}
    >
      {({ active }) => (
        <>
          <ThemedIcon icon={Archive} size={14} color={active ? foreground : foregroundMuted} />
          <Text style={styles.label} numberOfLines={1}>
            {label}
          </Text>
          {status.kind === "archiving" && (
            <Text style={styles.subtitle} testID="subagents-track-archive-progress">
              {`${status.completedCount}/${status.totalCount}`}
            </Text>
          )}
          {status.kind === "failed" && (
            <Text style={styles.subtitle} testID="subagents-track-archive-failed">
              {t("subagents.archiveFinishedRetry", { failed: status.failedCount, total: status.totalCount })}
            </Text>
          )}
        </>
      )}
    </ComposerTrackRow>
  );
}

/**
 * The whole row opens the subagent, while its buttons are handed over as `actions` and so stay
 * outside that press. It takes the track's remaining props as they are, apart from the rows.
 */
function SubagentsTrackRow({
  row,
  serverId,
  onOpenSubagent,
  onOpenProviderSubagent,
  onArchiveSubagent,
  onDetachSubagent,
}: Omit<Props, "rows"> & { row: SubagentRow }) {
  const { t } = useTranslation();
  const icon = useProviderIcon(row.provider, serverId);
  const { label: name, subtitle, titleState, statusBucket } = buildSubagentRowPresentationData(row);
  // The placeholder also goes into the accessibility label and the labels of the buttons, so none
  // of them is left without a name.
  const label = titleState === "loading" ? t("common.states.loading") : name;
  const isCompact = useIsCompactFormFactor();
  const hasFinePointer = useHasFinePointer();
  // A provider's subagent can only be addressed together with its parent, so its callback takes
  // both ids; for a managed agent its own id is enough.
  const open = () =>
    row.kind === "provider" ? onOpenProviderSubagent(row.parentAgentId, row.id) : onOpenSubagent(row.id);
  // Without a hovering pointer they could not be found otherwise.
  const areActionsShown = isNative || isCompact || !hasFinePointer;
  // Only managed agents get buttons to detach or archive them one at a time. A provider's row has
  // none; in this panel it is taken away through the action for all finished ones.
  return (
    <ComposerTrackRow
      accessibilityLabel={label}
      testID={`subagents-track-row-${row.id}`}
      onPress={open}
      showsActions={areActionsShown}
      actions={
        row.kind === "ruvak" && (
          <View style={[styles.actions, !hasFinePointer && styles.forFingers]}>
            {onDetachSubagent && (
              <IconButton
                icon={Unlink}
                label={t("subagents.detachAction", { label })}
                size="small"
                testID={`subagents-track-detach-${row.id}`}
                onPress={() => onDetachSubagent(row.id)}
              />
            )}
            <IconButton
              icon={Archive}
              label={t("subagents.archiveAction", { label })}
              size="small"
              testID={`subagents-track-archive-${row.id}`}
              onPress={() => onArchiveSubagent(row.id)}
            />
          </View>
        )
      }
    >
      {({ active }) => (
        <>
          <WorkspaceTabIcon presentation={{ icon, statusBucket }} backdrop={active ? "surface2" : "surface1"} />
          <Text style={styles.label} numberOfLines={1}>
            {label}
          </Text>
          {subtitle !== "" && (
            <Text style={styles.subtitle} numberOfLines={1}>
              {subtitle}
            </Text>
          )}
        </>
      )}
    </ComposerTrackRow>
  );
}

/**
 * `minWidth: 0` lets a long label be cut off instead of pushing the subtitle and the buttons out
 * of the row. `forFingers` is applied after `actions`, so its wider gap wins where there is no
 * fine pointer.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  label: { flex: 1, minWidth: 0, color: colors.foreground, ...text.body },
  subtitle: { flexShrink: 2, color: colors.foregroundMuted, ...text.caption },
  actions: { flexDirection: "row", gap: spacing[1] },
  forFingers: { gap: spacing[4] },
}));

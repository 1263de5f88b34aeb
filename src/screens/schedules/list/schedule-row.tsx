/*
 * Draws one schedule of the list and carries out what its menu asks for. A button for editing
 * fills the row beneath the content, and the menu stands beside that content with presses of its
 * own. Each menu choice goes through act, which asks before a deletion, marks the action as
 * pending, sends the request and shows a failure as a toast. The row never alters the schedule it
 * was given: the requests take care of the lists, and what is shown comes in again through row.
 */
import type { TFunction } from "i18next";
import { useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { confirmDialog } from "@/device/confirm-dialog";
import { findScheduleTitle, isNewAgentSchedule, scheduleProductName } from "@/protocol/schedule-words";
import { ModelProviderGlyph } from "@/providers/controls/model-browser/model-provider-glyph";
import { StatusBadge } from "@/ui/controls/status-badge";
import { useToast } from "@/ui/overlays/toast";
import { subscribeToRelativeTimeTick } from "@/ui/relative-time/relative-time-ticks";
import { rowHighlightStyle } from "@/ui/row/row-highlight";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";
import type { AggregatedSchedule } from "./fetch-schedules";
import { deleteSchedule, pauseSchedule, resumeSchedule, runScheduleNow } from "./schedule-changes";
import { ScheduleKebabMenu, type ScheduleAction } from "./schedule-kebab-menu";
import { badgeVariants, buildMeta, describeFailure } from "./schedule-row-text";
import type { ScheduleListRow } from "./schedule-rows";
import { useLastRun } from "./use-last-run";

interface Props {
  row: ScheduleListRow;
  onEdit: (schedule: AggregatedSchedule) => void;
}

/**
 * Stands outside the component to stay the same function between draws, since useSyncExternalStore
 * subscribes anew whenever it gets another one. The text read at each tick is a string and
 * compared by value, so a minute that changes no word draws nothing.
 */
const subscribeToMinutes = (listener: () => void) => subscribeToRelativeTimeTick("minute", listener);

/**
 * Each of them takes a serverId and an id, which a schedule has, so act can pass the schedule on
 * whatever the action is.
 */
const requests = { pause: pauseSchedule, resume: resumeSchedule, runNow: runScheduleNow, delete: deleteSchedule };

function confirmDeletion(schedule: AggregatedSchedule, title: string, t: TFunction): Promise<boolean> {
  return confirmDialog({
    title: t(`schedules.${scheduleProductName(schedule)}.delete`),
    message: t("schedules.actions.confirmDeletion", { title }),
    confirmLabel: t("schedules.actions.delete"),
    cancelLabel: t("common.actions.cancel"),
    destructive: true,
  });
}

export function ScheduleRow({ row, onEdit }: Props) {
  const { schedule, targetLabel, provider, state, serverName, singleHost } = row;
  const { t } = useTranslation();
  const toast = useToast();
  // A set, because actions can overlap: a run may still be starting when pause is chosen.
  const [pending, setPending] = useState<ReadonlySet<ScheduleAction>>(new Set());
  // Also names the schedule in the button's label, the question before deletion and the error
  // toast, so it must not be empty.
  const title = findScheduleTitle(schedule) ?? t(`schedules.${scheduleProductName(schedule)}.untitled`);
  const edit = () => onEdit(schedule);
  const failure = describeFailure(useLastRun(schedule), t);
  // It tells how long ago, and in what time, for as long as it is on screen.
  const meta = useSyncExternalStore(subscribeToMinutes, () => buildMeta(t, schedule, state, serverName, singleHost));

  const act = async (action: ScheduleAction) => {
    // Asked before anything is marked as pending, so that a refusal leaves nothing to undo and the
    // menu item does not wait while the question is open.
    if (action === "delete" && !(await confirmDeletion(schedule, title, t))) return;
    // Built from the latest set, not from the one of this draw, or marks of other actions that
    // came or went in the meantime would be lost. It has to be a new set, as React ignores a state
    // that is the same object.
    setPending((before) => new Set(before).add(action));
    try {
      // Pause, resume and delete are laid over the lists before the host answers, so waiting here
      // serves the pending mark and the error, not the display of the change.
      await requests[action](schedule);
    } catch (error) {
      // Begins with the title, because the toast appears apart from the row and several schedules
      // may be busy.
      toast.error(`${title}: ${toErrorMessage(error)}`);
    }
    // Reached after a failure too, since the catch above ends the error there. Were it skipped,
    // the menu item would stay in its waiting form.
    setPending((before) => new Set([...before].filter((each) => each !== action)));
  };
  return (
    <View style={[settingsStyles.row, styles.row, rowHighlightStyle({}, { hovers: true })]}>
      {/* Beneath the rest, so that the menu is no part of it. */}
      <Pressable
        role="button"
        aria-label={t(`schedules.${scheduleProductName(schedule)}.editNamed`, { title })}
        testID={`schedule-row-${schedule.id}`}
        onPress={edit}
        style={({ pressed }) => [styles.press, rowHighlightStyle({ pressed })]}
      />
      <View style={styles.content}>
        <View style={styles.glyph}>
          {provider !== null && <ModelProviderGlyph provider={provider} serverId={schedule.serverId} size={16} />}
        </View>
        <View style={styles.texts}>
          <Text numberOfLines={1} style={settingsStyles.rowTitle}>
            {title}
          </Text>
          <Text numberOfLines={1} style={styles.target}>
            {targetLabel}
          </Text>
          {/* Never cut off: the next run stands at its end, and matters most. */}
          <Text style={settingsStyles.rowHint}>{meta}</Text>
          {failure && (
            <Text numberOfLines={3} style={styles.failure}>
              {failure}
            </Text>
          )}
        </View>
        <StatusBadge label={t(`schedules.states.${state}`)} variant={badgeVariants[state]} />
      </View>
      <ScheduleKebabMenu
        schedule={schedule}
        canRun={isNewAgentSchedule(schedule) && (state === "active" || state === "paused")}
        pending={pending}
        onEdit={edit}
        onAction={(action) => void act(action)}
      />
    </View>
  );
}

/**
 * The content is drawn over the button, so its pointerEvents of "none" is what lets a press on the
 * texts reach the button. Anything pressable added inside the content would get no presses; that
 * is why the menu is its sibling.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { gap: spacing[2] },
  // The card would cut off a ring around it.
  press: { position: "absolute", inset: 0, _web: { outlineOffset: -2 } },
  content: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", gap: spacing[3], pointerEvents: "none" },
  glyph: { width: 16, height: 20, alignItems: "center", justifyContent: "center", alignSelf: "flex-start" },
  texts: { flex: 1, minWidth: 0 },
  failure: { color: colors.statusDanger, marginTop: spacing[0.5], ...text.caption },
  target: { color: colors.foregroundMuted, marginTop: spacing[0.5], ...text.body },
}));

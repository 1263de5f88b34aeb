/*
 * Draws the menu of one schedule. Edit and delete are there for each schedule, while pause or
 * resume and the immediate run appear just for those that start a new agent. The menu keeps no
 * state and sends no request: it reports the choice through onEdit or onAction, and the owner
 * hands back in pending what is still under way, which turns the matching item into its waiting
 * form.
 */
import type { ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { isNewAgentSchedule, scheduleProductName } from "@/protocol/schedule-words";
import { Pause, EllipsisVertical, Pencil, Play, RotateCw, Trash2 } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { AggregatedSchedule } from "./fetch-schedules";

/**
 * These names are also the keys of the requests in schedule-row.tsx, so a new action needs an
 * entry there.
 */
export type ScheduleAction = "pause" | "resume" | "runNow" | "delete";

interface Props {
  schedule: AggregatedSchedule;
  /**
   * When false, pause, resume and the immediate run are disabled; edit and delete stay usable, so
   * an ended schedule can still be changed or removed.
   */
  canRun: boolean;
  /** What the host has not answered yet. */
  pending: ReadonlySet<ScheduleAction>;
  onEdit: () => void;
  /**
   * Called as soon as an item is chosen, for delete too: asking for confirmation is left to the
   * owner.
   */
  onAction: (action: ScheduleAction) => void;
}

export function ScheduleKebabMenu({ schedule, canRun, pending, onEdit, onAction }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  // Becomes part of the translation keys below, so each name it can take needs its own texts for
  // actions, edit and delete.
  const product = scheduleProductName(schedule);
  return (
    <DropdownMenu>
      <IconMenuTrigger
        icon={EllipsisVertical}
        label={t(`schedules.${product}.actions`)}
        size="small"
        compact={isCompact}
      />
      <DropdownMenuContent align="end" width={220}>
        <DropdownMenuItem leading={<ItemIcon icon={Pencil} />} onSelect={onEdit}>
          {t(`schedules.${product}.edit`)}
        </DropdownMenuItem>
        {isNewAgentSchedule(schedule) && (
          <ScheduleExecutionMenuItems schedule={schedule} canRun={canRun} pending={pending} onAction={onAction} />
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem
          destructive
          leading={<ItemIcon icon={Trash2} color={destructive} />}
          loading={pending.has("delete")}
          pendingLabel={t("schedules.actions.deleting")}
          onSelect={() => onAction("delete")}
        >
          {t(`schedules.${product}.delete`)}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

function ScheduleExecutionMenuItems({ schedule, canRun, pending, onAction }: Omit<Props, "onEdit">) {
  const { t } = useTranslation();
  // One place holds either resume or pause, by the schedule's own status and not by the display
  // state. A completed schedule therefore gets pause, but disabled.
  const { status } = schedule;
  return (
    <>
      {status === "paused" ? (
        <DropdownMenuItem
          leading={<ItemIcon icon={Play} />}
          disabled={!canRun}
          loading={pending.has("resume")}
          pendingLabel={t("schedules.actions.resuming")}
          onSelect={() => onAction("resume")}
        >
          {t("schedules.actions.resume")}
        </DropdownMenuItem>
      ) : (
        <DropdownMenuItem
          leading={<ItemIcon icon={Pause} />}
          disabled={!canRun || status === "completed"}
          loading={pending.has("pause")}
          pendingLabel={t("schedules.actions.pausing")}
          onSelect={() => onAction("pause")}
        >
          {t("schedules.actions.pause")}
        </DropdownMenuItem>
      )}
      <DropdownMenuItem
        leading={<ItemIcon icon={RotateCw} />}
        disabled={!canRun}
        loading={pending.has("runNow")}
        pendingLabel={t("common.states.starting")}
        onSelect={() => onAction("runNow")}
      >
        {t("schedules.actions.runNow")}
      </DropdownMenuItem>
    </>
  );
}

const destructive: IconColor = (colors) => colors.destructive;

interface ItemIconProps {
  icon: ComponentType<{ size: number; color: string }>;
  color?: IconColor;
}

/**
 * Muted unless told otherwise; delete passes the destructive colour to match its item.
 */
function ItemIcon({ icon, color = foregroundMuted }: ItemIconProps) {
  return <ThemedIcon icon={icon} size={14} color={color} />;
}

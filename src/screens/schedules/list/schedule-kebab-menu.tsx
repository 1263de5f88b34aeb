import type { ComponentType } from "react";
import { isNewAgentSchedule, scheduleProductName } from "@/protocol/schedule-words";
import { Pause, EllipsisVertical, Pencil, Play, RotateCw, Trash2 } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuSeparator } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import type { AggregatedSchedule } from "./fetch-schedules";

export type ScheduleAction = "pause" | "resume" | "runNow" | "delete";

interface Props {
  schedule: AggregatedSchedule;
  canRun: boolean;
  /** What the host has not answered yet. */
  pending: ReadonlySet<ScheduleAction>;
  onEdit: () => void;
  onAction: (action: ScheduleAction) => void;
}

export function ScheduleKebabMenu({ schedule, canRun, pending, onEdit, onAction }: Props) {
  const isCompact = useIsCompactFormFactor();
  const product = scheduleProductName(schedule);
  const noun = product.toLowerCase();
  return (
    <DropdownMenu>
      <IconMenuTrigger icon={EllipsisVertical} label={`${product} actions`} size="small" compact={isCompact} />
      <DropdownMenuContent align="end" width={220}>
        <DropdownMenuItem leading={<ItemIcon icon={Pencil} />} onSelect={onEdit}>
          {`Edit ${noun}`}
        </DropdownMenuItem>
        {isNewAgentSchedule(schedule) && (
          <ScheduleExecutionMenuItems schedule={schedule} canRun={canRun} pending={pending} onAction={onAction} />
        )}
        <DropdownMenuSeparator />
        <DropdownMenuItem
          destructive
          leading={<ItemIcon icon={Trash2} color={destructive} />}
          loading={pending.has("delete")}
          pendingLabel="Deleting..."
          onSelect={() => onAction("delete")}
        >
          {`Delete ${noun}`}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

function ScheduleExecutionMenuItems({ schedule, canRun, pending, onAction }: Omit<Props, "onEdit">) {
  const { status } = schedule;
  return (
    <>
      {status === "paused" ? (
        <DropdownMenuItem
          leading={<ItemIcon icon={Play} />}
          disabled={!canRun}
          loading={pending.has("resume")}
          pendingLabel="Resuming..."
          onSelect={() => onAction("resume")}
        >
          Resume schedule
        </DropdownMenuItem>
      ) : (
        <DropdownMenuItem
          leading={<ItemIcon icon={Pause} />}
          disabled={!canRun || status === "completed"}
          loading={pending.has("pause")}
          pendingLabel="Pausing..."
          onSelect={() => onAction("pause")}
        >
          Pause schedule
        </DropdownMenuItem>
      )}
      <DropdownMenuItem
        leading={<ItemIcon icon={RotateCw} />}
        disabled={!canRun}
        loading={pending.has("runNow")}
        pendingLabel="Starting..."
        onSelect={() => onAction("runNow")}
      >
        Run now
      </DropdownMenuItem>
    </>
  );
}

const destructive: IconColor = (colors) => colors.destructive;

interface ItemIconProps {
  icon: ComponentType<{ size: number; color: string }>;
  color?: IconColor;
}

function ItemIcon({ icon, color = foregroundMuted }: ItemIconProps) {
  return <ThemedIcon icon={icon} size={14} color={color} />;
}

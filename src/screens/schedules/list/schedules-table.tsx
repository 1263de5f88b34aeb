/*
 * Draws one card with a row for each schedule, in the order given: sorting and filtering have to
 * be done before.
 */
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import type { AggregatedSchedule } from "./fetch-schedules";
import { ScheduleRow } from "./schedule-row";
import type { ScheduleListRow } from "./schedule-rows";

interface Props {
  rows: readonly ScheduleListRow[];
  onEditSchedule: (schedule: AggregatedSchedule) => void;
}

/**
 * The key includes the host, since two hosts may give the same schedule id. With the id alone,
 * React could not tell such rows and their pending marks apart.
 */
export function SchedulesTable({ rows, onEditSchedule }: Props) {
  return (
    <View style={styles.table}>
      <SettingsCard>
        {rows.map((row) => (
          <ScheduleRow key={`${row.schedule.serverId}:${row.schedule.id}`} row={row} onEdit={onEditSchedule} />
        ))}
      </SettingsCard>
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  table: { paddingHorizontal: { xs: spacing[3], md: spacing[6] } },
}));

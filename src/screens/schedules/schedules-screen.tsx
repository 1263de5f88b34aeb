/*
 * Puts together the header, the body with list and filters, and the sheet for making or editing a
 * schedule. The content holds three choices as state: host, status and the form asked for.
 * Schedules go from `useSchedules` through `useScheduleRows` to the body, and presses there come
 * back as changes of that state.
 */
import { useIsFocused } from "expo-router";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MenuHeader } from "@/chrome/header/menu-header";
import { ALL_HOSTS_OPTION_ID } from "@/chrome/host-picker-options";
import { useHosts } from "@/host-runtime/use-hosts";
import type { ScheduleFormRequest } from "./form/open-schedule-form-sheet";
import { ScheduleFormSheet } from "./form/schedule-form-sheet";
import type { ScheduleBucket } from "./list/resolve-schedule";
import { useScheduleRows } from "./list/use-schedule-rows";
import { useSchedules } from "./list/use-schedules";
import { SchedulesScreenBody } from "./schedules-screen-body";

/** The schedules of all hosts. While another screen is shown, it holds nothing and asks no host. */
export function SchedulesScreen() {
  const isFocused = useIsFocused();
  // Leaving the screen unmounts the content. On return the filters are back at runnable and all
  // hosts, and a form that was open is closed.
  return <View style={styles.screen}>{isFocused && <SchedulesScreenContent />}</View>;
}

/**
 * One shared array, so the rows hook gets the same value on each render until a list is loaded.
 */
const none: [] = [];

function SchedulesScreenContent() {
  const { t } = useTranslation();
  const hosts = useHosts();
  const [chosenHost, setChosenHost] = useState(ALL_HOSTS_OPTION_ID);
  const [statusFilter, setStatusFilter] = useState<ScheduleBucket>("runnable");
  // Null keeps the sheet without a request. Editing carries the schedule along, creating carries
  // none.
  const [request, setRequest] = useState<ScheduleFormRequest | null>(null);
  const { loadState, hostErrors, isError, refetch } = useSchedules();

  // The host may be gone by now.
  const host = hosts.find(({ serverId }) => serverId === chosenHost);
  // Setting state while rendering makes React render this component again at once. The condition
  // is false by then, so it doesn't loop. Without the reset, a removed host that is added again
  // would suddenly be filtered for.
  if (!host && chosenHost !== ALL_HOSTS_OPTION_ID) setChosenHost(ALL_HOSTS_OPTION_ID);
  const schedules = loadState.status === "loaded" ? loadState.data : none;
  // A host that is gone gives null, so even before the reset takes hold the rows are those of all
  // hosts.
  const rows = useScheduleRows(schedules, statusFilter, host?.serverId ?? null);
  return (
    <>
      <MenuHeader title={t("schedules.title")} />
      <SchedulesScreenBody
        rows={rows}
        loadState={loadState}
        hostErrors={hostErrors}
        showLoadError={isError && loadState.status !== "loaded"}
        statusFilter={statusFilter}
        onStatusFilterChange={setStatusFilter}
        hosts={hosts}
        selectedHost={host?.serverId ?? ALL_HOSTS_OPTION_ID}
        onSelectHost={setChosenHost}
        onRetry={refetch}
        onCreate={() => setRequest({ mode: "create" })}
        onEdit={(schedule) => setRequest({ mode: "edit", schedule })}
      />
      <ScheduleFormSheet request={request} onClose={() => setRequest(null)} />
    </>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
}));

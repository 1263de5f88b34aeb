/*
 * Chooses what stands under the header of the schedules screen: a spinner, a failure with a retry,
 * the empty state, or the filters with the table. `resolveSchedulesScreenBodyState` makes the
 * choice, and each of the first three returns early. Nothing is kept here: rows, filter and chosen
 * host come from the parent, and each press goes back to it through a callback.
 */
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { HostErrorsBanner } from "@/chrome/host-errors-banner";
import { HostFilter } from "@/chrome/host-filter";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { SegmentedControl } from "@/ui/controls/segmented-control";
import { Plus } from "@/ui/icons";
import { ScrollView } from "@/ui/scroll-view";
import type { AggregatedSchedule, ScheduleHost } from "./list/fetch-schedules";
import { resolveSchedulesScreenBodyState, type ScheduleBucket } from "./list/resolve-schedule";
import type { ScheduleListRow } from "./list/schedule-rows";
import { SchedulesTable } from "./list/schedules-table";
import type { SchedulesLoadState } from "./list/use-schedules";
import { SchedulesEmptyState, SchedulesEndedEmptyState } from "./schedules-empty-state";

/**
 * `rows` are already narrowed by status and host, while `loadState` holds the schedules of all
 * hosts. `rows` can therefore be empty although schedules are loaded.
 */
interface Props {
  rows: readonly ScheduleListRow[];
  loadState: SchedulesLoadState;
  hostErrors: readonly ScheduleHost[];
  /**
   * The parent sets this only while no list is loaded, so a later failure doesn't take away a list
   * already shown.
   */
  showLoadError: boolean;
  statusFilter: ScheduleBucket;
  onStatusFilterChange: (bucket: ScheduleBucket) => void;
  hosts: readonly HostProfile[];
  /**
   * A host's id, or the id that stands for all hosts.
   */
  selectedHost: string;
  onSelectHost: (id: string) => void;
  onRetry: () => void;
  onCreate: () => void;
  onEdit: (schedule: AggregatedSchedule) => void;
}

/**
 * The order here is the order of the segments. Each value is also the end of a translation key, so
 * a new one needs its text under "schedules.filters".
 */
const buckets: ScheduleBucket[] = ["runnable", "ended"];

export function SchedulesScreenBody(props: Props) {
  const { t } = useTranslation();
  const { rows, hostErrors, statusFilter, hosts, onCreate } = props;
  // Neither the filter nor the rows go in. A filter that leaves no row thus doesn't lead to the
  // "empty" view, which has no filter bar to undo it with.
  const state = resolveSchedulesScreenBodyState(props.loadState, props.showLoadError);
  if (state === "loading") {
    return (
      <View style={styles.center}>
        <LoadingSpinner size="large" />
      </View>
    );
  }
  // Here the query as a whole has failed. Single hosts that can't answer don't lead here; the
  // banner names them.
  if (state === "load-error") {
    return (
      <View style={styles.center}>
        <Text style={styles.loadError}>{t("schedules.loadFailed")}</Text>
        <Button variant="ghost" onPress={props.onRetry}>
          {t("schedules.tryAgain")}
        </Button>
      </View>
    );
  }
  // Made once for two places, the empty state and the top of the list.
  const errors = (
    <HostErrorsBanner
      errors={hostErrors}
      describe={({ serverName }) => t("schedules.hostLoadFailed", { host: serverName })}
    />
  );
  // The banner matters here too: the list may be empty only because a host couldn't answer.
  if (state === "empty") {
    return (
      <View style={styles.center}>
        {errors}
        <SchedulesEmptyState onCreate={onCreate} />
      </View>
    );
  }
  // The host filter needs at least two hosts to choose from. The banner's wrapper is left out when
  // there are no errors, since an empty one would still take up a gap in the list. If the filters
  // leave no row, the bar stays and the empty view that fits the chosen status stands below it.
  return (
    <>
      <View style={styles.filters}>
        <View style={styles.filterGroup}>
          {hosts.length > 1 && (
            <HostFilter
              hosts={hosts}
              selectedHost={props.selectedHost}
              onSelectHost={props.onSelectHost}
              triggerTestID="schedules-host-filter-trigger"
            />
          )}
          <SegmentedControl
            size="sm"
            options={buckets.map((value) => ({ value, label: t(`schedules.filters.${value}`) }))}
            value={statusFilter}
            onValueChange={props.onStatusFilterChange}
            testID="schedules-status-filter"
          />
        </View>
        <Button variant="outline" size="sm" leftIcon={Plus} onPress={onCreate}>
          {t("schedules.create")}
        </Button>
      </View>
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.list}>
        {hostErrors.length > 0 && <View style={styles.errors}>{errors}</View>}
        {rows.length > 0 ? (
          <SchedulesTable rows={rows} onEditSchedule={props.onEdit} />
        ) : (
          <View style={styles.center}>
            {statusFilter === "ended" ? <SchedulesEndedEmptyState /> : <SchedulesEmptyState onCreate={onCreate} />}
          </View>
        )}
      </ScrollView>
    </>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => {
  // Padding by breakpoint, the wider one from `md` up. The filters and the banner share it, so
  // their edges line up. The table isn't given it here.
  const side = { xs: spacing[3], md: spacing[6] };
  // `flexGrow` on `list` and `center` lets an empty view fill the height and stand in its middle,
  // while a long list can still grow and scroll.
  return {
    center: {
      flexGrow: 1,
      alignItems: "center",
      justifyContent: "center",
      gap: spacing[4],
      padding: spacing[6],
    },
    loadError: { color: colors.foregroundMuted, ...text.body },
    filters: {
      flexDirection: "row",
      flexWrap: "wrap",
      alignItems: "center",
      justifyContent: "space-between",
      gap: spacing[3],
      paddingHorizontal: side,
      paddingVertical: spacing[4],
    },
    filterGroup: { flexShrink: 1, flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: spacing[2] },
    list: { flexGrow: 1, gap: spacing[4], paddingBottom: spacing[6] },
    errors: { paddingHorizontal: side },
  };
});

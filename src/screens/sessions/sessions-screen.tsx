/*
 * Lists the sessions of one host or of all, narrowed by a search. What is typed and which host is
 * chosen are state of the content component; both go into the history hook, the text after a
 * delay. What the hook gives back decides, in this order, between spinner, list, error and empty
 * state. The same result feeds the filters, the banner with host errors and the end of the list.
 */
import { useIsFocused } from "expo-router";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MenuHeader } from "@/chrome/header/menu-header";
import { HostErrorsBanner } from "@/chrome/host-errors-banner";
import { HostFilter } from "@/chrome/host-filter";
import { ALL_HOSTS_OPTION_ID } from "@/chrome/host-picker-options";
import { useHosts } from "@/host-runtime/use-hosts";
import { AfterAMoment } from "@/ui/after-a-moment";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { useDebouncedValue } from "@/ui/use-debounced-value";
import { useAgentHistory, type AgentHistoryView } from "./history/use-agent-history";
import { AgentList } from "./list/agent-list";
import { SearchField } from "./search-field";
import { SessionsEmptyState } from "./sessions-empty-state";

/** The sessions of all hosts. While another screen is shown, it holds nothing and asks no host. */
export function SessionsScreen() {
  // Leaving the screen unmounts the content and drops its state. On coming back the search is
  // empty and all hosts are chosen again.
  const isFocused = useIsFocused();
  return <View style={styles.screen}>{isFocused && <SessionsScreenContent />}</View>;
}

function SessionsScreenContent() {
  const { t } = useTranslation();
  const hosts = useHosts();
  const [chosenHost, setChosenHost] = useState(ALL_HOSTS_OPTION_ID);
  const [searchText, setSearchText] = useState("");
  // Serves as the key of the search field: a new number mounts a new field, which starts from the
  // emptied `searchText`.
  const [clearings, setClearings] = useState(0);
  const [isRefreshing, setRefreshing] = useState(false);
  // Trimmed after the delay, and for the query alone: " foo " stays as typed in the field and is
  // searched as "foo". Spaces alone give "", which counts as no search.
  const search = useDebouncedValue(searchText, 200).trim();

  // The host may be gone by now.
  const host = hosts.find(({ serverId }) => serverId === chosenHost);
  // Set while rendering, so React renders again at once with the new choice, before the children.
  // The second pass finds the condition false, so this cannot loop. Without it a host that comes
  // back later would be chosen again by itself.
  if (!host && chosenHost !== ALL_HOSTS_OPTION_ID) setChosenHost(ALL_HOSTS_OPTION_ID);
  // No `serverId` means all hosts, which also holds for the pass in which the chosen one is
  // missing.
  const history = useAgentHistory({ serverId: host?.serverId, search });
  const { agents, hostErrors, isSearchSupported } = history;
  // Text may be left over from a host that can be searched. When search is not supported, the
  // field is hidden, and the list and the empty state must then not speak of a search.
  const isSearching = isSearchSupported && search !== "";

  // Used by the list and by the button below an error. Both show the same flag, and neither waits
  // for the promise.
  async function refresh(): Promise<void> {
    setRefreshing(true);
    await history.refreshAll();
    setRefreshing(false);
  }

  function renderSessions() {
    // Comes first, as an empty result during the first load would otherwise pass for "no
    // sessions".
    if (history.isInitialLoad) {
      return (
        <View style={styles.center}>
          <AfterAMoment>
            <LoadingSpinner size="large" />
          </AfterAMoment>
        </View>
      );
    }
    // Sessions go before the error: what could be loaded stays on screen, and failures of single
    // hosts are told by the banner above.
    if (agents.length > 0) {
      return (
        <AgentList
          agents={agents}
          isRefreshing={isRefreshing}
          onRefresh={() => void refresh()}
          listFooterComponent={<ListEnd history={history} />}
          search={isSearching ? search : ""}
        />
      );
    }
    // Must stand before the empty state, or a failed load would read as if there were no sessions.
    if (history.isError) {
      return (
        <View style={styles.center}>
          <Text style={styles.note}>Unable to load sessions</Text>
          <Button variant="ghost" loading={isRefreshing} onPress={() => void refresh()}>
            Try again
          </Button>
        </View>
      );
    }
    return (
      <SessionsEmptyState
        isSearching={isSearching}
        isAllHosts={!host}
        onClearSearch={() => {
          // Emptying the parent's text also hides the clear button, since that follows `value`.
          // The count then replaces the field.
          setSearchText("");
          setClearings((count) => count + 1);
        }}
      />
    );
  }

  // The row of filters is left out when it would have nothing in it: with one host and no search,
  // its padding would be an empty gap.
  return (
    <>
      <MenuHeader title={t("sessions.title")} />
      {(isSearchSupported || hosts.length > 1) && (
        <View style={styles.filters}>
          {isSearchSupported && (
            <SearchField
              // Its text is its own, so that another one takes its place.
              key={clearings}
              value={searchText}
              onChangeText={setSearchText}
              placeholder={t("sessions.searchPlaceholder")}
              clearAccessibilityLabel={t("sessions.actions.clearSearch")}
            />
          )}
          {hosts.length > 1 && (
            <HostFilter
              hosts={hosts}
              selectedHost={host?.serverId ?? ALL_HOSTS_OPTION_ID}
              onSelectHost={setChosenHost}
              triggerTestID="sessions-host-filter-trigger"
              hostOptionTestID={(serverId) => `sessions-host-filter-item-${serverId}`}
            />
          )}
        </View>
      )}
      {hostErrors.length > 0 && (
        // The list would jump for every line that is down for a moment.
        <AfterAMoment>
          <View style={styles.errors}>
            <HostErrorsBanner
              errors={hostErrors}
              describe={({ serverName }) => t("sessions.hostLoadFailed", { host: serverName })}
            />
          </View>
        </AfterAMoment>
      )}
      {renderSessions()}
    </>
  );
}

/** How the list goes on. */
function ListEnd({ history }: { history: AgentHistoryView }) {
  const { t } = useTranslation();
  const { isSearchTruncated, hasMore, isLoadingMore, loadMore } = history;
  // A cut-off search wins over `hasMore`: it shows the note and no button. When neither holds, the
  // list just ends.
  if (!isSearchTruncated && !hasMore) return null;
  return (
    <View style={styles.end}>
      {isSearchTruncated ? (
        <Text style={styles.note}>{t("sessions.tooManyMatches")}</Text>
      ) : (
        <Button variant="ghost" disabled={isLoadingMore} onPress={loadMore}>
          {t(isLoadingMore ? "common.loading" : "sessions.actions.loadMore")}
        </Button>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => {
  // Shared, so that the filters and the error banner keep the same distance from the edge at each
  // width.
  const side = { xs: spacing[3], md: spacing[6] };
  return {
    screen: { flex: 1, backgroundColor: colors.surface0 },
    filters: {
      flexDirection: "row",
      alignItems: "center",
      gap: spacing[2],
      paddingHorizontal: side,
      paddingTop: spacing[4],
      paddingBottom: spacing[2],
    },
    errors: { paddingHorizontal: side, paddingVertical: spacing[2] },
    center: { flex: 1, alignItems: "center", justifyContent: "center", gap: spacing[3], padding: spacing[6] },
    note: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
    end: { alignItems: "center", paddingVertical: spacing[4] },
  };
});

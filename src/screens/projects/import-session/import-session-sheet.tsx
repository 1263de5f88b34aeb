/*
 * Turns what the user has set (search text, scope, provider filter) into one question, puts it to
 * each enabled provider of the host, and draws the answers as a single list. The provider snapshot
 * says whom to ask, `useSessionLists` returns a list for each of them, and the helpers of
 * `session-lists` and `session-texts` derive rows, errors and notices from these. A pressed row
 * goes to `useImportStep`, which reports back through the callbacks in the props. State that no
 * longer fits is corrected while drawing, not in an effect afterwards.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { DaemonClient } from "@/client/daemon-client";
import { useHostName } from "@/host-runtime/use-hosts";
import { useProvidersSnapshot } from "@/providers/snapshot/use-providers-snapshot";
import { useHostFeature } from "@/session/host-features";
import { Button } from "@/ui/controls/button";
import { RotateCw } from "@/ui/icons";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useOpening } from "@/ui/sheets/use-opening";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useDebouncedValue } from "@/ui/use-debounced-value";
import { useStableEvent } from "@/ui/use-stable-event";
import { ProviderFilter } from "./provider-filter";
import {
  aggregateSessionEntries,
  buildProviderLabelMap,
  collectProviderErrorRows,
  hasMoreSessions,
  nextPageLimit,
  PER_PROVIDER_LIMIT,
  requiresImportSessionsHostUpgrade,
  resolveProvidersToFetch,
  sumFilteredAlreadyImportedCount,
} from "./session-lists";
import { SessionRows } from "./session-rows";
import { ALL_FILTER_VALUE, computeEmptyState } from "./session-texts";
import { ProviderErrorBanner, SheetEmptyState, SheetStatusMessages } from "./sheet-notices";
import { useImportStep, type ImportOutcome } from "./use-import-step";
import { sessionListsKey, useSessionLists } from "./use-session-lists";

/**
 * The inherited callbacks are handed on to `useImportStep` as they are. The sheet itself uses
 * `onClose` too.
 */
interface Props extends ImportOutcome {
  visible: boolean;
  /**
   * While this is null no lists are asked for, and the body of the sheet holds nothing but status
   * messages.
   */
  client: DaemonClient | null;
  serverId: string;
  /** Of the workspace that it is opened for. */
  cwd?: string | undefined;
  /**
   * When set, the host must be able to import into a workspace, or the upgrade notice takes the
   * place of the list.
   */
  workspaceId?: string | undefined;
}

const SEARCH_PAUSE_MS = 200;
/**
 * Put back as a whole at each opening. The page limit is not part of it, since that follows the
 * question and not the opening.
 */
const atOpening = { search: "", showsAll: false, provider: ALL_FILTER_VALUE };

/** Lists what was begun with the providers' own tools on one host, and goes on with it as an agent. */
export default function ImportSessionSheet({ visible, client, serverId, cwd, workspaceId, ...outcome }: Props) {
  const { t } = useTranslation();
  const queryClient = useQueryClient();
  const isCompact = useIsCompactFormFactor();
  const [view, setView] = useState(atOpening);
  // The header's search field is not given the text back from `view`, so resetting the state alone
  // would not reach it. It gets the key of the opening as its `resetKey`.
  const { key } = useOpening(visible, () => setView(atOpening));
  const { search, showsAll } = view;

  // A missing or empty `cwd` counts as no scope, just like "Show all": null stands for the whole
  // host.
  const scopeDirectory = (!showsAll && cwd) || null;
  const isScopedListing = scopeDirectory !== null;
  const supportsSearch = useHostFeature(serverId, "importSessionSearch");
  // Trimmed after the pause, so a space typed behind a word leads to the same question and asks
  // nothing new.
  const settledSearch = useDebouncedValue(search, SEARCH_PAUSE_MS).trim();
  // An emptied search field counts at once, without the pause for typing.
  const query = supportsSearch && search.trim() ? settledSearch : "";

  // Set back in this very drawing, or every provider would first be asked for too much.
  const listing = JSON.stringify([scopeDirectory, query]);
  // The limit is kept together with the question it was raised for. After "Load more" it may be 45
  // for an empty search; once "a 7" is searched, `listing` differs and the limit reads 15 at once.
  // The question is a string so that it can be compared by value.
  const [page, setPage] = useState({ listing, limit: PER_PROVIDER_LIMIT });
  const limit = page.listing === listing ? page.limit : PER_PROVIDER_LIMIT;
  // React draws again right away when state is set while drawing. The condition no longer holds
  // then, which is what ends the repetition.
  if (page.listing !== listing) setPage({ listing, limit });

  const { entries, supportsSnapshot } = useProvidersSnapshot(serverId, { cwd: scopeDirectory, enabled: visible });
  const supportsWorkspaceTarget = useHostFeature(serverId, "importSessionWorkspaceTarget");
  const needsUpgrade = requiresImportSessionsHostUpgrade({ supportsSnapshot, workspaceId, supportsWorkspaceTarget });
  // Null means that the providers are not known or must not be asked, an empty array that none is
  // enabled. The notice about missing providers depends on this difference.
  const providersToFetch = needsUpgrade ? null : resolveProvidersToFetch(supportsSnapshot, entries);
  const labels = buildProviderLabelMap(entries);
  // The lists stand in the order of `providersToFetch`. The error rows and the retry button find a
  // provider's list by that index, so neither array may be sorted or filtered alone.
  const lists = useSessionLists({
    providersToFetch,
    visible: visible && client !== null,
    serverId,
    cwd: scopeDirectory,
    query,
    limit,
  });

  // `toSorted` makes a copy for the filter menu and leaves the order that the lists rely on
  // untouched. It compares ids, not labels.
  const providers = (providersToFetch ?? []).toSorted((one, other) => (one < other ? -1 : 1));
  // A provider that is no longer offered, for example because it was disabled, falls back to all;
  // otherwise the list would stay empty under a filter that the menu does not contain. The same
  // happens while the providers are unknown, and the earlier choice does not return.
  const selectedProvider = providers.includes(view.provider) ? view.provider : ALL_FILTER_VALUE;
  if (selectedProvider !== view.provider) setView({ ...view, provider: selectedProvider });
  const sessions = aggregateSessionEntries(lists);
  const visibleSessions =
    selectedProvider === ALL_FILTER_VALUE
      ? sessions
      : sessions.filter(({ providerId }) => providerId === selectedProvider);

  // Missing snapshot entries count as loading just where the host supports snapshots; elsewhere
  // they would never come. A list that shows the previous answer is not pending, so `isRefreshing`
  // is what tells that it is still being fetched.
  const isLoadingSessions = (supportsSnapshot && !entries) || lists.some(({ isPending }) => isPending);
  const isRefreshing = lists.some(({ isFetching }) => isFetching);
  const errorRows = collectProviderErrorRows(providersToFetch, lists, labels);
  // `every` is true for an empty array, so without this guard no lists at all would count as all
  // failed and all settled.
  const hasLists = lists.length > 0;
  const { showEmptyState, emptyStateTitle } = computeEmptyState({
    isLoadingSessions,
    allQueriesErrored: hasLists && lists.every(({ isError }) => isError),
    isQueryingProviders: hasLists,
    allQueriesSettled: hasLists && lists.every(({ isPending }) => !isPending),
    selectedProvider,
    hasQuery: query !== "",
    aggregatedCount: sessions.length,
    visibleCount: visibleSessions.length,
    totalAlreadyImportedCount: sumFilteredAlreadyImportedCount(lists),
    providerLabelById: labels,
  });

  // Gets the workspace's own `cwd` even after "Show all", along with `isScopedListing` to tell
  // from which kind of list a row was pressed.
  const { importSession, importingKey, hasFailed } = useImportStep({
    serverId,
    cwd,
    workspaceId,
    isScopedListing,
    ...outcome,
  });
  const pressSession = useStableEvent(importSession);
  // Guards all parts below except the status messages, which have to explain why the rest is
  // missing.
  const isUsable = client !== null && !needsUpgrade;

  return (
    <AdaptiveModalSheet
      visible={visible}
      onClose={outcome.onClose}
      snapPoints={["70%", "92%"]}
      desktopMaxWidth={560}
      // As high as a full list from the start, so that nothing jumps when that comes.
      desktopHeight={640}
      header={{
        title: t("importSession.title"),
        subtitle: (
          <ScopeSubtitle
            serverId={serverId}
            isScoped={isScopedListing}
            onShowAll={() => setView({ ...view, showsAll: true })}
          />
        ),
        actions: (
          <RefreshAction
            isRefreshing={isRefreshing}
            onPress={() => void queryClient.invalidateQueries({ queryKey: sessionListsKey(serverId, scopeDirectory) })}
          />
        ),
        ...(supportsSearch && {
          search: {
            placeholder: t("importSession.searchPlaceholder"),
            resetKey: key,
            // Where there is a keyboard that does not cover half of the list.
            autoFocus: !isCompact,
            // Starts from the state as it is when the text comes, so a handler kept from an
            // earlier drawing cannot bring back an old scope or filter.
            onChange: (text) => setView((current) => ({ ...current, search: text })),
          },
        }),
      }}
    >
      <View style={styles.content}>
        {isUsable && providers.length > 1 && (
          <ProviderFilter
            serverId={serverId}
            providers={providers}
            labels={labels}
            selected={selectedProvider}
            onSelect={(provider) => setView({ ...view, provider })}
          />
        )}
        <SheetStatusMessages
          isClientReady={client !== null}
          needsUpgrade={needsUpgrade}
          hasNoProviders={providersToFetch?.length === 0}
          isLoading={isLoadingSessions && visibleSessions.length === 0}
          hasFailedImport={hasFailed}
        />
        {isUsable && errorRows.length > 0 && (
          <ProviderErrorBanner
            rows={errorRows}
            onRetry={(provider) => void lists[providersToFetch?.indexOf(provider) ?? -1]?.refetch()}
          />
        )}
        {isUsable && visibleSessions.length > 0 && (
          <SessionRows
            serverId={serverId}
            sessions={visibleSessions}
            showsFolders={!isScopedListing}
            importingKey={importingKey}
            onPress={pressSession}
          />
        )}
        {isUsable && hasMoreSessions(lists, limit) && (
          <Button
            variant="ghost"
            disabled={isRefreshing}
            onPress={() => setPage({ listing, limit: nextPageLimit(limit) })}
          >
            {t("importSession.actions.loadMore")}
          </Button>
        )}
        {isUsable && showEmptyState && <SheetEmptyState title={emptyStateTitle} />}
      </View>
    </AdaptiveModalSheet>
  );
}

interface SubtitleProps {
  serverId: string;
  isScoped: boolean;
  /**
   * Leads one way: the button is gone once the whole host is listed, and the workspace's scope
   * returns with the next opening.
   */
  onShowAll: () => void;
}

/** Whose sessions are listed. */
function ScopeSubtitle({ serverId, isScoped, onShowAll }: SubtitleProps) {
  const { t } = useTranslation();
  const host = useHostName(serverId);
  return (
    <View style={styles.subtitle}>
      <Text numberOfLines={1} style={styles.scope}>
        {isScoped ? t("importSession.scope.workspace") : t("importSession.scope.host", { host })}
      </Text>
      {isScoped && (
        <Button
          size="xs"
          variant="ghost"
          hitSlop={8}
          style={styles.showAll}
          textStyle={styles.showAllText}
          onPress={onShowAll}
        >
          {t("importSession.actions.showAll")}
        </Button>
      )}
    </View>
  );
}

/**
 * The button has an icon and no text, so its name comes from the accessibility label. Its press
 * invalidates by the beginning of the query key: matching lists in use are fetched again at once,
 * the others are marked stale for their next use.
 */
function RefreshAction({ isRefreshing, onPress }: { isRefreshing: boolean; onPress: () => void }) {
  const { t } = useTranslation();
  return (
    <Button
      size="sm"
      variant="ghost"
      leftIcon={RotateCw}
      loading={isRefreshing}
      accessibilityLabel={t("importSession.actions.refresh")}
      style={styles.refresh}
      onPress={onPress}
    />
  );
}

/**
 * Controls are 44 high on narrow screens, for fingers, and lower from `md` up. There the
 * subtitle's `minHeight` equals that of the button, so the row keeps its height when "Show all"
 * disappears.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  content: { flexGrow: 1, gap: spacing[3] },
  subtitle: { flexDirection: "row", alignItems: "center", gap: spacing[1], minHeight: 28 },
  showAll: { minHeight: { xs: 44, md: 28 } },
  showAllText: { color: colors.foreground },
  refresh: { minWidth: { xs: 44, md: 32 }, minHeight: { xs: 44, md: 32 }, paddingHorizontal: 0 },
  scope: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
}));

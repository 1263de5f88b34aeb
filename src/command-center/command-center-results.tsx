/*
 * Builds one flat list of sections from contributions, workspaces, agents and files, and keeps one
 * result in it active. Arrow keys come in through the handle and change a requested id, from which
 * each render derives the active one; an effect then scrolls its row into view. Enter and a press
 * on a row both end in select, which closes the command center and runs the result.
 */
import { useEffect, useImperativeHandle, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type FlatList as NativeFlatList } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useCommandCenterContributions } from "@/ui/commands/use-command-center-contributions";
import { keyboardShortcutsStore, type CommandCenterScope } from "@/ui/keyboard/keyboard-shortcuts-store";
import { swallowSecondClick } from "@/ui/overlays/swallow-second-click";
import { useScrollKit } from "@/ui/sheets/scroll-kit";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { agentSearchFields, compareWorkspacesByTitle, sortAgents } from "./built-in-results";
import type { KeyHandlerRef } from "./command-center-keys";
import { filterAndRankBuiltInResults, filterAndRankWorkspaces } from "./ranking";
import { ResultRow } from "./result-row";
import type { AgentResult, CommandCenterResult } from "./results";
import { SectionRow } from "./section-row";
import {
  buildContributionSections,
  moveActiveResultId,
  PINNED_SECTION_BAND,
  preserveActiveResultId,
  projectCommandCenterRows,
  type CommandCenterRow,
} from "./sections";
import { useBuiltInRows } from "./use-built-in-rows";
import type { WorkspaceFileSearch } from "./use-workspace-file-search";

interface Props {
  query: string;
  scope: CommandCenterScope;
  search: WorkspaceFileSearch;
  /**
   * Filled in by this component, for the search above it to call.
   */
  keys: KeyHandlerRef;
}

const compareAgents = (one: AgentResult, other: AgentResult) => sortAgents(one.agent, other.agent);

/**
 * The hooks run in the file scope too, since hooks may not be skipped; only the sections made from
 * their results are left out.
 */
function useRows({ query, scope, search: { files } }: Omit<Props, "keys">) {
  const { t } = useTranslation();
  const { contributions } = useCommandCenterContributions();
  const { workspaces, agents } = useBuiltInRows();
  const isCompact = useIsCompactFormFactor();
  return useMemo(() => {
    const pinned = { band: PINNED_SECTION_BAND };
    const fileSection = { ...pinned, id: "files", rank: 4, title: t("shell.commandCenter.files"), results: files };
    // The query is not applied to files here: they are taken as the search delivers them.
    if (scope === "files") return projectCommandCenterRows([fileSection], { isCompact });
    const sections = [
      ...buildContributionSections(contributions, query),
      {
        ...pinned,
        id: "workspaces",
        rank: 2,
        title: t("shell.commandCenter.workspaces"),
        results: filterAndRankWorkspaces(workspaces, query, compareWorkspacesByTitle),
      },
      {
        ...pinned,
        id: "agents",
        rank: 3,
        title: t("shell.commandCenter.agents"),
        results: filterAndRankBuiltInResults(agents, query, agentSearchFields, compareAgents),
      },
      fileSection,
    ];
    return projectCommandCenterRows(sections, { isCompact });
  }, [t, contributions, workspaces, agents, files, query, scope, isCompact]);
}

/** What runs may empty the place that the keyboard goes back to, so it runs in the same turn. */
function select(result: CommandCenterResult): void {
  swallowSecondClick();
  // The store says closed before the result runs, so a second report of the same Enter is turned
  // away and cannot run it twice.
  keyboardShortcutsStore.getState().setCommandCenterOpen(false);
  result.run();
}

/** All that fits what was typed, to be gone through with the arrow keys. */
export default function CommandCenterResults({ keys, ...input }: Props) {
  const { t } = useTranslation();
  const { FlatList } = useScrollKit();
  const { query, search } = input;
  const { rows, selectableResults, rowIndexByResultId, offsets } = useRows(input);

  const [requestedId, setRequestedId] = useState<string | null>(null);
  const [lastQuery, setLastQuery] = useState(query);
  // Setting state while rendering makes React render again before anything is shown. An effect
  // would come later, and for a moment the choice made for the old query would still be on screen.
  if (lastQuery !== query) {
    setLastQuery(query);
    setRequestedId(null);
  }
  // In the render that first sees a new query, requestedId still holds the old choice, so null is
  // passed for it. The active id is derived and never stored, so it follows the results as they
  // change.
  const activeId = preserveActiveResultId(lastQuery === query ? requestedId : null, selectableResults);

  // Without a dependency list the handle is replaced on every commit, so it works with the latest
  // results and active id.
  useImperativeHandle(keys, () => (name) => {
    if (name === "ArrowDown" || name === "ArrowUp") {
      const direction = name === "ArrowDown" ? "next" : "previous";
      // The updater starts from the newest id, so presses that arrive before a render add up: two
      // quick ArrowDowns from the first of three results end on the third.
      setRequestedId((id) =>
        moveActiveResultId(preserveActiveResultId(id, selectableResults), selectableResults, direction),
      );
      // With nothing to move through, the key counts as unhandled, and a page keeps its default
      // behaviour for it.
      return selectableResults.length > 0;
    }
    const active = name === "Enter" && selectableResults.find(({ id }) => id === activeId);
    if (active) select(active);
    return Boolean(active);
  });

  const list = useRef<NativeFlatList<CommandCenterRow>>(null);
  // What is visible at the moment. A ref suits it, since scrolling writes to it constantly and
  // nothing drawn depends on it.
  const sight = useRef({ offset: 0, length: 0 });
  function keepActiveInSight(): void {
    const index = activeId === null ? undefined : rowIndexByResultId.get(activeId);
    const { offset, length } = sight.current;
    // Until the first layout the length is 0 and nothing can be judged; onLayout calls again once
    // it is known.
    if (index === undefined || length <= 0) return;
    // With the first result its section's title comes into sight too.
    const top = activeId === selectableResults[0]?.id ? 0 : offsets[index]!;
    const bottom = offsets[index]! + rows[index]!.height;
    // Scrolls as little as possible. With 400 visible from offset 100, a row from 480 to 520 gives
    // 120, one from 60 to 100 gives 60, and one from 200 to 240 leaves 100 as it is.
    const target = bottom > offset + length ? bottom - length : top < offset ? top : offset;
    if (target === offset) return;
    // Noted at once, so that another call before the scroll event arrives already reckons with the
    // new offset.
    sight.current.offset = target;
    list.current?.scrollToOffset({ offset: target, animated: false });
  }
  // The rows count too: the active result may stay the same while results above it come or go and
  // shift it.
  useEffect(keepActiveInSight, [activeId, rows, offsets, rowIndexByResultId, selectableResults]);

  if (rows.length === 0) {
    // While files are still being sought, or after the search failed, an empty list does not prove
    // that nothing matches, so nothing is claimed.
    const isSettled = !search.loading && search.error === null;
    return (
      <View testID="command-center-results" style={styles.list}>
        {isSettled && <Text style={styles.empty}>{t("shell.commandCenter.noMatches")}</Text>}
      </View>
    );
  }
  // Heights and offsets are known beforehand, so the list can jump to rows it has not rendered
  // yet. Passing activeId as extraData redraws the rows when only the highlight moves.
  return (
    <FlatList<CommandCenterRow>
      ref={list}
      testID="command-center-results"
      data={rows}
      extraData={activeId}
      keyExtractor={({ key }) => key}
      renderItem={({ item }) =>
        item.kind === "section" ? (
          <SectionRow title={item.title} divider={item.divider} height={item.height} />
        ) : (
          <ResultRow result={item.result} height={item.height} isActive={item.key === activeId} onSelect={select} />
        )
      }
      getItemLayout={(_, index) => ({ index, length: rows[index]?.height ?? 0, offset: offsets[index] ?? 0 })}
      initialNumToRender={12}
      maxToRenderPerBatch={10}
      windowSize={5}
      keyboardShouldPersistTaps="always"
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        sight.current.offset = nativeEvent.contentOffset.y;
      }}
      onLayout={({ nativeEvent }) => {
        // A keyboard that comes up can shrink the list and push the active row out of sight, so
        // its place is checked again.
        sight.current.length = nativeEvent.layout.height;
        keepActiveInSight();
      }}
      style={fill}
    />
  );
}

// A sheet's own list knows nothing of themed styles.
const fill = { flex: 1, minHeight: 0 };

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  list: fill,
  empty: { padding: spacing[6], textAlign: "center", color: colors.foregroundMuted, ...text.body },
}));

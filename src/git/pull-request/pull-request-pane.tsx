/*
 * Lays out a loaded pull request as one virtualized list: toolbar, header, checks and activity
 * head form the list's header, and the timeline entries are its rows. Which sections are open and
 * which entries are collapsed is state kept here, while the pull request itself comes in through
 * the props. Entry cards change that state through a shared set of actions, which also carries the
 * way into the chat. Checks, single entries and the whole timeline are added to the chat through
 * the same hook.
 */
import { useState } from "react";
import { StyleSheet } from "react-native-unistyles";
import { useScrollKit } from "@/ui/sheets/scroll-kit";
import { getForgePresentation } from "../forge/forge-presentation";
import { collapseActivity, expandActivity, getActivityState, getCollapsedEntryIds } from "./activity-state";
import { ActivitySectionHead } from "./activity-section-head";
import type { CardActions } from "./cards/card-actions";
import { TimelineEntryCard } from "./cards/timeline-entry-card";
import { PullRequestChecks } from "./checks/pull-request-checks";
import { PullRequestHeader } from "./pull-request-header";
import { PullRequestToolbar } from "./pull-request-toolbar";
import type { PrPaneData } from "./pull-request";
import type { PrTimelineEntry } from "./timeline";
import { useAddToChat } from "./use-add-to-chat";
import type { ActivityGap } from "./use-pr-pane-data";

interface Props {
  serverId: string;
  cwd: string;
  data: PrPaneData;
  /**
   * While true, the list shows no entries even if the data holds some, and the activity head is
   * told to show that it is loading.
   */
  activityLoading: boolean;
  /** Set when what was said of the pull request could not be loaded. */
  activityGap?: ActivityGap | null;
  /** Whose composers get what is added to the chat. */
  workspaceAttachmentScopeKey: string;
}

/**
 * One array for all renders, so a closed or loading list gets the same data each time and not a
 * new empty array that looks like a change.
 */
const none: PrTimelineEntry[] = [];

/**
 * A pull request: how it stands, its checks, and all that was said of it. There may be hundreds of comments, so everything
 * is one list, and only what is near the screen is drawn.
 */
export function PullRequestPane(props: Props) {
  const { serverId, cwd, data, activityLoading, activityGap = null, workspaceAttachmentScopeKey: scopeKey } = props;
  const { forge, number, title, url, repoOwner, repoName, timeline } = data;
  const { FlatList } = useScrollKit();
  const { brandLabel } = getForgePresentation(forge);
  const [areChecksOpen, setAreChecksOpen] = useState(true);
  const [isActivityOpen, setIsActivityOpen] = useState(true);
  // The function is passed and not called, so React runs it once for the first render.
  const [activityState, setActivityState] = useState(getActivityState);
  // Worked out anew from the state, the number and the timeline on each render, so entries that
  // arrive later are judged too without being copied into the state.
  const collapsedEntryIds = getCollapsedEntryIds(activityState, { prNumber: number, entries: timeline });
  const chat = useAddToChat({ serverId, cwd, scopeKey }, { forge, number, title, url, repoOwner, repoName });
  const actions: CardActions = {
    brandLabel,
    addToChat: chat.addItem,
    // The flag tells how the entry stands now, so a collapsed one is expanded and the other way
    // round. The change is applied to the latest state and not to the one of this render, so two
    // toggles in quick succession both count.
    onToggleCollapsed: (activityId, isCollapsed) => {
      const change = isCollapsed ? expandActivity : collapseActivity;
      setActivityState((state) => change(state, { prNumber: number, activityId }));
    },
  };
  // An element and not a component made in place: a component function created here would be a new
  // type on each render, and the list would then mount the whole head again and lose the state
  // inside it.
  const head = (
    <>
      <PullRequestToolbar serverId={serverId} cwd={cwd} url={url} brandLabel={brandLabel} />
      <PullRequestHeader data={data} />
      <PullRequestChecks
        serverId={serverId}
        cwd={cwd}
        data={data}
        open={areChecksOpen}
        onToggle={() => setAreChecksOpen(!areChecksOpen)}
        onAddLogsToChat={chat.addCheck}
        loadingCheckKeys={chat.loadingCheckKeys}
      />
      <ActivitySectionHead
        serverId={serverId}
        cwd={cwd}
        activity={data.activity}
        isLoading={activityLoading}
        gap={activityGap}
        open={isActivityOpen}
        onToggle={() => setIsActivityOpen(!isActivityOpen)}
        onAddAllToChat={() => chat.addAll(timeline)}
      />
    </>
  );
  // Closing the activity empties the rows but leaves the head, and with it the button to open it
  // again. Rows are keyed by entry id, which therefore has to be unique within the timeline. A
  // window of 7 keeps about three screens drawn above and three below the visible one.
  return (
    <FlatList
      testID="pr-pane"
      data={isActivityOpen && !activityLoading ? timeline : none}
      keyExtractor={({ id }) => id}
      ListHeaderComponent={head}
      renderItem={({ item: entry }) => (
        <TimelineEntryCard
          entry={entry}
          collapsed={collapsedEntryIds.has(entry.id)}
          collapsedEntryIds={collapsedEntryIds}
          actions={actions}
        />
      )}
      initialNumToRender={8}
      windowSize={7}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      style={styles.pane}
      contentContainerStyle={styles.content}
    />
  );
}

const styles = StyleSheet.create(({ colors, spacing }) => ({
  pane: { flex: 1, backgroundColor: colors.surfaceSidebar },
  content: { paddingBottom: spacing[8] },
}));

/*
 * Draws one entry of the timeline, picking by `kind` between a review, a single activity and a
 * thread. Fold state comes from outside: `collapsed` speaks for the entry itself, and a review
 * looks up its nested threads in `collapsedEntryIds`. Presses travel back through `actions` with
 * an id and the present state. The whole is memoised by identity, so entries, actions and the set
 * must be replaced when they change, not mutated, and kept the same object when they don't.
 */
import { memo, useRef } from "react";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { canAddPullRequestActivityToChat } from "../context-attachments";
import type { PrReviewEntry, PrSingleEntry, PrTimelineEntry } from "../timeline";
import { PressableActivityHeader } from "./activity-header";
import type { CardActions } from "./card-actions";
import { ActivityKebab } from "./card-menu";
import { ActivityBody, AddToChatButton, AddToChatFooter, CommentCount } from "./card-parts";
import { ThreadBlock } from "./thread-block";
import { useRevealOnHover } from "./use-reveal-on-hover";

/**
 * Generic so that each card below receives the entry type already narrowed to its own kind.
 */
interface Props<Entry> {
  entry: Entry;
  collapsed: boolean;
  actions: CardActions;
}

/**
 * A prop added here has to join the comparison given to `memo` as well, or a change in it alone
 * won't redraw the card. The set is compared just for reviews: folding something elsewhere makes a
 * new set, which would otherwise redraw single activities and threads that don't read it.
 */
interface CardProps extends Props<PrTimelineEntry> {
  /** All that are folded, for the threads inside of reviews. */
  collapsedEntryIds: ReadonlySet<string>;
}

/** One row of a pull request's activity. The list draws it anew only for something of its own. */
export const TimelineEntryCard = memo(
  function TimelineEntryCard({ entry, collapsedEntryIds, ...card }: CardProps) {
    // `collapsedEntryIds` was taken out of `card`, so the review gets it explicitly. What remains
    // after both returns is a thread, which `ThreadBlock` draws without a card of its own.
    if (entry.kind === "review") return <ReviewCard {...card} entry={entry} collapsedEntryIds={collapsedEntryIds} />;
    if (entry.kind === "single") return <SingleActivityCard {...card} entry={entry} />;
    return (
      <View testID="pr-pane-activity-row" style={styles.card}>
        <ThreadBlock {...card} thread={entry} />
      </View>
    );
  },
  (before, after) =>
    before.entry === after.entry &&
    before.actions === after.actions &&
    before.collapsed === after.collapsed &&
    (after.entry.kind !== "review" || before.collapsedEntryIds === after.collapsedEntryIds),
);

function SingleActivityCard({ entry: { id, activity }, collapsed, actions }: Props<PrSingleEntry>) {
  const view = useRef<HostInstance>(null);
  const { actionsVisible, setMenuOpen } = useRevealOnHover(view);
  // Used in just one of the two layouts, but called before the branch, since hooks must run in the
  // same order even when an edit gives an empty body some text.
  const openUrl = useOpenExternalUrl();
  const { addToChat, onToggleCollapsed } = actions;
  // Built once, as both layouts below put the same menu in their header.
  const menu = (
    <ActivityKebab activity={activity} actions={actions} visible={actionsVisible} onOpenChange={setMenuOpen} />
  );
  // An approval without a word: there is nothing to unfold.
  if (!activity.body.trim()) {
    // No `expanded` is passed, as this header doesn't fold: a press opens the activity's page
    // instead of calling `onToggleCollapsed`.
    return (
      <View ref={view} collapsable={false} testID="pr-pane-activity-row" style={styles.event}>
        <PressableActivityHeader
          activity={activity}
          avatarSize={20}
          onPress={() => openUrl(activity.url)}
          style={styles.header}
        >
          {menu}
        </PressableActivityHeader>
      </View>
    );
  }
  // The footer needs no further check of the activity: a body that is not blank got this far, and
  // that is enough for `canAddPullRequestActivityToChat`.
  return (
    <View ref={view} collapsable={false} testID="pr-pane-activity-row" style={styles.card}>
      <PressableActivityHeader
        activity={activity}
        avatarSize={20}
        expanded={!collapsed}
        onPress={() => onToggleCollapsed(id, collapsed)}
        style={styles.header}
      >
        {menu}
      </PressableActivityHeader>
      {!collapsed && (
        <>
          <ActivityBody text={activity.body} />
          {addToChat && <AddToChatFooter onPress={() => addToChat(activity)} />}
        </>
      )}
    </View>
  );
}

/** A review with the threads that it opened. */
function ReviewCard({
  entry: { id, review, threads },
  collapsed,
  collapsedEntryIds,
  actions,
}: Props<PrReviewEntry> & Pick<CardProps, "collapsedEntryIds">) {
  const view = useRef<HostInstance>(null);
  const { actionsVisible, setMenuOpen } = useRevealOnHover(view);
  const { addToChat, onToggleCollapsed } = actions;
  // Null hides both the button and the footer. That happens without a chat, or for a blank review
  // unless it requests changes; the threads inside can still offer their own footers.
  const add = addToChat && canAddPullRequestActivityToChat(review) ? () => addToChat(review) : null;
  // Folded, the header holds the chat button and the number of threads, not of comments: two
  // threads with three comments each show 2. Unfolded, the footer takes over from the button, so
  // the two are not seen together. A thread is unfolded unless its id is in the set, and since
  // threads and entries report to the same callback, their ids have to differ.
  return (
    <View ref={view} collapsable={false} testID="pr-pane-activity-row" style={styles.card}>
      <PressableActivityHeader
        activity={review}
        avatarSize={20}
        expanded={!collapsed}
        onPress={() => onToggleCollapsed(id, collapsed)}
        style={styles.header}
      >
        {collapsed && add && <AddToChatButton onPress={add} />}
        {collapsed && <CommentCount count={threads.length} />}
        <ActivityKebab activity={review} actions={actions} visible={actionsVisible} onOpenChange={setMenuOpen} />
      </PressableActivityHeader>
      {!collapsed && (
        <>
          <ActivityBody text={review.body} />
          {add && <AddToChatFooter onPress={add} />}
          {threads.map((thread) => (
            <View key={thread.id} style={styles.thread}>
              <ThreadBlock thread={thread} collapsed={collapsedEntryIds.has(thread.id)} actions={actions} />
            </View>
          ))}
        </>
      )}
    </View>
  );
}

/**
 * `overflow: "hidden"` on the framed styles clips the filled header of a `ThreadBlock` to the
 * rounded corners.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, spacing }) => ({
  card: {
    marginHorizontal: spacing[3],
    marginBottom: spacing[2],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface0,
    overflow: "hidden",
  },
  event: { marginHorizontal: spacing[3], marginBottom: spacing[2], borderRadius: borderRadius.lg, overflow: "hidden" },
  header: { minHeight: 36, paddingLeft: spacing[3], paddingRight: spacing[2] },
  thread: {
    marginHorizontal: spacing[2],
    marginBottom: spacing[2],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    overflow: "hidden",
  },
}));

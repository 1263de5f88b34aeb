/*
 * Draws one thread as a block with a pressable header and, when unfolded, the comments below it
 * and a footer that hands the thread to a chat. The fold state is not kept here: it arrives as
 * `collapsed`, and a press reports the thread's id with that state through `actions`, so nothing
 * moves until the owner passes a new value. The block and each comment in it track hover, keyboard
 * and open menu for themselves, each through a ref to its own outer view.
 */
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { StatusBadge } from "@/ui/controls/status-badge";
import { RowWithActions } from "@/ui/row/row-with-actions";
import { formatPullRequestThreadPath } from "../activity-location";
import type { PrPaneComment, PrThreadEntry } from "../timeline";
import { ActivityHeader } from "./activity-header";
import type { CardActions } from "./card-actions";
import { ActivityKebab, ThreadKebab } from "./card-menu";
import { ActivityBody, AddToChatFooter, CommentCount } from "./card-parts";
import { useRevealOnHover } from "./use-reveal-on-hover";

interface Props {
  thread: PrThreadEntry;
  collapsed: boolean;
  actions: CardActions;
}

/** A conversation about a place in the code: the comment that opened it, and what was answered. */
export function ThreadBlock({ thread, collapsed, actions }: Props) {
  const { t } = useTranslation();
  // Sits on the view around header and comments, so being over a comment counts for the header's
  // menu too. `collapsable={false}` keeps React Native from flattening that view away, which would
  // leave the ref without a host view to watch.
  const view = useRef<HostInstance>(null);
  const { actionsVisible, setMenuOpen } = useRevealOnHover(view);
  const { addToChat, brandLabel, onToggleCollapsed } = actions;
  const { id, location, isResolved, comments } = thread;
  // An empty list leaves `first` undefined: the header still stands, but nothing is drawn below it
  // even when unfolded.
  const [first, ...replies] = comments;
  const title = location ? formatPullRequestThreadPath(location) : t("workspace.git.pr.thread.discussion");
  // `filter(Boolean)` drops the false and undefined parts. A resolved thread T that is not
  // outdated gives [T, "Resolved", false] and so "T, Resolved".
  const label = [title, isResolved && "Resolved", location?.isOutdated && "Outdated"].filter(Boolean).join(", ");
  // The count in the folded header includes the opening comment: one comment with two answers
  // shows 3.
  return (
    <View ref={view} collapsable={false}>
      <RowWithActions
        label={label}
        expanded={!collapsed}
        onPress={() => onToggleCollapsed(id, collapsed)}
        style={styles.header}
        actions={
          <>
            {collapsed && <CommentCount count={comments.length} />}
            <ThreadKebab
              url={first?.url ?? ""}
              brandLabel={brandLabel}
              visible={actionsVisible}
              onOpenChange={setMenuOpen}
            />
          </>
        }
      >
        <Text numberOfLines={1} style={styles.title}>
          {title}
        </Text>
        {isResolved && <StatusBadge variant="success" label="Resolved" />}
        {location?.isOutdated && <StatusBadge label="Outdated" />}
      </RowWithActions>
      {!collapsed && first && (
        <>
          <ThreadComment comment={first} actions={actions} style={styles.first} />
          {replies.length > 0 && (
            <View style={styles.replies}>
              {replies.map((reply) => (
                <ThreadComment key={reply.id} comment={reply} actions={actions} style={styles.reply} />
              ))}
            </View>
          )}
          {addToChat && <AddToChatFooter onPress={() => addToChat(thread)} />}
        </>
      )}
    </View>
  );
}

interface CommentProps {
  comment: PrPaneComment;
  actions: CardActions;
  style: StyleProp<ViewStyle>;
}

/**
 * A component of its own because the number of answers varies, and hooks may not be called in a
 * loop of varying length inside `ThreadBlock`.
 */
function ThreadComment({ comment, actions, style }: CommentProps) {
  const view = useRef<HostInstance>(null);
  const { actionsVisible, setMenuOpen } = useRevealOnHover(view);
  return (
    <View ref={view} collapsable={false} style={style}>
      <ActivityHeader activity={comment} avatarSize={16} style={styles.commentHeader}>
        <ActivityKebab activity={comment} actions={actions} visible={actionsVisible} onOpenChange={setMenuOpen} />
      </ActivityHeader>
      <ActivityBody text={comment.body} />
    </View>
  );
}

/**
 * `title` may shrink below its text, so a long path is cut rather than pushing the badges out. The
 * mono family comes after the spread of `text.caption` so that it wins over a family set there.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, fontFamily, spacing, text }) => ({
  header: { minHeight: 36, paddingLeft: spacing[3], paddingRight: spacing[2], backgroundColor: colors.surface2 },
  title: { flexShrink: 1, minWidth: 0, color: colors.foreground, ...text.caption, fontFamily: fontFamily.mono },
  first: { borderTopWidth: borderWidth[1], borderTopColor: colors.border },
  commentHeader: { minHeight: 32, paddingLeft: spacing[3], paddingRight: spacing[2] },
  replies: { gap: spacing[2], marginLeft: spacing[4], marginRight: spacing[3], marginBottom: spacing[2] },
  reply: {
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface2,
  },
}));

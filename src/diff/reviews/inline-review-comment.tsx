/*
 * Draws one review comment at a fixed height, with icons to edit and delete it. Whether `onWant`
 * is given decides the form: with it, a strip above the body shows what the line said, and a
 * button that adds the comment to the chat or takes it out again. No state is kept here: presses
 * go to the callbacks, and a new text or choice comes back through `comment`. The heights are
 * those from which a thread's room is reckoned, so the styles must keep within them.
 */
import { useRef, type ComponentType } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { ReviewComment } from "@/session/reviews/review-comment";
import { Button } from "@/ui/controls/button";
import { Pencil, Trash2 } from "@/ui/icons";
import { foregroundMuted, ThemedIcon, type IconColor } from "@/ui/themed-icon";
import { focusDiff } from "./focus-diff";
import { INLINE_REVIEW_COMMENT_HEIGHT, OUTDATED_COMMENT_HEIGHT } from "./inline-review-thread-state";
import { useBandText } from "./use-band-text";

interface Props {
  comment: ReviewComment;
  onEdit: () => void;
  onDelete: () => void;
  /** For a comment whose line is gone: no message takes it along unless the person says so. */
  onWant?: ((isWanted: boolean) => void) | undefined;
}

const destructive: IconColor = (colors) => colors.destructive;

/** One comment, of which two lines are shown, below what its line said if that is gone. */
export function InlineReviewComment({ comment, onEdit, onDelete, onWant }: Props) {
  const { id, body, lineText = "", seen } = comment;
  const { t } = useTranslation();
  const { maxFontSizeMultiplier, textStyle } = useBandText();
  const frame = useRef<HostInstance>(null);
  // A comment without `seen` counts as not wanted, so the first press of the button asks for true
  // and, once that has come back, the next for false.
  const isWanted = seen?.isWantedOutdated === true;
  const row = (
    <View style={styles.row}>
      <Text numberOfLines={2} maxFontSizeMultiplier={maxFontSizeMultiplier} style={[styles.body, textStyle]}>
        {body}
      </Text>
      <Action
        icon={Pencil}
        color={foregroundMuted}
        label={t("review.comment.edit")}
        testID={`review-comment-edit-${id}`}
        onPress={onEdit}
      />
      <Action
        icon={Trash2}
        color={destructive}
        label={t("review.comment.delete")}
        testID={`review-comment-delete-${id}`}
        onPress={() => {
          // The focus moves first, while the frame is still mounted: the deletion takes this
          // comment out of the list, and the ref is emptied with it.
          focusDiff(frame.current);
          onDelete();
        }}
      />
    </View>
  );
  return (
    <View ref={frame} testID={`review-comment-${id}`} style={[styles.comment, onWant && styles.outdated]}>
      {onWant && (
        <View style={styles.line}>
          <Text numberOfLines={1} maxFontSizeMultiplier={1} style={styles.label}>
            {t("review.comment.outdated")}
          </Text>
          <Text numberOfLines={1} maxFontSizeMultiplier={1} style={styles.code}>
            {lineText.trim()}
          </Text>
          <Button
            variant="ghost"
            size="xs"
            hitSlop={8}
            testID={`review-comment-want-${id}`}
            onPress={() => onWant(!isWanted)}
          >
            {t(isWanted ? "review.comment.removeFromChat" : "workspace.fileActions.addToChat")}
          </Button>
        </View>
      )}
      {row}
    </View>
  );
}

interface ActionProps {
  icon: ComponentType<{ size: number; color: string }>;
  color: IconColor;
  label: string;
  testID: string;
  onPress: () => void;
}

/**
 * The icon has no text of its own, so `label` is the name that a screen reader gives the button.
 */
function Action({ icon, color, label, testID, onPress }: ActionProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={8}
      testID={testID}
      onPress={onPress}
      style={({ pressed }) => [styles.action, pressed && styles.pressed]}
    >
      <ThemedIcon icon={icon} size={14} color={color} />
    </Pressable>
  );
}

/**
 * With a `hitSlop` of 8 on each side, a touch counts within 26 + 2 * 8 = 42 each way.
 */
const ACTION_SIZE = 26;

/**
 * `outdated` comes after `comment` in the style list, so its height of 96 replaces the 72, and its
 * zero padding the other. The borders take 2 and the strip 28, which leaves 96 - 2 - 28 = 66 for
 * the body, whose two lines need about 54 at their largest. A higher strip must be made up for in
 * the height.
 */
const styles = StyleSheet.create(({ borderRadius, colors, fontFamily, spacing, text }) => ({
  comment: {
    justifyContent: "center",
    height: INLINE_REVIEW_COMMENT_HEIGHT,
    paddingHorizontal: spacing[3],
    paddingVertical: spacing[2],
    borderWidth: 1,
    borderColor: colors.borderAccent,
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface2,
  },
  outdated: { height: OUTDATED_COMMENT_HEIGHT, paddingVertical: 0 },
  line: { flexDirection: "row", alignItems: "center", gap: spacing[2], height: 28 },
  label: { color: colors.foregroundMuted, ...text.captionStrong },
  code: { flex: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption, fontFamily: fontFamily.mono },
  row: { flexDirection: "row", alignItems: "center", gap: { xs: spacing[3], md: spacing[1] } },
  body: { flex: 1, minWidth: 0, color: colors.foreground },
  action: {
    alignItems: "center",
    justifyContent: "center",
    width: ACTION_SIZE,
    height: ACTION_SIZE,
    borderRadius: ACTION_SIZE / 2,
    _web: { transition: "background-color 120ms", _hover: { backgroundColor: colors.surface3 } },
  },
  pressed: { backgroundColor: colors.surface3 },
}));

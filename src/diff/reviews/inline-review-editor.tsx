/*
 * Lets a person write or change one comment in a field that keeps its own text. What is typed goes
 * into `unsaved`, which outlives the component, while state holds just the first text and whether
 * there is something to save. The buttons and, on the web, the keys end in the same `cancel` and
 * `save`, which see to the focus before they call the owner. It is the owner that then closes the
 * editor.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { EditingTextInput } from "@/ui/text-input/editing-text-input";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import { focusDiff } from "./focus-diff";
import { INLINE_REVIEW_EDITOR_HEIGHT } from "./inline-review-thread-state";
import type { UnsavedComment } from "@/session/reviews/unsaved-comments";
import { useBandText } from "./use-band-text";
import { useEditorField } from "./use-editor-field";

interface InlineReviewEditorProps {
  unsaved: UnsavedComment;
  isLineGone: boolean;
  onCancel: () => void;
  onSave: (text: string) => void;
  testID?: string;
}

/** Where a comment is written. Typing draws nothing, but for the first letter. */
export function InlineReviewEditor({ unsaved, isLineGone, onCancel, onSave, testID }: InlineReviewEditorProps) {
  const { t } = useTranslation();
  const { colors } = useThemeWhileActive();
  const { maxFontSizeMultiplier, textStyle } = useBandText();
  const frame = useRef<HostInstance>(null);
  const input = useRef<EditingTextInputHandle>(null);
  // Read once, on mount: `unsaved.text` changes with the typing, but the field needs only what it
  // begins with. To show another text, the owner must mount the editor anew under another key.
  const [initialText] = useState(() => unsaved.text);
  const [canSave, setCanSave] = useState(initialText.trim() !== "");
  const idOf = (part: string) => testID && `${testID}-${part}`;

  const cancel = () => {
    // The frame must still be mounted for this, and `onCancel` closes the editor.
    focusDiff(frame.current);
    onCancel();
  };
  const save = () => {
    const text = unsaved.text.trim();
    // The keys get here even while the button is disabled, so text of nothing but spaces is turned
    // away again, and the editor stays open.
    if (!text) return;
    focusDiff(frame.current);
    onSave(text);
  };
  // The field sets a cursor on focus and null on blur, by which this hook knows whether a field
  // that comes back should have the focus. On the web it also notes the exact position when a
  // focused field goes.
  useEditorField(input, unsaved, { cancel, save });

  return (
    <View ref={frame} style={styles.editor}>
      <EditingTextInput
        ref={input}
        multiline
        initialValue={initialText}
        aria-label={t("review.comment.label")}
        placeholder={t("review.comment.placeholder")}
        placeholderTextColor={colors.foregroundMuted}
        maxFontSizeMultiplier={maxFontSizeMultiplier}
        testID={idOf("input")}
        onChangeText={(text) => {
          unsaved.setText(text);
          // React draws nothing for a state that stays the same: from "a" to "ab" it is true both
          // times, while from "" to "a" it changes and enables the button.
          setCanSave(text.trim() !== "");
        }}
        onFocus={() => unsaved.setCursor(unsaved.text.length)}
        onBlur={() => unsaved.setCursor(null)}
        style={[styles.input, textStyle]}
      />
      <View style={styles.buttons}>
        {isLineGone && (
          <Text role="status" numberOfLines={1} maxFontSizeMultiplier={1} style={styles.notice}>
            {t("review.comment.lineChanged")}
          </Text>
        )}
        <Button
          variant="ghost"
          size="xs"
          hitSlop={8}
          accessibilityLabel={t("review.comment.cancelAccessibility")}
          testID={idOf("cancel")}
          onPress={cancel}
        >
          {t("review.comment.cancel")}
        </Button>
        <Button
          variant="default"
          size="xs"
          hitSlop={8}
          disabled={!canSave}
          accessibilityLabel={t("review.comment.saveAccessibility")}
          testID={idOf("save")}
          onPress={save}
        >
          {t("review.comment.save")}
        </Button>
      </View>
    </View>
  );
}

/**
 * The thread's room counts on this fixed height. The field takes what the buttons leave,
 * `minHeight: 0` lets it shrink to that, and on the web it cannot be dragged larger.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  editor: {
    gap: spacing[2],
    height: INLINE_REVIEW_EDITOR_HEIGHT,
    padding: spacing[2],
    borderWidth: 1,
    borderColor: colors.borderAccent,
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface2,
  },
  input: {
    flex: 1,
    minHeight: 0,
    paddingHorizontal: spacing[2],
    paddingVertical: spacing[1],
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: borderRadius.md,
    backgroundColor: colors.surface1,
    color: colors.foreground,
    textAlignVertical: "top",
    _web: { resize: "none", outlineStyle: "none", _focus: { borderColor: colors.accent } },
  },
  buttons: { flexDirection: "row", alignItems: "center", justifyContent: "flex-end", gap: spacing[2] },
  notice: { flex: 1, minWidth: 0, color: colors.foregroundMuted, ...text.caption },
}));

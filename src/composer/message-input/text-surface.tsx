/*
 * Draws the text of a message, either as a field to type in or as plain text that can't be edited.
 * The field keeps its own text: it gets a first value, reports changes through callbacks, and is
 * changed from outside through its ref. The read-only variant instead subscribes to a TextSource
 * and is drawn again when that text changes. Both share one set of styles, so that size and font
 * agree between them.
 */
import { useSyncExternalStore, type Ref } from "react";
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { RenderProfile } from "@/rich-text/render-profile";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { EditingTextInput } from "@/ui/text-input/editing-text-input";
import type { EditingTextInputHandle, TextSelection } from "@/ui/text-input/editing-text-input-props";
import type { ComposerInputModeConfig } from "./composer-input-mode";
import type { PageKeyEvent } from "./key-press";
import { useComposerHeight } from "./composer-height";
import type { TextSource } from "./text-source";

interface Props {
  ref: Ref<EditingTextInputHandle>;
  /**
   * Handed on as the field's initialValue. Text that comes later has to go through the ref's
   * replaceText, as useMessageText does it.
   */
  initialText: string;
  /**
   * Undefined brings the translated fallback; an empty string is kept and shows no placeholder.
   */
  placeholder: string | undefined;
  mode: ComposerInputModeConfig;
  editable: boolean;
  onChangeText: (text: string) => void;
  onSelectionChange: (selection: TextSelection) => void;
  onFocusChange: (isFocused: boolean) => void;
  /** Pages alone. On a phone Enter is a new line. */
  onKeyDown: (event: PageKeyEvent) => void;
}

/** Where the message is typed. */
export function ComposerTextSurface({
  ref,
  initialText,
  placeholder,
  mode,
  editable,
  onChangeText,
  onSelectionChange,
  onFocusChange,
  onKeyDown,
}: Props) {
  const { t } = useTranslation();
  const { colors } = useUnistyles().theme;
  const height = useComposerHeight();
  return (
    <RenderProfile id="ComposerTextSurface">
      <EditingTextInput
        ref={ref}
        initialValue={initialText}
        multiline
        scrollEnabled
        editable={editable}
        placeholder={placeholder ?? t("composer.placeholders.fallback")}
        placeholderTextColor={colors.foregroundMuted}
        selectionColor={isWeb ? undefined : colors.accent}
        accessibilityLabel={t(mode.accessibilityLabelKey)}
        dataSet={{ composerInput: "" }}
        onChangeText={onChangeText}
        onSelectionChange={({ nativeEvent }) => onSelectionChange(nativeEvent.selection)}
        onFocus={() => onFocusChange(true)}
        onBlur={() => onFocusChange(false)}
        onKeyPress={isWeb ? ({ nativeEvent }) => onKeyDown(nativeEvent as unknown as PageKeyEvent) : undefined}
        style={[styles.text, isWeb && styles.onPage, mode.isMonospace && styles.monospace, inlineDynamicStyle(height)]}
      />
    </RenderProfile>
  );
}

/** In the field's place where there is nothing to type. */
export function ReadOnlyText({ textSource, mode }: { textSource: TextSource; mode: ComposerInputModeConfig }) {
  // React compares snapshots with Object.is, and equal strings pass as the same, so a source may
  // build its string anew on each call without causing another render.
  return (
    <Text
      testID="composer-readonly-content"
      style={[styles.text, isWeb && styles.onPage, styles.readOnly, mode.isMonospace && styles.monospace]}
    >
      {useSyncExternalStore(textSource.subscribe, textSource.getSnapshot)}
    </Text>
  );
}

/**
 * Line height as a multiple of the font size. With a content size of 15, xs takes 16 and
 * Math.round(22.4) = 22, while md stays at 15 and gets 21.
 */
const spread = 1.4;

const styles = StyleSheet.create(({ colors, fontFamily, fontSize, text }) => {
  // In smaller letters an iPhone's browser zooms into the page when the field takes the focus.
  const touched = Math.max(16, fontSize.content);
  // The order in which these are combined counts: onPage comes after text to set its own font size
  // and line height, and readOnly comes later still to mute the colour.
  return {
    text: { ...text.content, padding: 0, color: colors.foreground, _web: { outlineWidth: 0 } },
    onPage: {
      fontSize: { xs: touched, md: fontSize.content },
      lineHeight: { xs: Math.round(spread * touched), md: Math.round(spread * fontSize.content) },
    },
    monospace: { fontFamily: fontFamily.mono },
    readOnly: { minHeight: isWeb ? 46 : 30, color: colors.foregroundMuted },
  };
});

/*
 * Draws a sample of prose and a small code change with the saved look, and lays over it what is
 * being typed in the settings. A draft that is undefined adds no style, so the style sheet's value
 * shows; any other becomes an inline style behind it and wins. The code rows are plain until the
 * grammar is ready and coloured from then on.
 */
import { useTranslation } from "react-i18next";
import { Text, View, type TextStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TokenSpan } from "@/rich-text/code/token-span";
import { useIsGrammarReady } from "@/rich-text/code/use-is-grammar-ready";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { parseClampedFontSize } from "@/ui/settings/setting-values";
import { toFontStack } from "@/ui/theme/font-stack";
import { DEFAULT_MONO_FONT_STACK } from "@/ui/theme/scales";
import { buildPreviewRows, type PreviewRowType } from "./preview-rows";

/** What is being typed, and does not count yet. */
interface Drafts {
  /**
   * Undefined means that nothing is being typed. The text comes unchecked, so "" and "1515" are
   * possible.
   */
  contentSize?: string | undefined;
  codeFont?: string | undefined;
  codeSize?: string | undefined;
}

/** What phones can draw: at 0 Android ends the app, and letters of 1515 would take all memory. */
const drawableSizes = { min: 1, max: 100 };

/** Nothing for an empty field. */
function sizeStyle(draft: string | undefined, spread: number): TextStyle {
  // With a spread of 1.4, "17" gives 23.8, rounded to a line height of 24; "0" is first raised to
  // 1 and gives 1. The spread of the prose stands in its style below too: if the two differ, the
  // lines jump as soon as typing starts.
  const fontSize = parseClampedFontSize(draft, drawableSizes);
  return fontSize === null ? {} : { fontSize, lineHeight: Math.round(fontSize * spread) };
}

/**
 * All are two characters wide, so that the code behind them lines up.
 */
const marks: Record<PreviewRowType, string> = { context: "  ", remove: "- ", add: "+ " };

/** A text and a change of some code, in the fonts, sizes and colours of this moment. */
export function AppearancePreview({ contentSize, codeFont, codeSize }: Drafts) {
  const { t } = useTranslation();
  const rows = usePreviewRows();
  // An emptied font field is not the same as an untouched one: "" still sets a font family, built
  // with the default stack.
  const code = inlineDynamicStyle({
    ...(codeFont !== undefined && { fontFamily: toFontStack(codeFont, DEFAULT_MONO_FONT_STACK) }),
    ...sizeStyle(codeSize, 1.5),
  });
  // Read aloud as one picture with one label, not line by line. A row without tokens falls back to
  // its plain text, so it is not blank.
  return (
    <View
      accessible
      role="img"
      aria-label={t("settings.appearance.syntax.previewAccessibility")}
      dataSet={CODE_SURFACE_DATASET}
      style={styles.card}
    >
      <Text style={[styles.prose, inlineDynamicStyle(sizeStyle(contentSize, 1.4))]}>
        {t("settings.appearance.syntax.previewContent")}
      </Text>
      {rows.map(({ key, type, text, tokens }) => (
        <View key={key} style={[styles.row, styles[type]]}>
          <Text style={[styles.code, code]}>
            <Text style={styles[`${type}Mark`]}>{marks[type]}</Text>
            {tokens?.length ? tokens.map((token, index) => <TokenSpan key={index} {...token} />) : text}
          </Text>
        </View>
      ))}
    </View>
  );
}

/** They have no colours until the grammar is there. */
function usePreviewRows() {
  const isReady = useIsGrammarReady("ts");
  return isReady ? buildPreviewRows() : plainRows;
}

/**
 * Built once, when the module loads. The tokens are taken out, whatever they hold, so that the
 * rows fall back to `text`.
 */
const plainRows = buildPreviewRows().map((row) => ({ ...row, tokens: null }));

/**
 * Rows find their styles by type, as `context` and `contextMark`. A new type needs both entries,
 * even an empty one.
 */
const styles = StyleSheet.create(
  ({ borderRadius, borderWidth, colors, fontFamily, fontSize, lineHeight, spacing }) => ({
    card: {
      overflow: "hidden",
      paddingBottom: spacing[3],
      backgroundColor: colors.surface1,
      borderWidth: borderWidth[1],
      borderColor: colors.border,
      borderRadius: borderRadius.lg,
    },
    prose: {
      padding: spacing[4],
      color: colors.foreground,
      fontSize: fontSize.content,
      lineHeight: Math.round(fontSize.content * 1.4),
    },
    row: { paddingHorizontal: spacing[4] },
    context: {},
    remove: { backgroundColor: "rgba(248, 81, 73, 0.1)" },
    add: { backgroundColor: "rgba(46, 160, 67, 0.15)" },
    code: {
      color: colors.foreground,
      fontFamily: fontFamily.mono,
      fontSize: fontSize.code,
      lineHeight: lineHeight.diff,
      _web: { whiteSpace: "pre", overflowWrap: "normal" },
    },
    contextMark: { color: colors.foregroundMuted },
    removeMark: { color: colors.diffDeletion },
    addMark: { color: colors.diffAddition },
  }),
);

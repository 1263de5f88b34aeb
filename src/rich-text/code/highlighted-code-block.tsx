/*
 * Draws a fenced block as one selectable text with a copy button over its corner. The fence's
 * language becomes a file extension, and the extension's grammar decides between plain text and
 * coloured lines; the block draws again once the grammar is loaded. What is shown and what is
 * copied both derive from `code`, but each trims its end by its own rule.
 */
import { memo, useState, type ReactNode } from "react";
import { View, type StyleProp, type TextStyle, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useHasFinePointer } from "@/device/has-fine-pointer";
import { isNative, isWeb } from "@/device/platform";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { markdownCopyCodeBlockDataSet, TRAILING_CODE_LINE_BREAKS } from "../markdown/markdown-copy";
import { MarkdownTextSpan } from "../markdown/markdown-text-span";
import { CopyButton } from "./copy-button";
import { fenceLanguageToExtension } from "./fence-language";
import { highlightToKeyedLines, type KeyedHighlightLine } from "./tokenize-to-lines";
import { TokenSpan } from "./token-span";
import { useIsGrammarReady } from "./use-is-grammar-ready";

export interface CodeBlockProps {
  code: string;
  /** What the fence names; null shows the code plain. */
  language: string | null;
  inheritedStyles?: StyleProp<TextStyle>;
  /** The fence's style: font and colour go to the text, everything else to the box around it. */
  textStyle?: TextStyle;
}

export const HighlightedCodeBlock = memo(function HighlightedCodeBlock({
  code,
  language,
  inheritedStyles,
  textStyle,
}: CodeBlockProps) {
  const [hovered, setHovered] = useState(false);
  const isCompact = useIsCompactFormFactor();
  const canHover = useHasFinePointer();
  // Where nothing can hover, the button would never come into sight, so it is shown all the time.
  const isCopyAlwaysShown = isNative || isCompact || !canHover;
  const extension = fenceLanguageToExtension(language);
  const isReady = useIsGrammarReady(extension);
  // Takes off one line break and no more: "a\n\n" is shown as "a\n", with its empty last line.
  const shown = code.endsWith("\n") ? code.slice(0, -1) : code;
  // Null also when the grammar is ready but the text is too long or names no language; the plain
  // text is drawn then.
  const lines = isReady ? highlightToKeyedLines(shown, extension) : null;
  const { box, text } = splitFenceStyle(textStyle);
  return (
    <View
      dataSet={{ ...CODE_SURFACE_DATASET, ...markdownCopyCodeBlockDataSet(language) }}
      style={[box, styles.box, isCopyAlwaysShown && styles.besideCopy]}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
    >
      <MarkdownTextSpan copyTag="code" style={[inheritedStyles, text]}>
        {lines ? renderCodeSegments(lines) : shown}
      </MarkdownTextSpan>
      <CopyButton getCode={() => code.replace(TRAILING_CODE_LINE_BREAKS, "")} visible={hovered || isCopyAlwaysShown} />
    </View>
  );
});

/** The lines of one text, line breaks with them, so that a selection runs through the whole block. */
function renderCodeSegments(lines: KeyedHighlightLine[]): ReactNode {
  // Keys come from the line's index, so code that grows at its end keeps the keys of earlier
  // lines, and `CodeLine` can compare each with its former self.
  return lines.map((line, index) => <CodeLine key={line.key} line={line} isFirst={index === 0} />);
}

interface CodeLineProps {
  line: KeyedHighlightLine;
  isFirst: boolean;
}

/** While code streams in, only the lines that changed are drawn again. */
const CodeLine = memo(
  function CodeLine({ line, isFirst }: CodeLineProps) {
    return (
      <>
        {!isFirst && "\n"}
        {line.tokens.map(({ key, token }) => (
          <TokenSpan key={key} {...token} />
        ))}
      </>
    );
  },
  (before, after) =>
    before.line.tokens.length === after.line.tokens.length &&
    before.line.tokens.every(({ token }, run) => {
      // Each draw makes new line objects, so they are compared by text and class. The equal
      // lengths checked before make this index valid. `isFirst` and the keys are left out, as they
      // follow from the line's index, which stays the same for a mounted line.
      const other = after.line.tokens[run]!.token;
      return token.text === other.text && token.style === other.style;
    }),
);

/**
 * Values that are not given are left out rather than passed as undefined, so that the inherited
 * ones hold. The line height follows the font size in whole units: a size of 13 gives 18.85,
 * rounded to 19.
 */
function splitFenceStyle({ fontFamily, fontSize, color, ...box }: TextStyle = {}): { box: ViewStyle; text: TextStyle } {
  return {
    box,
    text: {
      ...(isWeb ? { userSelect: "text" } : null),
      ...(fontFamily !== undefined && { fontFamily }),
      ...(color !== undefined && { color }),
      ...(fontSize !== undefined && { fontSize, lineHeight: Math.round(fontSize * 1.45) }),
    },
  };
}

/**
 * The box is positioned so that the copy button, which is absolute, is placed against this block's
 * corner.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  box: { position: "relative" },
  // The copy button is always shown here, and must not cover the text.
  besideCopy: { paddingRight: spacing[8] },
}));

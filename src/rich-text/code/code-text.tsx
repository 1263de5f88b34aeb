/*
 * Draws code as a column of text elements, each holding no more lines than a chunk may have. Plain
 * and highlighted text take the same path: `chunkLines` cuts the lines, and `CodeText` draws each
 * chunk, so font, wrapping and selection are settled in one place. Line numbers are a separate
 * text beside each chunk, which fits only as long as one line of code takes one row.
 */
import { memo, use, type ReactNode } from "react";
import { Text, View, type StyleProp, type TextStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { cutAccents } from "@/base/cut-accents";
import type { KeyedHighlightLine } from "./tokenize-to-lines";
import { TokenSpan } from "./token-span";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { chunkLines, LAST_LINE_END, LINES_PER_CHUNK, type LineChunk } from "./line-chunks";
import { WrappedCode } from "./wrapped-code";

interface CodeTextProps {
  children: ReactNode;
  style?: StyleProp<TextStyle>;
  selectable?: boolean;
  /** Of a chunk of a longer text. */
  lineCount?: number;
}

/** Monospaced text, which wraps inside of `WrappedCode` only. */
export function CodeText({ children, style, selectable = true, lineCount }: CodeTextProps) {
  // Only a chunk of exactly `LINES_PER_CHUNK` lines gets `fullChunk`: the height it reserves would
  // be too much for a shorter last chunk.
  const wraps = use(WrappedCode);
  return (
    <Text
      selectable={selectable}
      dataSet={CODE_SURFACE_DATASET}
      style={[styles.code, wraps && styles.wrapped, lineCount === LINES_PER_CHUNK && styles.fullChunk, style]}
    >
      {children}
    </Text>
  );
}

/** Any length of text as it stands. */
export function PlainLines({ text, style }: { text: string; style?: StyleProp<TextStyle> }) {
  // Keyed by the first line's index: 250 lines give the keys 0, 100 and 200, and these stay when
  // text is added at the end.
  return chunkLines(text.split("\n")).map(({ start, lines }) => (
    <CodeText key={start} lineCount={lines.length} style={style}>
      {cutAccents(lines.join("\n"))}
      {LAST_LINE_END}
    </CodeText>
  ));
}

interface HighlightedLinesProps {
  lines: KeyedHighlightLine[];
  /** Numbers the lines from here on. */
  startLine?: number;
}

export function HighlightedLines({ lines, startLine }: HighlightedLinesProps) {
  // Beside lines that wrap the numbers would stand at the wrong ones.
  const isNumbered = startLine !== undefined && !use(WrappedCode);
  // The width of the last number, for all chunks alike, so that the code starts at the same column
  // in each: 10 lines from 95 end at 104, which takes 3 digits.
  const digits = Math.max(2, String((startLine ?? 0) + lines.length - 1).length);
  return (
    <View dataSet={CODE_SURFACE_DATASET}>
      {chunkLines(lines).map((chunk) => (
        <View key={chunk.start} style={styles.numbered}>
          {isNumbered && <Gutter firstLine={startLine + chunk.start} count={chunk.lines.length} digits={digits} />}
          <HighlightedChunk chunk={chunk} />
        </View>
      ))}
    </View>
  );
}

/**
 * All its props are plain numbers, so a redraw with the same ones is skipped.
 */
const Gutter = memo(function Gutter({
  firstLine,
  count,
  digits,
}: {
  firstLine: number;
  count: number;
  digits: number;
}) {
  const numbers = Array.from({ length: count }, (_, index) => `${String(firstLine + index).padStart(digits)} `);
  return (
    <CodeText selectable={false} style={styles.gutter}>
      {numbers.join("\n")}
    </CodeText>
  );
});

/**
 * Line breaks stand between the lines as text, so the chunk stays one text element and a selection
 * can run across its lines.
 */
function HighlightedChunk({ chunk }: { chunk: LineChunk<KeyedHighlightLine> }) {
  return (
    <CodeText lineCount={chunk.lines.length}>
      {chunk.lines.map(({ key, tokens }, index) => [
        index > 0 && "\n",
        ...tokens.map(({ key: run, token }) => <TokenSpan key={`${key}:${run}`} {...token} />),
      ])}
      {LAST_LINE_END}
    </CodeText>
  );
}

const styles = StyleSheet.create(({ colors, fontFamily, text }) => ({
  code: {
    ...text.code,
    fontFamily: fontFamily.mono,
    color: colors.foreground,
    _web: { whiteSpace: "pre", overflowWrap: "normal" },
  },
  wrapped: { flexShrink: 1, _web: { whiteSpace: "pre-wrap", overflowWrap: "anywhere" } },
  // A page lays out only the chunks that are in sight, and knows how high the others are.
  fullChunk: { _web: { contentVisibility: "auto", containIntrinsicHeight: `${LINES_PER_CHUNK}lh` } },
  numbered: { flexDirection: "row" },
  gutter: { flexShrink: 0, color: colors.foregroundMuted, opacity: 0.6, _web: { userSelect: "none" } },
}));

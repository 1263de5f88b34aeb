import { memo, useEffect, useMemo, useRef } from "react";
import { FlatList, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { highlightCode, type HighlightToken } from "@/base/code/highlight-code";
import { syntaxTokenStyleFor } from "@/rich-text/code/syntax-token-style";
import { useIsGrammarReady } from "@/rich-text/code/use-is-grammar-ready";
import { useStableEvent } from "@/ui/use-stable-event";
import { ExplorerNotice } from "../tree/explorer-notice";
import type { FileSourceViewProps } from "./file-source-view-props";
import { selectSourcePresentation } from "./source-presentation";

interface SourceLine {
  number: number;
  tokens: HighlightToken[];
}

/** A script that was made small is one line. With all its colours, a phone would be busy with it for many seconds. */
const MOST_RUNS = 1000;

function simplify(tokens: HighlightToken[]): HighlightToken[] {
  return tokens.length > MOST_RUNS ? [{ text: tokens.map(({ text }) => text).join(""), style: null }] : tokens;
}

/** Shows a text that can't be edited here. */
export function FileSourceView({ content, filename, size, tooLargeMessage, ...place }: FileSourceViewProps) {
  const presentation = selectSourcePresentation({ size, platform: "native" });
  const hasColors = useIsGrammarReady(filename) && presentation === "highlighted";
  const lines = useMemo(() => {
    const tokens = hasColors
      ? highlightCode(content, filename)
      : content.split("\n").map((text) => [{ text, style: null }]);
    return tokens.map((line, index): SourceLine => ({ number: index + 1, tokens: simplify(line) }));
  }, [content, filename, hasColors]);
  if (presentation === "unsupported") return <ExplorerNotice testID="file-source-too-large" text={tooLargeMessage} />;
  return <VirtualizedSource lines={lines} {...place} />;
}

/** Of a line that does not wrap, until the lines have been measured. */
const GUESSED_LINE_HEIGHT = 20;
const MOST_ATTEMPTS = 10;

function VirtualizedSource({
  lines,
  location: { lineStart },
  navigationRevision,
}: { lines: SourceLine[] } & Pick<FileSourceViewProps, "location" | "navigationRevision">) {
  const list = useRef<FlatList<SourceLine>>(null);
  /**
   * The line to which the view was last sent, and how often that has been tried. It can take several attempts: the
   * lines above have to be drawn before it is known where the wanted one is.
   */
  const wanted = useRef({ goal: "", attempts: 0 });
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const goToLine = useStableEvent(() => {
    if (!lineStart) return;
    const index = Math.min(lineStart, lines.length) - 1;
    list.current?.scrollToIndex({ index, viewPosition: 0.5, animated: false });
  });
  // Not for each version of the file: the reader may be elsewhere in it by then.
  const goal = `${navigationRevision}:${lineStart}`;
  useEffect(() => {
    if (wanted.current.goal === goal) return;
    wanted.current = { goal, attempts: 0 };
    goToLine();
    return () => clearTimeout(timer.current);
  }, [goal, goToLine]);

  function comeNearer({ index, averageItemLength }: { index: number; averageItemLength: number }): void {
    wanted.current.attempts += 1;
    if (wanted.current.attempts > MOST_ATTEMPTS) return;
    const offset = index * (averageItemLength || GUESSED_LINE_HEIGHT);
    list.current?.scrollToOffset({ offset, animated: false });
    timer.current = setTimeout(() => goToLine(), 50);
  }

  return (
    <FlatList
      ref={list}
      data={lines}
      keyExtractor={sourceLineKey}
      renderItem={renderSourceLine}
      initialNumToRender={24}
      windowSize={9}
      onScrollToIndexFailed={comeNearer}
      style={styles.list}
    />
  );
}

const sourceLineKey = ({ number }: SourceLine) => String(number);
const renderSourceLine = ({ item }: { item: SourceLine }) => <SourceLineView {...item} />;

const SourceLineView = memo(function SourceLineView({ number, tokens }: SourceLine) {
  return (
    <View style={styles.line}>
      <Text style={styles.number}>{number}</Text>
      <Text selectable style={styles.text}>
        {tokens.map(({ text, style }, index) => (
          // oxlint-disable-next-line react/no-array-index-key -- runs have no other name
          <Text key={index} style={syntaxTokenStyleFor(style)}>
            {text}
          </Text>
        ))}
      </Text>
    </View>
  );
});

const styles = StyleSheet.create(({ colors, fontFamily, fontSize, spacing }) => {
  const text = { fontFamily: fontFamily.mono, fontSize: fontSize.code, lineHeight: 1.45 * fontSize.code };
  return {
    list: { flex: 1 },
    line: { flexDirection: "row", minHeight: text.lineHeight },
    number: { ...text, width: 56, paddingRight: spacing[2], textAlign: "right", color: colors.foregroundMuted },
    text: { ...text, flex: 1, color: colors.foreground },
  };
});

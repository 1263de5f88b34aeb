/*
 * Draws a diff as blocks of neighbouring lines of one type, so that a single background covers a
 * whole run. DiffViewer cuts the lines into runs, DiffBlock joins a run into one text, and
 * DiffLineText picks how a line is drawn: by its tokens, else by its segments, else as plain
 * content.
 */
import { Fragment } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TokenSpan } from "@/rich-text/code/token-span";
import type { ComparedLine } from "@/session/timeline/line-diff";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { CodeText } from "./code-text";
import { DetailScroll } from "./detail-scroll";
import { diffLinePrefix } from "./highlight-diff-lines";
import { chunkLines, LAST_LINE_END } from "./line-chunks";

interface DiffViewerProps {
  diffLines: ComparedLine[];
  maxHeight?: number;
  /** What to say of a diff without lines. */
  emptyLabel?: string;
}

export function DiffViewer({ diffLines, maxHeight, emptyLabel }: DiffViewerProps) {
  const { t } = useTranslation();
  // Only a missing label falls back to the translated one: an empty string stays empty.
  if (diffLines.length === 0) return <Text style={styles.empty}>{emptyLabel ?? t("diffViewer.empty")}</Text>;
  return (
    <DetailScroll maxHeight={maxHeight}>
      <View dataSet={CODE_SURFACE_DATASET} style={styles.lines}>
        {chunkLines(diffLines, ({ type }) => type).map(({ start, lines }) => (
          <DiffBlock key={start} type={lines[0]!.type} lines={lines} />
        ))}
      </View>
    </DetailScroll>
  );
}

/** Neighbouring lines of one kind. */
function DiffBlock({ type, lines }: { type: ComparedLine["type"]; lines: ComparedLine[] }) {
  // Line breaks stand between the lines and not after them, so three lines hold two breaks before
  // LAST_LINE_END closes the block.
  return (
    <View style={[styles.block, type === "add" && styles.added, type === "remove" && styles.removed]}>
      <CodeText
        lineCount={lines.length}
        style={[styles.text, (type === "header" || type === "context") && styles.muted]}
      >
        {lines.map((line, index) => (
          <Fragment key={index}>
            {index > 0 && "\n"}
            <DiffLineText line={line} />
          </Fragment>
        ))}
        {LAST_LINE_END}
      </CodeText>
    </View>
  );
}

function DiffLineText({ line }: { line: ComparedLine }) {
  const { type, content, tokens, segments } = line;
  // The prefix stays outside the coloured text and so takes the block's own colour, while a token
  // without a colour gets the full foreground even in a muted block.
  if (tokens)
    return (
      <>
        {diffLinePrefix(line)}
        <Text style={styles.colored}>
          {tokens.map((token, index) => (
            <TokenSpan key={index} {...token} />
          ))}
        </Text>
      </>
    );
  if (!segments) return content;
  // The segments follow the first character of content, which is written apart: for "+let b" the
  // "+" comes from charAt(0) and is not marked as changed.
  const changed = type === "add" ? styles.addedWord : styles.removedWord;
  return (
    <>
      {content.charAt(0)}
      {segments.map((segment, index) => (
        <Text key={index} style={segment.changed && changed}>
          {segment.text}
        </Text>
      ))}
    </>
  );
}

/**
 * The word tints repeat the colours of the line tints at a higher opacity, 0.4 on 0.15 and 0.35 on
 * 0.1, so that a changed word stands out within its block.
 */
const styles = StyleSheet.create(({ colors, fontSize, lineHeight, spacing }) => ({
  empty: { padding: spacing[4], textAlign: "center", fontSize: fontSize.base, color: colors.foregroundMuted },
  lines: { paddingVertical: spacing[2] },
  block: { paddingHorizontal: spacing[3] },
  added: { backgroundColor: "rgba(46, 160, 67, 0.15)" },
  removed: { backgroundColor: "rgba(248, 81, 73, 0.1)" },
  text: { lineHeight: lineHeight.diff },
  muted: { color: colors.foregroundMuted },
  colored: { color: colors.foreground },
  addedWord: { backgroundColor: "rgba(46, 160, 67, 0.4)" },
  removedWord: { backgroundColor: "rgba(248, 81, 73, 0.35)" },
}));

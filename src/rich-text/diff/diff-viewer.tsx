/*
 * Draws compared lines as tinted blocks, with neighbours of one type sharing a block and a single
 * text element. Within a block each line chooses its own form: coloured tokens first, then
 * segments with the changed words marked, else plain text. The sign is put back in front here,
 * since the content comes without it.
 */
import { Fragment } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TokenSpan } from "../code/token-span";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { CodeScroll } from "../code/code-scroll";
import { CodeText } from "../code/code-text";
import { chunkLines, LAST_LINE_END } from "../code/line-chunks";
import { DIFF_LINE_SIGNS } from "./diff-line-signs";
import type { ComparedLine } from "./line-diff";

interface DiffViewerProps {
  diffLines: ComparedLine[];
  maxHeight?: number;
  /** What to say of a diff without lines. */
  emptyLabel?: string;
}

export function DiffViewer({ diffLines, maxHeight, emptyLabel }: DiffViewerProps) {
  const { t } = useTranslation();
  // An empty list never reaches the scroll view; the caller's label goes before the translated
  // one.
  if (diffLines.length === 0) return <Text style={styles.empty}>{emptyLabel ?? t("diffViewer.empty")}</Text>;
  return (
    <CodeScroll maxHeight={maxHeight}>
      <View dataSet={CODE_SURFACE_DATASET} style={styles.lines}>
        {chunkLines(diffLines, ({ type }) => type).map(({ start, lines }) => (
          <DiffBlock key={start} type={lines[0]!.type} lines={lines} />
        ))}
      </View>
    </CodeScroll>
  );
}

/** Neighbouring lines of one kind. */
function DiffBlock({ type, lines }: { type: ComparedLine["type"]; lines: ComparedLine[] }) {
  // The break stands before each line but the first, so three lines hold two breaks, and the end
  // of the last line is added once after them.
  return (
    <View style={[styles.block, type === "add" && styles.added, type === "remove" && styles.removed]}>
      <CodeText lineCount={lines.length} style={(type === "header" || type === "context") && styles.muted}>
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
  const sign = DIFF_LINE_SIGNS[type];
  // Tokens win over segments, so a line that has both shows no word marks. The sign stays outside
  // the coloured text: in a context line it keeps the muted colour while the code takes the full
  // one.
  if (tokens)
    return (
      <>
        {sign}
        <Text style={styles.colored}>
          {tokens.map((token, index) => (
            <TokenSpan key={index} {...token} />
          ))}
        </Text>
      </>
    );
  if (!segments) return sign + content;
  // Whatever is not added counts as removed here, so segments belong only on lines of these two
  // types. For "foo bar" turned into "foo baz", just "bar" and "baz" get the stronger background.
  const changed = type === "add" ? styles.addedWord : styles.removedWord;
  return (
    <>
      {sign}
      {segments.map((segment, index) => (
        <Text key={index} style={segment.changed && changed}>
          {segment.text}
        </Text>
      ))}
    </>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  empty: { padding: spacing[4], textAlign: "center", ...text.body, color: colors.foregroundMuted },
  lines: { paddingVertical: spacing[2] },
  block: { paddingHorizontal: spacing[3] },
  added: { backgroundColor: colors.diffAdditionTint },
  removed: { backgroundColor: colors.diffDeletionTint },
  muted: { color: colors.foregroundMuted },
  colored: { color: colors.foreground },
  addedWord: { backgroundColor: colors.diffAdditionWord },
  removedWord: { backgroundColor: colors.diffDeletionWord },
}));

/*
 * Draws what a tool call holds: code, prose, a shell command with its output, a sub-agent's log, a
 * diff or a file. The text is trimmed where a section needs it and goes into a scroller or viewer
 * that is given the section's height limit. Diffs and files have a second stage: they stand there
 * plain until `useCanHighlight` allows colours, then the same text is drawn highlighted. Their
 * costly steps are memoized by the texts, since a new detail object may well hold the same ones.
 */
import { useDeferredValue, useMemo, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { cutAccents } from "@/base/cut-accents";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import { extensionFromPath } from "@/rich-text/code/extension-from-path";
import {
  highlightToKeyedLines,
  MAX_HIGHLIGHT_CHARS,
  type KeyedHighlightLine,
} from "@/rich-text/code/tokenize-to-lines";
import { useIsGrammarReady } from "@/rich-text/code/use-is-grammar-ready";
import { buildLineDiff, type ComparedLine } from "@/rich-text/diff/line-diff";
import { parseUnifiedDiff } from "@/rich-text/diff/unified-diff";
import { CodeText, HighlightedLines, PlainLines } from "@/rich-text/code/code-text";
import { LAST_LINE_END } from "@/rich-text/code/line-chunks";
import { CodeScroll } from "@/rich-text/code/code-scroll";
import { DiffViewer } from "@/rich-text/diff/diff-viewer";
import { highlightDiffLines } from "@/rich-text/diff/highlight-diff-lines";
import { useRevealedText } from "@/rich-text/reveal/use-revealed-text";
import { stripLeadingLineBreaks, stripTrailingLineBreaks } from "./line-breaks";
import { formatSubAgentToolName, parseSubAgentLog } from "./sub-agent-log";

interface Limit {
  /**
   * Has to be passed even where nothing limits the height, so that no caller leaves the limit out
   * by mistake.
   */
  maxHeight: number | undefined;
}

/**
 * Picks the one member of the union with this `type`, so `DetailOf<"shell">` has `command` and
 * `output` to destructure.
 */
type DetailOf<Type extends ToolCallDetail["type"]> = Extract<ToolCallDetail, { type: Type }>;

function CodeArea({ maxHeight, children }: Limit & { children: ReactNode }) {
  return (
    <CodeScroll maxHeight={maxHeight}>
      <View style={styles.inset}>{children}</View>
    </CodeScroll>
  );
}

export function CodeSection({ text, maxHeight }: Limit & { text: string }) {
  return (
    <CodeArea maxHeight={maxHeight}>
      <PlainLines text={stripTrailingLineBreaks(text)} />
    </CodeArea>
  );
}

interface PlainTextSectionProps extends Limit {
  text: string;
  /** What comes while it is looked at is uncovered bit by bit, as in an agent's messages. */
  isGrowing?: boolean;
}

export function PlainTextSection({ text, isGrowing = false, maxHeight }: PlainTextSectionProps) {
  // The line breaks are trimmed from what is revealed so far, not from the whole text. A break
  // that has just come to the end thus adds no empty line until something follows it.
  const shown = useRevealedText(text, isGrowing ? "streaming" : "complete");
  return (
    <CodeScroll wraps maxHeight={maxHeight}>
      <View style={styles.inset}>
        <Text selectable style={styles.prose}>
          {stripTrailingLineBreaks(shown)}
        </Text>
      </View>
    </CodeScroll>
  );
}

interface TitledCodeSectionProps extends Limit {
  title: "toolCallDetails.input" | "toolCallDetails.output" | "toolCallDetails.error";
  text: string;
  isError?: boolean;
}

/**
 * The title is itself the translation key. The text is passed on untrimmed, and an error colours
 * both title and text.
 */
export function TitledCodeSection({ title, text, isError = false, maxHeight }: TitledCodeSectionProps) {
  const { t } = useTranslation();
  return (
    <>
      <Text style={[styles.title, isError && styles.error]}>{t(title)}</Text>
      <CodeScroll maxHeight={maxHeight}>
        <View style={styles.titledInset}>
          <PlainLines text={text} style={isError && styles.error} />
        </View>
      </CodeScroll>
    </>
  );
}

export function ShellDetailSection({ command, output = "", maxHeight }: DetailOf<"shell"> & Limit) {
  // Output of nothing but line breaks ends up as an empty string. Then neither the break after the
  // command nor the block below it is drawn, and the command stands alone.
  const result = stripTrailingLineBreaks(stripLeadingLineBreaks(output));
  return (
    <CodeArea maxHeight={maxHeight}>
      <CodeText>
        <Text style={styles.muted}>$ </Text>
        {cutAccents(stripTrailingLineBreaks(command))}
        {result && `\n${LAST_LINE_END}`}
      </CodeText>
      {result !== "" && <PlainLines text={result} />}
    </CodeArea>
  );
}

export function SubAgentDetailSection({
  log,
  childSessionId,
  subAgentType,
  description,
  maxHeight,
}: DetailOf<"sub_agent"> & Limit) {
  const { t } = useTranslation();
  const { actions, remainingLog } = parseSubAgentLog(log);
  // Type "explore" and description "find tests" give "explore: find tests". If one is missing, the
  // other stands without the colon, and if both are, a translated phrase takes their place.
  const header = [subAgentType, description].filter(Boolean).join(": ") || t("toolCallDetails.subAgentActivity");
  const text = remainingLog || (actions.length === 0 && header);
  return (
    <CodeArea maxHeight={maxHeight}>
      <View style={styles.parts}>
        {Boolean(childSessionId) && <CodeText style={styles.muted}>session {childSessionId}</CodeText>}
        {actions.length > 0 && (
          <View style={styles.actions}>
            {actions.map(({ index, toolName, summary }) => (
              <View key={index} style={styles.action}>
                <CodeText style={styles.muted}>{formatSubAgentToolName(toolName)}</CodeText>
                {summary && <CodeText>{summary}</CodeText>}
              </View>
            ))}
          </View>
        )}
        {text && (
          <View>
            <PlainLines text={text} />
          </View>
        )}
      </View>
    </CodeArea>
  );
}

export function EditDetailSection({ maxHeight, ...detail }: DetailOf<"edit"> & Limit) {
  return <DiffViewer diffLines={useDiffLines(detail)} maxHeight={maxHeight} />;
}

/** Whether colours can be drawn: of a long text only after it stood there plain, so that a press is answered at once. */
function useCanHighlight(extension: string | null, length: number): boolean {
  // Both have to hold: colours wait for the grammar however short the text is.
  const isReady = useIsGrammarReady(extension);
  // The second argument counts for the first render only. With 9,999 characters it is true from
  // the start; with 10,000 the first render gets false, and React follows with a deferred one that
  // gets true. A text that grows past the bound later doesn't lose its colours.
  const isInTime = useDeferredValue(true, length < 10_000);
  return isReady && isInTime;
}

/** Every update of a call brings a new detail: the costly comparison goes by the texts. */
function useDiffLines({ filePath, oldString = "", newString = "", unifiedDiff = "" }: DetailOf<"edit">) {
  // Goes by the text that will be compared: a unified diff wins over the two strings. Without one,
  // 6,000 old and 5,000 new characters make 11,000, so the diff is plain at first.
  const length = unifiedDiff.length || oldString.length + newString.length;
  const canHighlight = useCanHighlight(extensionFromPath(filePath), length);
  const lines = useMemo(
    () => (unifiedDiff ? parseUnifiedDiff(withoutLastBreak(unifiedDiff)) : compareTexts(oldString, newString)),
    [unifiedDiff, oldString, newString],
  );
  // Kept apart from the comparison, so that only the colouring runs when `canHighlight` turns
  // true.
  return useMemo(() => (canHighlight ? highlightDiffLines(lines, filePath) : lines), [canHighlight, lines, filePath]);
}

/** What ends in a line break seems to have one more line, an empty one. */
const withoutLastBreak = (text: string) => text.replace(/\r?\n$/, "");

function compareTexts(before: string, after: string): ComparedLine[] {
  const old = withoutLastBreak(before);
  // "a\n" and "b\n" are compared as "a" and "b". But "a\n" and "a" would both become "a" and the
  // change would vanish, so these are compared whole.
  const now = withoutLastBreak(after);
  // Unless that break is all that has changed.
  return old === now ? buildLineDiff(before, after) : buildLineDiff(old, now);
}

interface FileSectionProps extends Limit {
  filePath: string;
  content?: string;
  /** Numbers the lines from here on. */
  startLine?: number;
}

export function FileSection({ filePath, content = "", startLine, maxHeight }: FileSectionProps) {
  const extension = extensionFromPath(filePath);
  // Takes off one break at most: "a\n\n" keeps its empty second line, which is numbered like the
  // others.
  const text = content.endsWith("\n") ? content.slice(0, -1) : content;
  const canHighlight = useCanHighlight(extension, text.length);
  // Null leads to `PlainLines`, which gets no line numbers. While there are no colours, that is
  // the case for a file without a known extension or with more than `MAX_HIGHLIGHT_CHARS`
  // characters.
  const lines = useMemo(() => {
    if (canHighlight) return highlightToKeyedLines(text, extension);
    // The numbers stand there from the start: the colours that follow move nothing.
    return extension && text.length <= MAX_HIGHLIGHT_CHARS ? toPlainLines(text) : null;
  }, [canHighlight, text, extension]);
  return (
    <CodeArea maxHeight={maxHeight}>
      {lines ? <HighlightedLines lines={lines} startLine={startLine} /> : <PlainLines text={text} />}
    </CodeArea>
  );
}

/**
 * Gives plain text the shape of highlighted lines, each with a single unstyled token. "a\n\nb"
 * becomes three lines, the middle one with empty text, so the numbering stays right.
 */
function toPlainLines(text: string): KeyedHighlightLine[] {
  return text.split("\n").map((line, index) => ({
    key: `line-${index}`,
    tokens: [{ key: `${index}-0`, token: { text: line, style: null } }],
  }));
}

const styles = StyleSheet.create(({ colors, fontFamily, fontSize, spacing, text }) => ({
  inset: { paddingHorizontal: spacing[3], paddingVertical: spacing[2] },
  prose: {
    fontFamily: fontFamily.ui,
    fontSize: fontSize.base,
    lineHeight: Math.round(fontSize.base * 1.57),
    color: colors.foreground,
    _web: { whiteSpace: "pre-wrap", overflowWrap: "anywhere" },
  },
  title: {
    paddingHorizontal: spacing[3],
    paddingTop: spacing[2],
    ...text.captionStrong,
    color: colors.foregroundMuted,
  },
  titledInset: { paddingHorizontal: spacing[3], paddingTop: spacing[1], paddingBottom: spacing[2] },
  error: { color: colors.statusDanger },
  muted: { color: colors.foregroundMuted },
  parts: { gap: spacing[2] },
  actions: { gap: spacing[1] },
  action: { flexDirection: "row", gap: spacing[2] },
}));

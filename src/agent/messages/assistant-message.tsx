/*
 * Draws an agent's message as a column of markdown blocks, and redraws as little as it can while
 * the text grows. On each render the message is revealed, capped, split into blocks and searched
 * for link definitions, and each block then goes with the definitions selected for it to a
 * memoized container. That memo holds only while rules, parser and press handler keep their
 * identity, so none of them is made afresh on each render. The reveal and the last block share one
 * tail for the newest words.
 */
import { memo, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { MarkdownIt } from "markdown-it";
import { utf8ByteLength } from "@/base/utf8-byte-length";
import type { DaemonClient } from "@/client/daemon-client";
import { findLinkDefinitions, selectLinkDefinitions } from "@/rich-text/markdown/link-definitions";
import { createAssistantMarkdownParser } from "@/rich-text/markdown/markdown-parser";
import { MarkdownRenderer } from "@/rich-text/markdown/markdown-renderer";
import type { MarkdownRules } from "@/rich-text/markdown/markdown-rules";
import { isRenderProfileEnabled } from "@/rich-text/render-profile";
import type { GrowingText } from "@/rich-text/reveal/growing-text";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import { SelectionKeeper } from "@/rich-text/reveal/selection-keeper";
import { TextTail, TextTailContext } from "@/rich-text/reveal/text-tail";
import { useRevealedText } from "@/rich-text/reveal/use-revealed-text";
import { useStableEvent } from "@/ui/use-stable-event";
import { createAssistantMarkdownRules } from "./assistant-markdown-rules";
import { capAssistantMessageForRender } from "./blocks/cap-message";
import { createMarkdownBlockSplitter } from "./blocks/split-markdown-blocks";
import { useAssistantFileLinkActions } from "./links/use-file-link";

/**
 * Both parsers are made once for all messages, so a block's parser prop changes only when the
 * block starts or stops being the last one of a streaming message.
 */
const regularParser = createAssistantMarkdownParser();
const streamingParser = createAssistantMarkdownParser({ streaming: true });

export interface AssistantMessageProps {
  message: string | GrowingText;
  /** Where its links lead, as far as it doesn't say so itself. */
  linkDefinitions?: string;
  /** "streaming" while the agent may still go on with it. */
  phase: TextPhase;
  /** Which of its paddings fall away, because it goes on from, or into, what stands beside it. */
  spacing?: "default" | "compactTop" | "compactBottom" | "compactBoth";
  /** Shows all of it at once, however long it is. */
  renderFullContent?: boolean;
  /** Made by createAssistantImageOccurrenceKey. */
  occurrenceKey: string;
  /** The agent's working directory; empty while it is unknown. */
  workspaceRoot: string;
  serverId: string;
  client: DaemonClient | null;
}

/**
 * What an agent said. Stands within an AssistantFileLinkResolverProvider. While it streams, each step draws its last
 * block and no other, and of that no more than the last words where these are all that is new.
 */
export const AssistantMessage = memo(function AssistantMessage({
  message,
  linkDefinitions = "",
  phase,
  spacing = "default",
  renderFullContent = false,
  occurrenceKey,
  workspaceRoot,
  serverId,
  client,
}: AssistantMessageProps) {
  const { t } = useTranslation();
  const [tail] = useState(() => new TextTail());
  // Only a text that grows by itself uses the tail; for a plain string, a complete message or a
  // profiled render the last block gets null instead.
  const isTailed = phase === "streaming" && typeof message !== "string" && !isRenderProfileEnabled();
  // renderFullContent asks for the complete text here, but phase itself stays as it was, so the
  // last block may still go to the streaming parser.
  const revealed = useRevealedText(message, renderFullContent ? "complete" : phase, tail);
  // The notice below counts the bytes of the whole revealed text, not of what the cap leaves:
  // 31,999 plain letters, an é and an exclamation mark make 32002, as é takes two.
  const { text: visible, capped } = renderFullContent
    ? { text: revealed, capped: false }
    : capAssistantMessageForRender(revealed);
  // React calls this as an initializer, so each mounted message keeps one splitter of its own
  // through all its renders.
  const [split] = useState(createMarkdownBlockSplitter);
  const blocks = split(visible);
  // Looks through all blocks, because a link in the first may be defined in the last.
  const definitions = findLinkDefinitions([linkDefinitions, ...blocks]);

  const fileLinks = useAssistantFileLinkActions();
  // A new rules object draws every block again. As phase is among the dependencies, the end of
  // streaming does so too: a message of 200 blocks then draws all 200.
  const rules = useMemo(
    () =>
      createAssistantMarkdownRules({
        client,
        fileLinks,
        parser: regularParser,
        occurrenceKey,
        phase,
        serverId,
        workspaceRoot,
      }),
    [client, fileLinks, occurrenceKey, phase, serverId, workspaceRoot],
  );
  const onLinkPress = useStableEvent((href: string) => {
    fileLinks.open({ href }, "preferred");
    return false;
  });

  const box = useRef<HostInstance>(null);
  const profile = isRenderProfileEnabled() && { revealKey: occurrenceKey, revealLength: String(visible.length) };
  return (
    <View
      ref={box}
      testID="assistant-message"
      dataSet={{ messageText: "true", ...profile }}
      style={[
        styles.message,
        (spacing === "compactTop" || spacing === "compactBoth") && styles.compactTop,
        (spacing === "compactBottom" || spacing === "compactBoth") && styles.compactBottom,
      ]}
    >
      <SelectionKeeper box={box}>
        {blocks.map((block, index) => {
          // When a block is added, the one before it loses isLast and the streaming parser, so
          // that step draws two blocks; a step within the last block draws one.
          const isLast = index === blocks.length - 1;
          return (
            <TextTailContext key={`block:${index}`} value={isLast && isTailed && !capped ? tail : null}>
              <AssistantMessageBlockContainer
                block={block}
                linkDefinitions={selectLinkDefinitions(block, definitions)}
                isLast={isLast}
                rules={rules}
                parser={isLast && phase === "streaming" ? streamingParser : regularParser}
                onLinkPress={onLinkPress}
              />
            </TextTailContext>
          );
        })}
      </SelectionKeeper>
      {capped && phase === "complete" && (
        <Text testID="assistant-message-capped-notice" style={styles.capped}>
          {t("agentStream.messageCapped", { bytes: utf8ByteLength(revealed) })}
        </Text>
      )}
    </View>
  );
});

interface BlockProps {
  block: string;
  linkDefinitions: string;
  isLast: boolean;
  rules: MarkdownRules;
  parser: MarkdownIt;
  onLinkPress: (href: string) => boolean;
}

/**
 * Definitions arrive as a string and are compared by value, so a block whose own ones stay the
 * same isn't drawn again when others come in. The blank line after them keeps the block's first
 * line from being read as part of the last definition.
 */
const AssistantMessageBlockContainer = memo(function AssistantMessageBlockContainer({
  block,
  linkDefinitions,
  isLast,
  rules,
  parser,
  onLinkPress,
}: BlockProps) {
  return (
    <View style={!isLast && styles.followed}>
      <MarkdownRenderer
        // Behind the text they could get into a piece of code that is still open.
        text={linkDefinitions ? `${linkDefinitions}\n\n${block}` : block}
        rules={rules}
        markdownParser={parser}
        onLinkPress={onLinkPress}
        enableHtmlish={false}
      />
    </View>
  );
});

/**
 * In capped, the italic follows the spread body style, so that nothing in that style can override
 * it.
 */
const styles = StyleSheet.create(({ colors, fontFamily, spacing, text }) => ({
  message: { paddingVertical: spacing[3], _web: { userSelect: "text" } },
  compactTop: { paddingTop: 0 },
  compactBottom: { paddingBottom: 0 },
  followed: { marginBottom: spacing[3] },
  capped: {
    marginTop: spacing[3],
    color: colors.foregroundMuted,
    fontFamily: fontFamily.ui,
    ...text.body,
    fontStyle: "italic",
  },
}));

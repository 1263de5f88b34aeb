import { memo, useMemo } from "react";
import { findLinkDefinitions, type LinkDefinition } from "./link-definitions";
import { MarkdownFragment, type MarkdownRendererProps } from "./markdown-fragment";
import { createMarkdownParser } from "./markdown-parser";
import { MarkdownPartList } from "./markdown-part-list";
import { sharedRules } from "./markdown-view";
import { splitHtmlishMarkdown } from "./split-htmlish-markdown";

interface Props extends Partial<Omit<MarkdownRendererProps, "linkDefinitions">> {
  text: string;
  /** Takes collapsible details and images that are written in HTML out of the text and draws them. */
  enableHtmlish?: boolean;
}

const none: readonly LinkDefinition[] = [];

const defaultParser = createMarkdownParser({ linkify: true });

/**
 * Shows markdown. Rules, parser and handler must keep their identity from one drawing to the next: then a text that
 * grows draws only what is new.
 */
export const MarkdownRenderer = memo(function MarkdownRenderer({
  text,
  compact = false,
  rules = sharedRules,
  markdownParser = defaultParser,
  onLinkPress,
  allowedImageHandlers,
  enableHtmlish = true,
}: Props) {
  const parts = useMemo(() => (enableHtmlish ? splitHtmlishMarkdown(text) : null), [text, enableHtmlish]);
  const linkDefinitions = useMemo(
    () => (parts?.some(({ kind }) => kind !== "markdown") ? findLinkDefinitions([text]) : none),
    [parts, text],
  );
  const rendererProps = useMemo(
    () => ({ compact, rules, markdownParser, onLinkPress, allowedImageHandlers, linkDefinitions }),
    [compact, rules, markdownParser, onLinkPress, allowedImageHandlers, linkDefinitions],
  );
  if (!text) return null;
  if (parts) return <MarkdownPartList parts={parts} rendererProps={rendererProps} />;
  return <MarkdownFragment text={text} isLast rendererProps={rendererProps} />;
});

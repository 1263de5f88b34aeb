import type { MarkdownIt } from "markdown-it";
import { memo } from "react";
import type { OnMarkdownLinkPress } from "./follow-markdown-link";
import { selectLinkDefinitions, type LinkDefinition } from "./link-definitions";
import type { MarkdownRules } from "./markdown-rules";
import { useMarkdownStyles } from "./markdown-styles";
import { MarkdownView } from "./markdown-view";

/** How all parts of one text are drawn. */
export interface MarkdownRendererProps {
  compact: boolean;
  /** Laid over the shared rules. */
  rules: MarkdownRules;
  markdownParser: MarkdownIt;
  /** Asked before a link opens; exactly false keeps it from opening. */
  onLinkPress: OnMarkdownLinkPress | undefined;
  /** The beginnings of the addresses that images may be loaded from. */
  allowedImageHandlers: readonly string[] | undefined;
  /** Of the whole text: each of its parts is read for itself. */
  linkDefinitions: readonly LinkDefinition[];
}

interface Props {
  text: string;
  isLast: boolean;
  rendererProps: MarkdownRendererProps;
}

export const MarkdownFragment = memo(function MarkdownFragment({ text, isLast, rendererProps }: Props) {
  const { compact, linkDefinitions, ...props } = rendererProps;
  const definitions = selectLinkDefinitions(text, linkDefinitions);
  return (
    <MarkdownView
      {...props}
      text={definitions ? `${definitions}\n\n${text}` : text}
      isLast={isLast}
      styleSet={useMarkdownStyles(compact)}
    />
  );
});

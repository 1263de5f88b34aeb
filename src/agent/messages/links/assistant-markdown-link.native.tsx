/*
 * Draws a link as a span of markdown text that opens its source when pressed; hovering and the
 * code surface play no part here.
 */
import { MarkdownTextSpan } from "@/rich-text/markdown/markdown-text-span";
import type { AssistantMarkdownLinkProps } from "./link-props";
import { useFileLink } from "./use-file-link";

export function AssistantMarkdownLink({ source, style, children }: AssistantMarkdownLinkProps) {
  const { onPress } = useFileLink(source);
  return (
    <MarkdownTextSpan accessibilityRole="link" onPress={onPress} style={style}>
      {children}
    </MarkdownTextSpan>
  );
}

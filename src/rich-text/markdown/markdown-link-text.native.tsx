import type { MarkdownLinkTextProps } from "./markdown-link-text-props";
import { MarkdownTextSpan } from "./markdown-text-span";

/** A link on a phone is a part of the text around it. */
export function MarkdownLinkText({ style, onPress, children }: MarkdownLinkTextProps) {
  return (
    <MarkdownTextSpan style={style} accessibilityRole="link" onPress={onPress}>
      {children}
    </MarkdownTextSpan>
  );
}

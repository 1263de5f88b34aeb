/*
 * Draws inline code as a link, in two layers: one takes a link source that is already known, and
 * the other makes such a source from the code's own text and passes it to the first. Both leave
 * the opening to the markdown link beneath them.
 */
import type { ReactNode } from "react";
import type { StyleProp, TextStyle } from "react-native";
import { AssistantMarkdownLink } from "./assistant-markdown-link";
import type { AssistantLinkSource } from "./resolve-file-link";

interface Styles {
  inheritedStyles: StyleProp<TextStyle>;
  codeInlineStyle: StyleProp<TextStyle>;
  linkStyle: StyleProp<TextStyle>;
}

interface CodeLinkProps extends Styles {
  source: AssistantLinkSource;
  children: ReactNode;
}

/** Code that is a link. */
export function AssistantMarkdownCodeLink({ source, children, ...styles }: CodeLinkProps) {
  const { inheritedStyles, codeInlineStyle, linkStyle } = styles;
  // Where two styles set the same property, the later one wins, so the link's look prevails over
  // the code's.
  return (
    <AssistantMarkdownLink source={source} style={[inheritedStyles, codeInlineStyle, linkStyle]} monoSurface>
      {children}
    </AssistantMarkdownLink>
  );
}

/** Code that names a file. */
export function AssistantInlineCodePathLink({ content, ...styles }: Styles & { content: string }) {
  // The text serves both as address and as label. The source type marks it as code, which lets the
  // web link leave out the link when it is copied.
  return (
    <AssistantMarkdownCodeLink source={{ href: content, text: content, sourceType: "inline-code" }} {...styles}>
      {content}
    </AssistantMarkdownCodeLink>
  );
}

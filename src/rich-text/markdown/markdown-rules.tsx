/*
 * Turns markdown nodes into React elements, with one rule for each type of node it covers. A rule
 * gets children that are already drawn, so styles and colours reach them through their props.
 * Boxes take the viewSafe half of a style and texts the whole entry, on top of what they inherit
 * from the elements around them. A link then paints its colour over its finished children, which
 * works because the text components put their style prop last. Small factories make the rules that
 * differ in nothing but the name of their style.
 */
import { cloneElement, isValidElement, type ReactElement, type ReactNode } from "react";
import { Text, View, type StyleProp, type TextProps, type TextStyle, type ViewStyle } from "react-native";
import { HighlightedCodeBlock } from "../code/highlighted-code-block";
import { followMarkdownLink, type OnMarkdownLinkPress } from "./follow-markdown-link";
import { MarkdownFenceBlock } from "./markdown-fence-block";
import { MarkdownLinkText } from "./markdown-link-text";
import {
  getMarkdownListItemDirection,
  getMarkdownListMarker,
  getMarkdownListSpacing,
  type MarkdownAncestors,
} from "./markdown-lists";
import { markdownNodeContainsType, type MarkdownNode, type MarkdownNodeType } from "./markdown-node";
import { MarkdownParagraphView } from "./markdown-paragraph-view";
import type { MarkdownStyles } from "./markdown-styles";
import { MarkdownTableCellText } from "./markdown-text-surface";
import { MarkdownTextSpan } from "./markdown-text-span";

/**
 * Last stands for the fifth argument, whose type depends on the node: inherited styles for most
 * nodes, the press handler for links.
 */
type Rule<Last> = (
  node: MarkdownNode,
  children: ReactNode[],
  ancestors: MarkdownAncestors,
  styles: MarkdownStyles,
  last: Last,
) => ReactElement;

/**
 * How each type of node is drawn. A text gets the styles that it inherits and that the element around it does not hand
 * down; a link gets the function that is asked before it opens. A rule may look at its own node, at what stands around
 * it, at the type of its next sibling and at whether it ends the text: a change elsewhere does not draw it again.
 */
export type MarkdownRules = {
  /**
   * Each entry is optional, so whoever looks up a rule must handle a type that has none.
   */
  [Type in MarkdownNodeType]?: Rule<
    Type extends "link" | "blocklink" ? OnMarkdownLinkPress | undefined : StyleProp<TextStyle>
  >;
};

interface InheritedTextProps {
  inheritedStyles?: StyleProp<TextStyle>;
  textStyle?: StyleProp<TextStyle>;
  style?: StyleProp<TextStyle>;
  monoSurface?: boolean;
  onPress?: () => void;
  accessibilityRole?: TextProps["accessibilityRole"];
  children?: ReactNode;
}

/**
 * The order of the styles matters, as later ones win: what is inherited, then the node's own, then
 * style, through which a link's colour arrives. With style earlier in the list, code within a link
 * would keep its own colour.
 */
export function MarkdownInheritedText({ inheritedStyles, textStyle, style, ...span }: InheritedTextProps) {
  return <MarkdownTextSpan {...span} style={[inheritedStyles, textStyle, style]} />;
}

interface ListViewProps {
  baseStyle: StyleProp<ViewStyle>;
  spacing: ViewStyle;
  children: ReactNode;
}

function MarkdownListView({ baseStyle, spacing, children }: ListViewProps) {
  return <View style={[baseStyle, spacing]}>{children}</View>;
}

/**
 * minWidth 0 lets the content become narrower than its longest word; without it such a word could
 * push the content out of the row. These values come after contentStyle and so win over it.
 */
const restOfRow: ViewStyle = { flex: 1, flexShrink: 1, minWidth: 0 };

export function MarkdownListItemContent({ contentStyle, children }: { contentStyle: ViewStyle; children: ReactNode }) {
  return <View style={[contentStyle, restOfRow]}>{children}</View>;
}

interface LinkProps {
  href: string;
  inheritedStyles?: StyleProp<TextStyle>;
  linkStyle: TextStyle;
  onLinkPress: OnMarkdownLinkPress | undefined;
  children: ReactNode;
}

/**
 * The handler is not called here but passed to followMarkdownLink with the address, so a press
 * takes its decision there.
 */
function SharedMarkdownLink({ href, inheritedStyles, linkStyle, onLinkPress, children }: LinkProps) {
  return (
    <MarkdownLinkText
      href={href}
      style={[inheritedStyles, linkStyle]}
      onPress={() => followMarkdownLink(href, onLinkPress)}
    >
      {children}
    </MarkdownLinkText>
  );
}

/**
 * Gives an empty string when the attribute is missing or is not a string, so callers need no check
 * for the type.
 */
export function getMarkdownLinkHref({ attributes }: MarkdownNode): string {
  const href = attributes["href"];
  return typeof href === "string" ? href : "";
}

/**
 * Keeps one style object for each colour, found by the colour's string form, so links of the same
 * colour hand down the same object at every drawing.
 */
const colorStyles = new Map<string, TextStyle>();

/** Code and struck text have a colour of their own; within a link they take the link's. */
export function colorMarkdownLinkChildren(children: ReactNode, color: TextStyle["color"]): ReactNode {
  const key = String(color);
  let colored = colorStyles.get(key);
  if (!colored) colorStyles.set(key, (colored = { color }));
  // Walks arrays and the children of elements, and returns strings, numbers and null as they are.
  // It sees the elements that rules returned, not what their components draw later, so a component
  // must accept a style prop to take the colour. In a link with strong code, the strong element is
  // cloned with the colour and then the code element within it. cloneElement keeps the keys, so
  // React still matches the children.
  const paint = (child: ReactNode): ReactNode => {
    if (Array.isArray(child)) return child.map(paint);
    if (!isValidElement<InheritedTextProps>(child)) return child;
    return cloneElement(child, { style: [child.props.style, colored] }, paint(child.props.children));
  };
  return paint(children);
}

/**
 * Takes the node's type and gives back the rule for it, so the style always has the same name as
 * the node.
 */
const span =
  (type: "textgroup" | "strong" | "em" | "s"): Rule<StyleProp<TextStyle>> =>
  ({ key }, children, _ancestors, styles, inherited) => (
    <MarkdownInheritedText key={key} inheritedStyles={inherited} textStyle={styles[type]}>
      {children}
    </MarkdownInheritedText>
  );

/**
 * Both kinds of break become a newline character within the text, so a plain line end in the
 * source also starts a new line on the screen.
 */
const lineBreak =
  (type: "hardbreak" | "softbreak"): Rule<StyleProp<TextStyle>> =>
  ({ key }, _children, _ancestors, styles) => (
    <MarkdownTextSpan key={key} style={styles[type]}>
      {"\n"}
    </MarkdownTextSpan>
  );

/**
 * The look depends on the type of list alone, while the spacing also depends on where the list
 * stands among its ancestors.
 */
const list =
  (type: "bullet_list" | "ordered_list"): Rule<StyleProp<TextStyle>> =>
  (node, children, ancestors, styles) => (
    <MarkdownListView
      key={node.key}
      baseStyle={styles.viewSafe[type]}
      spacing={getMarkdownListSpacing(node, ancestors)}
    >
      {children}
    </MarkdownListView>
  );

/**
 * The box takes the viewSafe half, which has the padding and lines but not the cell's font, colour
 * or alignment. Those are text properties and must reach the words within in another way.
 */
const cell =
  (type: "th" | "td"): Rule<StyleProp<TextStyle>> =>
  ({ key }, children, _ancestors, styles) => (
    <MarkdownTableCellText key={key}>
      <View style={styles.viewSafe[type]}>{children}</View>
    </MarkdownTableCellText>
  );

/**
 * Every call makes a new object, so a caller may replace single rules without changing those of
 * others. The satisfies at the end checks the rules but keeps their exact names, so a caller can
 * use one of them without first asking whether it exists.
 */
export function createSharedMarkdownRules() {
  return {
    text: ({ key, content }, _children, _ancestors, styles, inherited) => (
      <MarkdownInheritedText key={key} inheritedStyles={inherited} textStyle={styles.text}>
        {content}
      </MarkdownInheritedText>
    ),
    textgroup: span("textgroup"),
    strong: span("strong"),
    em: span("em"),
    s: span("s"),
    hardbreak: lineBreak("hardbreak"),
    softbreak: lineBreak("softbreak"),
    // An indented block has no info string that could name a language, hence the null.
    code_block: ({ key, content }, _children, _ancestors, styles, inherited) => (
      <HighlightedCodeBlock
        key={key}
        code={content}
        language={null}
        inheritedStyles={inherited}
        textStyle={styles.code_block}
      />
    ),
    // A fence passes on its info string as it is, and the block it is drawn with has to read the
    // language from it.
    fence: ({ key, content, sourceInfo }, _children, _ancestors, styles, inherited) => (
      <MarkdownFenceBlock
        key={key}
        code={content}
        info={sourceInfo}
        phase="complete"
        inheritedStyles={inherited}
        textStyle={styles.fence}
      />
    ),
    // The code's own text style comes after the inherited one, so code within a strong text keeps
    // its font and background but takes over what it does not set itself.
    code_inline: ({ key, content }, _children, _ancestors, styles, inherited) => (
      <MarkdownInheritedText key={key} inheritedStyles={inherited} textStyle={styles.code_inline} monoSurface>
        {content}
      </MarkdownInheritedText>
    ),
    bullet_list: list("bullet_list"),
    ordered_list: list("ordered_list"),
    // The ancestors decide between number and bullet, and that choice then picks the matching
    // styles for marker and content. The two stand side by side in a row, so wrapped lines and
    // nested lists begin beside the marker and not below it. The marker is a text and takes its
    // whole style; the boxes take the viewSafe half.
    list_item: (node, children, ancestors, styles) => {
      const { isOrdered, marker } = getMarkdownListMarker(node, ancestors);
      const type = isOrdered ? "ordered_list" : "bullet_list";
      return (
        <View key={node.key} style={[styles.viewSafe.list_item, getMarkdownListItemDirection(node)]}>
          <Text style={styles[`${type}_icon`]}>{marker}</Text>
          <MarkdownListItemContent contentStyle={styles.viewSafe[`${type}_content`]}>
            {children}
          </MarkdownListItemContent>
        </View>
      );
    },
    th: cell("th"),
    td: cell("td"),
    // The node is searched for an image before the view is made, because the answer changes how
    // the whole paragraph is laid out.
    paragraph: (node, children, _ancestors, styles) => (
      <MarkdownParagraphView
        key={node.key}
        paragraphStyle={styles.viewSafe.paragraph}
        containsImage={markdownNodeContainsType(node, "image")}
      >
        {children}
      </MarkdownParagraphView>
    ),
    // The fifth argument is the press handler here, not inherited styles, so the link's text
    // starts from the link style alone. Its children are painted before they are handed over:
    // those with a colour of their own would not take the link's by inheritance.
    link: (node, children, _ancestors, styles, onLinkPress) => (
      <SharedMarkdownLink
        key={node.key}
        href={getMarkdownLinkHref(node)}
        linkStyle={styles.link}
        onLinkPress={onLinkPress}
      >
        {colorMarkdownLinkChildren(children, styles.link.color)}
      </SharedMarkdownLink>
    ),
  } satisfies MarkdownRules;
}

import type { MarkdownIt } from "markdown-it";
import { memo, useMemo, useState, type ReactElement } from "react";
import { View, type StyleProp, type TextStyle } from "react-native";
import type { OnMarkdownLinkPress } from "./follow-markdown-link";
import { MarkdownImage, MarkdownLinkBox } from "./markdown-images";
import { getMarkdownNextSiblingType, type MarkdownAncestors } from "./markdown-lists";
import { createMarkdownReader, type MarkdownNode, type MarkdownNodeType } from "./markdown-node";
import { createSharedMarkdownRules, getMarkdownLinkHref, type MarkdownRules } from "./markdown-rules";
import type { MarkdownStyleSet } from "./markdown-styles";

/** What all nodes of one text are drawn with. */
interface Drawing {
  rules: MarkdownRules;
  onLinkPress: OnMarkdownLinkPress | undefined;
  allowedImageHandlers: readonly string[] | undefined;
  styleSet: MarkdownStyleSet;
}

interface Place {
  node: MarkdownNode;
  ancestors: MarkdownAncestors;
  /** What a text here must set itself: boxes hand no text styles down. */
  inherited: StyleProp<TextStyle>;
  /** Nothing that belongs together with it follows. */
  isLast: boolean;
  drawing: Drawing;
}

/** What draws the types that a table leaves out. */
export const sharedRules: MarkdownRules = createSharedMarkdownRules();

/** Their children are drawn each for itself, and again only when they change. */
const SEPARATE = new Set<MarkdownNodeType>(["body", "bullet_list", "ordered_list", "tbody"]);

/** Elements of text, which hand their styles down to the texts within. */
const TEXTS = new Set<MarkdownNodeType>(["textgroup", "strong", "em", "s", "link"]);

/** What ends with the last of its children only where it is itself the last; a quote has room below its last one. */
const endsWithLastChild = ({ node: { type }, isLast }: Place) =>
  type === "body" || type === "list_item" ? isLast : type !== "blockquote";

function drawChildren(place: Place): ReactElement[] {
  const { node, ancestors, inherited, drawing } = place;
  const textStyle = drawing.styleSet.full.textOnly[node.type];
  const handedDown = inherited && textStyle ? [inherited, textStyle] : (inherited ?? textStyle);
  const below = { ancestors: [node, ...ancestors], inherited: TEXTS.has(node.type) ? undefined : handedDown, drawing };
  const isSeparate = SEPARATE.has(node.type);
  const last = endsWithLastChild(place) ? node.children.length - 1 : -1;
  return node.children.map((child, index) => {
    const at: Place = { ...below, node: child, isLast: index === last };
    return isSeparate ? <SeparateNode key={child.key} {...at} /> : drawNode(at);
  });
}

function drawNode(place: Place): ReactElement {
  const { node, ancestors, inherited, isLast, drawing } = place;
  const { key, type, attributes } = node;
  const { rules, onLinkPress, allowedImageHandlers, styleSet } = drawing;
  const styles = isLast ? styleSet.last : styleSet.full;
  const children = drawChildren(place);
  if (type === "link" || type === "blocklink") {
    const rule = rules[type] ?? sharedRules[type];
    if (rule) return rule(node, children, ancestors, styles, onLinkPress);
    return (
      <MarkdownLinkBox key={key} href={getMarkdownLinkHref(node)} onLinkPress={onLinkPress}>
        {children}
      </MarkdownLinkBox>
    );
  }
  const rule = rules[type] ?? sharedRules[type];
  if (rule) return rule(node, children, ancestors, styles, inherited);
  const style = styles.viewSafe[type];
  if (type === "image")
    return (
      <MarkdownImage
        key={key}
        src={String(attributes["src"])}
        alt={String(attributes["alt"])}
        allowed={allowedImageHandlers}
        style={style}
      />
    );
  const heading = type.startsWith("heading") && {
    accessibilityRole: "header" as const,
    "aria-level": Number(type.at(-1)),
  };
  return (
    <View key={key} {...heading} style={style}>
      {children}
    </View>
  );
}

/** See what `MarkdownRules` promises. */
const SeparateNode = memo(
  drawNode,
  (before, after) =>
    before.node === after.node &&
    before.isLast === after.isLast &&
    before.drawing === after.drawing &&
    before.inherited === after.inherited &&
    getMarkdownNextSiblingType(before.node, before.ancestors) ===
      getMarkdownNextSiblingType(after.node, after.ancestors) &&
    before.ancestors.every(({ attributes }, index) => attributes === after.ancestors[index]?.attributes),
);

export interface MarkdownViewProps extends Drawing {
  text: string;
  markdownParser: MarkdownIt;
  /** Nothing follows the text: it keeps no distance below. */
  isLast: boolean;
}

/** Draws a text's markdown; when the text grows, only what has changed of it. */
export function MarkdownView({ text, markdownParser, isLast, ...props }: MarkdownViewProps) {
  const { rules, onLinkPress, allowedImageHandlers, styleSet } = props;
  const [read] = useState(createMarkdownReader);
  const drawing = useMemo(
    () => ({ rules, onLinkPress, allowedImageHandlers, styleSet }),
    [rules, onLinkPress, allowedImageHandlers, styleSet],
  );
  return drawNode({ node: read(markdownParser, text), ancestors: [], inherited: undefined, isLast, drawing });
}

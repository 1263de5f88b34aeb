/*
 * Draws a markdown text by walking its node tree from the root down. `drawNode` and `drawChildren`
 * call each other: the children are drawn first, then a rule, a link box, an image or a plain view
 * is put around them. Each step hands down a `Place`, which holds what the way from the root has
 * decided, while one shared `Drawing` goes along unchanged. Children of the body, of lists and of
 * table bodies go through the memoized `SeparateNode`, which works by identity, so nodes, styles
 * and the `Drawing` must stay the same objects for a block to be skipped.
 */
import type { MarkdownIt } from "markdown-it";
import { memo, useMemo, useState, type ReactElement } from "react";
import { View, type StyleProp, type TextStyle } from "react-native";
import type { OnMarkdownLinkPress } from "./follow-markdown-link";
import { MarkdownImage, MarkdownLinkBox } from "./markdown-images";
import { endsMarkdownText, getMarkdownNextSiblingType, type MarkdownAncestors } from "./markdown-lists";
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
  /**
   * Nearest first: each step down puts the parent in front.
   */
  ancestors: MarkdownAncestors;
  /** What a text here must set itself: boxes hand no text styles down. */
  inherited: StyleProp<TextStyle>;
  /**
   * Picks the style set. It depends on whether something follows the node, and on whether it
   * stands in a cell.
   */
  look: keyof MarkdownStyleSet;
  drawing: Drawing;
}

/** What draws the types that a table leaves out. */
export const sharedRules: MarkdownRules = createSharedMarkdownRules();

/** Elements whose children are each drawn by themselves, and again only when they change. */
const SEPARATE = new Set<MarkdownNodeType>(["body", "bullet_list", "ordered_list", "tbody"]);

/** Elements of text, which hand their styles down to the texts within. */
const TEXTS = new Set<MarkdownNodeType>(["textgroup", "strong", "em", "s", "link"]);

/**
 * "cell" holds for everything below a cell. Otherwise the parent matters for its last child alone,
 * as any child before it gets "full". In a list of two items, the first has the look "full" and
 * gives it to its closing paragraph; the second has "last" and so has its paragraph.
 */
function lookOfChild({ node: { type }, look }: Place, isLastChild: boolean): Place["look"] {
  if (look === "cell" || type === "td" || type === "th") return "cell";
  if (!isLastChild) return "full";
  if (type === "blockquote" || (type === "body" && look !== "last")) return "spacedEnd";
  // The end of an item is the end of the text only if no other item follows.
  return type === "list_item" ? look : "last";
}

/**
 * Looked up by the whole style string. Any other value finds nothing, so the cell adds no
 * alignment of its own.
 */
const ALIGNMENTS = new Map<unknown, TextStyle>([
  ["text-align:center", { textAlign: "center" }],
  ["text-align:right", { textAlign: "right" }],
]);

/**
 * Own styles stand after the inherited ones, and so win over them. A lone style is passed on as
 * the very same object, without an array around it, because `SeparateNode` compares `inherited` by
 * identity.
 */
function handDown({ node: { type, attributes }, inherited, drawing }: Place): StyleProp<TextStyle> {
  if (TEXTS.has(type)) return undefined;
  const own = [drawing.styleSet.full.textOnly[type], ALIGNMENTS.get(attributes["style"])].filter((style) => !!style);
  if (own.length === 0) return inherited;
  return inherited || own.length > 1 ? [inherited, ...own] : own[0];
}

function drawChildren(place: Place): ReactElement[] {
  const { node, ancestors, drawing } = place;
  const below = { ancestors: [node, ...ancestors], inherited: handDown(place), drawing };
  const isSeparate = SEPARATE.has(node.type);
  return node.children.map((child, index) => {
    const look = lookOfChild(place, index === node.children.length - 1);
    const at: Place = { ...below, node: child, look };
    return isSeparate ? <SeparateNode key={child.key} {...at} /> : drawNode(at);
  });
}

/**
 * Runs as a plain function and also as the component inside `SeparateNode`. It must not call
 * hooks: plain calls come in numbers that change with the text.
 */
function drawNode(place: Place): ReactElement {
  const { node, ancestors, inherited, look, drawing } = place;
  const { key, type, attributes } = node;
  const { rules, onLinkPress, allowedImageHandlers, styleSet } = drawing;
  const styles = styleSet[look];
  const children = drawChildren(place);
  // Rules for links take the press handler as their last argument, where those for other types
  // take the inherited text styles.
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
  // The level is the last character of the type: one that ends in "2" gives 2. For other types
  // this is `false`, which spreads to nothing.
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
    before.look === after.look &&
    before.drawing === after.drawing &&
    before.inherited === after.inherited &&
    getMarkdownNextSiblingType(before.node, before.ancestors) ===
      getMarkdownNextSiblingType(after.node, after.ancestors) &&
    endsMarkdownText(before.node, before.ancestors) === endsMarkdownText(after.node, after.ancestors) &&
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
  // One reader serves the view for as long as it is mounted.
  const [read] = useState(createMarkdownReader);
  // `props` is a new object at each render. Without the memo, `SeparateNode` would see a new
  // `drawing` each time and draw every block again.
  const drawing = useMemo(
    () => ({ rules, onLinkPress, allowedImageHandlers, styleSet }),
    [rules, onLinkPress, allowedImageHandlers, styleSet],
  );
  return drawNode({
    node: read(markdownParser, text),
    ancestors: [],
    inherited: undefined,
    look: isLast ? "last" : "full",
    drawing,
  });
}

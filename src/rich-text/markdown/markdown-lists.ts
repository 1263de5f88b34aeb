/*
 * Works out a list's spacing and an item's marker and its direction from a node and its ancestors.
 * A node's index must be its place in the first ancestor's children.
 */
import type { ViewStyle } from "react-native";
import { SPACING } from "@/ui/theme/scales";
import type { MarkdownNode, MarkdownNodeType } from "./markdown-node";

/** Nearest first. */
export type MarkdownAncestors = readonly MarkdownNode[];

const isList = ({ type }: MarkdownNode) => type === "bullet_list" || type === "ordered_list";

export function getMarkdownNextSiblingType(
  node: MarkdownNode,
  [parent]: MarkdownAncestors,
): MarkdownNodeType | undefined {
  return parent?.children[node.index + 1]?.type;
}

/** Whether nothing of the text stands behind the node. */
export function endsMarkdownText(node: MarkdownNode, ancestors: MarkdownAncestors): boolean {
  // Each ancestor's last child must be the node one step further in; at depth 0 that is the node
  // itself. Without ancestors the answer is true.
  return ancestors.every(({ children }, depth) => children.length - 1 === (ancestors[depth - 1] ?? node).index);
}

const spacingAbove = (marginBottom: number) => ({ marginTop: SPACING[1], marginBottom });
const lastSpacing = spacingAbove(SPACING[0]);
const listSpacing = spacingAbove(SPACING[2]);
const blockSpacing = spacingAbove(SPACING[4]);

export function getMarkdownListSpacing(list: MarkdownNode, ancestors: MarkdownAncestors) {
  const next = getMarkdownNextSiblingType(list, ancestors);
  // A list within an item, or with nothing after it, adds no space below.
  if (!next || ancestors.some(({ type }) => type === "list_item")) return lastSpacing;
  return next === "bullet_list" || next === "ordered_list" ? listSpacing : blockSpacing;
}

/** Hebrew, Arabic and their kin, before any other letter. */
const readFromRight = /^\P{L}*[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/u;
const fromRight: ViewStyle = { direction: "rtl" };

/** The marker stands where the item's text begins. */
export function getMarkdownListItemDirection(item: MarkdownNode): ViewStyle | undefined {
  let first: MarkdownNode | undefined = item;
  // Goes down through first children to the first words, for instance from item to textgroup to
  // strong to text. An item without words ends as undefined.
  while (first && !first.content) [first] = first.children;
  return first && readFromRight.test(first.content) ? fromRight : undefined;
}

export function getMarkdownListMarker(item: MarkdownNode, ancestors: MarkdownAncestors) {
  const list = ancestors.find(isList);
  if (list?.type !== "ordered_list") return { isOrdered: false, marker: item.attributes["task"] ? "" : "•" };
  // A missing start reads as NaN and counts as 1. With start 5, the item at index 2 marked ")"
  // gets "7)".
  const start = Number.parseInt(String(list.attributes["start"]), 10);
  return { isOrdered: true, marker: `${(Number.isFinite(start) ? start : 1) + item.index}${item.markup || "."}` };
}

import { isSameList } from "@/base/is-same-list";
import type { MarkdownIt, Token } from "markdown-it";

/** These names are also the keys of rules and styles. */
export type MarkdownNodeType =
  | "body"
  | "text"
  | "textgroup"
  | "paragraph"
  | "strong"
  | "em"
  | "s"
  | "hardbreak"
  | "softbreak"
  | "code_inline"
  | "code_block"
  | "fence"
  | `heading${1 | 2 | 3 | 4 | 5 | 6}`
  | "blockquote"
  | "hr"
  | "bullet_list"
  | "ordered_list"
  | "list_item"
  | "table"
  | "thead"
  | "tbody"
  | "tr"
  | "th"
  | "td"
  | "link"
  | "blocklink"
  | "image";

interface Marks {
  type: MarkdownNodeType;
  /** The words of texts and code. */
  content: string;
  /** What follows the opening of a fence; "auto" for an address that was found in the text. */
  sourceInfo: string;
  /** The characters that mark it in the source: "." or ")" of an item, "linkify" for an address found in the text. */
  markup: string;
  attributes: Readonly<Record<string, string | number>>;
}

export interface MarkdownNode extends Marks {
  key: string;
  /** The node's place among its siblings. */
  index: number;
  children: readonly MarkdownNode[];
}

interface Draft extends Marks {
  children: Draft[];
}

const NOTHING: Omit<Marks, "type"> = { content: "", sourceInfo: "", markup: "", attributes: {} };

interface Typed {
  type: MarkdownNodeType;
  children: readonly Typed[];
}

export function markdownNodeContainsType(node: Typed, type: MarkdownNodeType): boolean {
  return node.type === type || node.children.some((child) => markdownNodeContainsType(child, type));
}

function draftOf({ type, tag, content, info, markup, attrs }: Token): Draft {
  const name = type === "heading_open" ? `heading${tag.slice(1)}` : type.replace(/_open$/, "");
  const attributes = attrs ? Object.fromEntries(attrs) : NOTHING.attributes;
  return {
    // With HTML off, the parser knows no others.
    type: name as MarkdownNodeType,
    content,
    sourceInfo: info,
    markup,
    attributes: type === "image" ? { ...attributes, alt: content } : attributes,
    children: [],
  };
}

function readTokens(tokens: readonly Token[]): Draft[] {
  const top: Draft[] = [];
  const open = [top];
  for (const token of tokens) {
    // The paragraphs of a tight list, and the nothing between two marks.
    if (token.hidden || (token.type === "text" && !token.content)) continue;
    const siblings = open.at(-1)!;
    if (token.nesting === -1) open.pop();
    else if (token.type === "inline") {
      for (const draft of groupText(readTokens(token.children ?? []))) siblings.push(draft);
    } else {
      const draft = draftOf(token);
      siblings.push(draft);
      if (token.nesting === 1) open.push(draft.children);
    }
  }
  return top;
}

/** A phone draws no image within a text: each stands beside the texts around it, and a link around one is a box. */
function groupText(drafts: Draft[]): Draft[] {
  const groups: Draft[] = [];
  let group: Draft | null = null;
  for (const draft of drafts) {
    if (!markdownNodeContainsType(draft, "image")) {
      const isSpace = draft.type === "softbreak" || (draft.type === "text" && !draft.content.trim());
      if (!group && groups.length > 0 && isSpace) continue;
      if (!group) groups.push((group = { ...NOTHING, type: "textgroup", children: [] }));
      group.children.push(draft);
      continue;
    }
    group = null;
    if (draft.type === "image") groups.push(draft);
    else if (draft.type === "link") groups.push({ ...draft, type: "blocklink", children: groupText(draft.children) });
    else groups.push(...groupText(draft.children).map((inner) => emphasize(inner, draft)));
  }
  return groups;
}

/** What is emphasized around an image stays so. */
function emphasize(group: Draft, emphasis: Draft): Draft {
  return group.type === "textgroup" ? { ...group, children: [{ ...emphasis, children: group.children }] } : group;
}

function isSameRecord(a: Marks["attributes"], b: Marks["attributes"]): boolean {
  const keys = Object.keys(a);
  return a === b || (keys.length === Object.keys(b).length && keys.every((key) => a[key] === b[key]));
}

/** The node that stood here before, where nothing in it has changed. */
function settle(draft: Draft, key: string, index: number, before: MarkdownNode | undefined): MarkdownNode {
  const children = draft.children.map((child, at) => settle(child, `${key}.${at}`, at, before?.children[at]));
  const attributes = before && isSameRecord(before.attributes, draft.attributes) ? before.attributes : draft.attributes;
  const isSame =
    before?.type === draft.type &&
    before.content === draft.content &&
    before.sourceInfo === draft.sourceInfo &&
    before.markup === draft.markup &&
    before.attributes === attributes &&
    isSameList(before.children, children);
  return isSame ? before : { ...draft, key, index, attributes, children };
}

/** Reads one text as it grows: what has not changed since the last reading is the very same node. */
export function createMarkdownReader(): (parser: MarkdownIt, text: string) => MarkdownNode {
  let body: MarkdownNode | undefined;
  return (parser, text) => {
    const draft: Draft = { ...NOTHING, type: "body", children: readTokens(parser.parse(text, {})) };
    body = settle(draft, "0", 0, body);
    return body;
  };
}

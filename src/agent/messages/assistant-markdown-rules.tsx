import type { MarkdownIt } from "markdown-it";
import type { ComponentProps, ReactElement, ReactNode } from "react";
import { Text, View, type StyleProp, type TextStyle, type ViewStyle } from "react-native";
import type { DaemonClient } from "@/client/daemon-client";
import {
  markdownCopyDataSet,
  markdownCopyOrderedListDataSet,
  markdownCopyTableCellDataSet,
} from "@/rich-text/markdown/markdown-copy";
import { MarkdownFenceBlock } from "@/rich-text/markdown/markdown-fence-block";
import {
  endsMarkdownText,
  getMarkdownListItemDirection,
  getMarkdownListMarker,
  getMarkdownListSpacing,
  type MarkdownAncestors,
} from "@/rich-text/markdown/markdown-lists";
import type { MarkdownNode } from "@/rich-text/markdown/markdown-node";
import {
  colorMarkdownLinkChildren,
  createSharedMarkdownRules,
  getMarkdownLinkHref,
  MarkdownListItemContent,
  type MarkdownRules,
} from "@/rich-text/markdown/markdown-rules";
import type { MarkdownStyles } from "@/rich-text/markdown/markdown-styles";
import { MarkdownTableCellText } from "@/rich-text/markdown/markdown-text-surface";
import { MarkdownTextSpan } from "@/rich-text/markdown/markdown-text-span";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import { TextTailView } from "@/rich-text/reveal/text-tail-view";
import { AssistantMarkdownImage } from "./images/assistant-markdown-image";
import { AssistantInlineCodePathLink, AssistantMarkdownCodeLink } from "./links/assistant-code-links";
import { AssistantMarkdownLink } from "./links/assistant-markdown-link";
import type { AssistantLinkSource } from "./links/resolve-file-link";
import type { AssistantFileLinkActions } from "./links/use-file-link";

interface InheritedTextProps extends ComponentProps<typeof MarkdownTextSpan> {
  inheritedStyles: StyleProp<TextStyle>;
  textStyle: StyleProp<TextStyle>;
}

function MarkdownInheritedText({ inheritedStyles, textStyle, style, ...span }: InheritedTextProps) {
  return <MarkdownTextSpan {...span} style={[inheritedStyles, textStyle, style]} />;
}

interface ListViewProps {
  baseStyle: StyleProp<ViewStyle>;
  spacing: ViewStyle;
  /** The number that an ordered list starts with. */
  start?: number | string;
  children: ReactNode;
}

function MarkdownListView({ baseStyle, spacing, start, children }: ListViewProps) {
  const dataSet = start === undefined ? markdownCopyDataSet.ul : markdownCopyOrderedListDataSet(start);
  return (
    <View dataSet={dataSet} style={[baseStyle, spacing]}>
      {children}
    </View>
  );
}

function getMarkdownNodeText({ children, content }: MarkdownNode): string {
  return children.length > 0 ? children.map(getMarkdownNodeText).join("") : content;
}

export function getMarkdownLinkSource(node: MarkdownNode): AssistantLinkSource {
  const { title } = node.attributes;
  return {
    href: getMarkdownLinkHref(node),
    text: getMarkdownNodeText(node),
    title: typeof title === "string" ? title : undefined,
    markup: node.markup,
    sourceInfo: node.sourceInfo,
  };
}

/**
 * Where inline code leads that is one web address and nothing else. Code such as `user.id` could be an address too,
 * so only what begins like one counts.
 */
export function getInlineCodeAutoLinkUrl(parser: MarkdownIt, content: string): string | null {
  const text = content.trim();
  if (!/^(https?:|www\.)\S+$/i.test(text)) return null;
  const [match, ...others] = parser.linkify.match(text) ?? [];
  const isWhole = match?.index === 0 && match.lastIndex === text.length && others.length === 0;
  return isWhole ? match.url : null;
}

function isWithinLink(ancestors: MarkdownAncestors): boolean {
  return ancestors.some(({ type }) => type === "link" || type === "blocklink");
}

/** An image with something before it in its paragraph keeps a distance to it. */
function hasLeadingContent(node: MarkdownNode, ancestors: MarkdownAncestors): boolean {
  return ancestors[0]?.type === "paragraph" && node.index > 0;
}

/** A message keeps its blocks apart by itself. Only headings stand further from what is above them. */
const startOfBlock: ViewStyle = { marginTop: 0 };

function getBlockStyle({ index }: MarkdownNode, [parent]: MarkdownAncestors): ViewStyle | undefined {
  return index === 0 && parent?.type === "body" ? startOfBlock : undefined;
}

/** Code is as much smaller than a heading as it is than a text. */
function getInlineCodeStyle(ancestors: MarkdownAncestors, { body, code_inline, ...styles }: MarkdownStyles): TextStyle {
  const heading = ancestors.find(({ type }) => type.startsWith("heading"))?.type as "heading1" | undefined;
  const { fontSize } = heading ? styles[heading] : body;
  if (!heading || !fontSize || !body.fontSize || !code_inline.fontSize) return code_inline;
  return { ...code_inline, fontSize: Math.round((code_inline.fontSize * fontSize) / body.fontSize) };
}

type Rule = (
  node: MarkdownNode,
  children: ReactNode[],
  ancestors: MarkdownAncestors,
  styles: MarkdownStyles,
  inherited: StyleProp<TextStyle>,
) => ReactElement;

const heading =
  (level: 1 | 2 | 3 | 4 | 5 | 6): Rule =>
  ({ key }, children, _ancestors, styles) => (
    <View
      key={key}
      accessibilityRole="header"
      aria-level={level}
      dataSet={markdownCopyDataSet[`h${level}`]}
      style={styles.viewSafe[`heading${level}`]}
    >
      {children}
    </View>
  );

const box =
  (type: "blockquote" | "hr" | "table" | "thead" | "tbody" | "tr"): Rule =>
  (node, children, ancestors, styles) => (
    <View
      key={node.key}
      dataSet={markdownCopyDataSet[type]}
      style={[styles.viewSafe[type], getBlockStyle(node, ancestors)]}
    >
      {children}
    </View>
  );

const cell =
  (type: "th" | "td"): Rule =>
  ({ key, attributes }, children, _ancestors, styles) => (
    <MarkdownTableCellText key={key}>
      <View dataSet={markdownCopyTableCellDataSet(type, attributes["style"])} style={styles.viewSafe[type]}>
        {children}
      </View>
    </MarkdownTableCellText>
  );

const span =
  (type: "textgroup" | "strong" | "em" | "s"): Rule =>
  ({ key }, children, _ancestors, styles, inherited) => (
    <MarkdownInheritedText
      key={key}
      copyTag={type === "textgroup" ? undefined : type}
      inheritedStyles={inherited}
      textStyle={styles[type]}
    >
      {children}
    </MarkdownInheritedText>
  );

const sharedRules = createSharedMarkdownRules();

/** What all messages draw alike. */
const plainRules: MarkdownRules = {
  heading1: heading(1),
  heading2: heading(2),
  heading3: heading(3),
  heading4: heading(4),
  heading5: heading(5),
  heading6: heading(6),
  blockquote: box("blockquote"),
  hr: box("hr"),
  table: box("table"),
  thead: box("thead"),
  tbody: box("tbody"),
  tr: box("tr"),
  th: cell("th"),
  td: cell("td"),
  text: ({ key, content }, _children, _ancestors, styles, inherited) => (
    <MarkdownInheritedText key={key} inheritedStyles={inherited} textStyle={styles.text}>
      {content}
    </MarkdownInheritedText>
  ),
  textgroup: span("textgroup"),
  strong: span("strong"),
  em: span("em"),
  s: span("s"),
  hardbreak: ({ key }, _children, _ancestors, styles) => (
    <MarkdownTextSpan key={key} copyTag="br" style={styles.hardbreak}>
      {"\n"}
    </MarkdownTextSpan>
  ),
  softbreak: ({ key }, _children, _ancestors, styles) => (
    <MarkdownTextSpan key={key} style={styles.softbreak}>
      {"\n"}
    </MarkdownTextSpan>
  ),
  code_block: (node, children, ancestors, styles, inherited) => {
    const code_block = { ...styles.code_block, ...getBlockStyle(node, ancestors) };
    return sharedRules.code_block(node, children, ancestors, { ...styles, code_block }, inherited);
  },
  bullet_list: (node, children, ancestors, styles) => (
    <MarkdownListView
      key={node.key}
      baseStyle={styles.viewSafe.bullet_list}
      spacing={{ ...getMarkdownListSpacing(node, ancestors), ...getBlockStyle(node, ancestors) }}
    >
      {children}
    </MarkdownListView>
  ),
  ordered_list: (node, children, ancestors, styles) => (
    <MarkdownListView
      key={node.key}
      baseStyle={styles.viewSafe.ordered_list}
      spacing={{ ...getMarkdownListSpacing(node, ancestors), ...getBlockStyle(node, ancestors) }}
      start={node.attributes["start"] ?? 1}
    >
      {children}
    </MarkdownListView>
  ),
  list_item: (node, children, ancestors, styles) => {
    const { isOrdered, marker } = getMarkdownListMarker(node, ancestors);
    const type = isOrdered ? "ordered_list" : "bullet_list";
    return (
      <View
        key={node.key}
        dataSet={markdownCopyDataSet.li}
        style={[styles.viewSafe.list_item, getMarkdownListItemDirection(node)]}
      >
        <Text dataSet={markdownCopyDataSet.listMarker} style={styles[`${type}_icon`]}>
          {marker}
        </Text>
        <MarkdownListItemContent contentStyle={styles.viewSafe[`${type}_content`]}>{children}</MarkdownListItemContent>
      </View>
    );
  },
  paragraph: sharedRules.paragraph,
  link: (node, children, _ancestors, styles) => (
    <AssistantMarkdownLink key={node.key} source={getMarkdownLinkSource(node)} style={styles.link}>
      {colorMarkdownLinkChildren(children, styles.link.color)}
    </AssistantMarkdownLink>
  ),
};

/**
 * The last text of a streaming message also draws the words that come in after it. A link does not: it may end with
 * any of those words.
 */
const growingText: Rule = (node, _children, ancestors, styles, inherited) => {
  const isLink = isWithinLink(ancestors);
  return (
    <MarkdownInheritedText key={node.key} inheritedStyles={inherited} textStyle={styles.text}>
      {node.content}
      {!isLink && endsMarkdownText(node, ancestors) && <TextTailView content={node.content} />}
    </MarkdownInheritedText>
  );
};

/** The message that the rules draw. */
export interface AssistantMarkdownMessage {
  client: DaemonClient | null;
  fileLinks: AssistantFileLinkActions;
  parser: MarkdownIt;
  /** Tells the images of this message from those of all others. */
  occurrenceKey: string;
  phase: TextPhase;
  serverId: string;
  workspaceRoot: string;
}

/** What agents write: what is copied of it becomes markdown again, and code that names a file or an address is a link. */
export function createAssistantMarkdownRules(message: AssistantMarkdownMessage): MarkdownRules {
  const { fileLinks, parser, occurrenceKey, phase, ...host } = message;
  return {
    ...plainRules,
    ...(phase === "streaming" && { text: growingText }),
    fence: (node, _children, ancestors, styles, inherited) => (
      <MarkdownFenceBlock
        key={node.key}
        code={node.content}
        info={node.sourceInfo}
        phase={phase}
        inheritedStyles={inherited}
        textStyle={{ ...styles.fence, ...getBlockStyle(node, ancestors) }}
      />
    ),
    code_inline: ({ key, content }, _children, ancestors, styles, inherited) => {
      const codeInlineStyle = getInlineCodeStyle(ancestors, styles);
      const look = { inheritedStyles: inherited, codeInlineStyle, linkStyle: styles.link };
      const isLinked = isWithinLink(ancestors);
      if (!isLinked && fileLinks.canResolveFile({ href: content, text: content, sourceType: "inline-code" }))
        return <AssistantInlineCodePathLink key={key} content={content} {...look} />;
      const href = getInlineCodeAutoLinkUrl(parser, content);
      if (href) {
        const source = { href, text: content, markup: "linkify", sourceInfo: "auto" };
        return (
          <AssistantMarkdownCodeLink key={key} source={source} {...look}>
            {content}
          </AssistantMarkdownCodeLink>
        );
      }
      return (
        <MarkdownInheritedText key={key} inheritedStyles={inherited} textStyle={codeInlineStyle} monoSurface>
          {content}
        </MarkdownInheritedText>
      );
    },
    image: (node, _children, ancestors) => {
      const { src, alt } = node.attributes;
      return (
        <AssistantMarkdownImage
          key={node.key}
          source={String(src ?? "")}
          occurrenceKey={`${occurrenceKey}:${node.key}`}
          alt={typeof alt === "string" ? alt : undefined}
          hasLeadingContent={hasLeadingContent(node, ancestors)}
          isLinked={isWithinLink(ancestors)}
          {...host}
        />
      );
    },
  };
}

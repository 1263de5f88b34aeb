/**
 * On a page, elements drawn from markdown say in data attributes which markup they stand for, so that a selection
 * across them can become markdown or HTML again. Phones ignore all of it.
 */
export const MARKDOWN_COPY_TAG_ATTRIBUTE = "data-ruvak-markdown-tag";
/** The element is no part of what is copied. */
export const MARKDOWN_COPY_IGNORE_ATTRIBUTE = "data-ruvak-markdown-ignore";
/** The element's own markup is dropped and its content kept. */
export const MARKDOWN_COPY_UNWRAP_ATTRIBUTE = "data-ruvak-markdown-unwrap";
export const MARKDOWN_COPY_LIST_START_ATTRIBUTE = "data-ruvak-markdown-list-start";
export const MARKDOWN_COPY_LANGUAGE_ATTRIBUTE = "data-ruvak-markdown-language";
export const MARKDOWN_COPY_ALIGN_ATTRIBUTE = "data-ruvak-markdown-align";
/** Stands in what is copied where a line of a paragraph ends and the next one goes on. */
export const MARKDOWN_LINE_END = "\u2028";

const tag = <Tag extends string>(ruvakMarkdownTag: Tag) => ({ ruvakMarkdownTag });

/** Data sets, whose keys the web turns into the attributes above. */
export const markdownCopyDataSet = {
  blockquote: tag("blockquote"),
  br: tag("br"),
  code: tag("code"),
  h1: tag("h1"),
  h2: tag("h2"),
  h3: tag("h3"),
  h4: tag("h4"),
  h5: tag("h5"),
  h6: tag("h6"),
  hr: tag("hr"),
  li: tag("li"),
  ol: tag("ol"),
  p: tag("p"),
  pre: tag("pre"),
  s: tag("s"),
  strong: tag("strong"),
  em: tag("em"),
  table: tag("table"),
  tbody: tag("tbody"),
  td: tag("td"),
  th: tag("th"),
  thead: tag("thead"),
  tr: tag("tr"),
  ul: tag("ul"),
  ignore: { ruvakMarkdownIgnore: "true" },
  listMarker: { ruvakMarkdownIgnore: "true", ruvakMarkdownListMarker: "true" },
  unwrap: { ruvakMarkdownUnwrap: "true" },
};

export type MarkdownCopyTag = Exclude<keyof typeof markdownCopyDataSet, "ignore" | "listMarker" | "unwrap">;

export function markdownCopyOrderedListDataSet(start: number | string = 1) {
  return { ...markdownCopyDataSet.ol, ruvakMarkdownListStart: String(start) };
}

export function markdownCopyCodeBlockDataSet(language?: string | null) {
  const word = language?.trim().split(/\s/)[0];
  return word ? { ...markdownCopyDataSet.pre, ruvakMarkdownLanguage: word } : markdownCopyDataSet.pre;
}

/** `style` is the cell's inline CSS text, which may declare how its text is aligned. */
export function markdownCopyTableCellDataSet(cell: "th" | "td", style: unknown) {
  const align = typeof style === "string" && /(?:^|;)\s*text-align\s*:\s*(left|right|center)\s*(?:;|$)/i.exec(style);
  return align
    ? { ...markdownCopyDataSet[cell], ruvakMarkdownAlign: align[1]!.toLowerCase() }
    : markdownCopyDataSet[cell];
}

/**
 * Line breaks at the very end of a text, blank lines with them. Only the first of several is tried: in the middle of a text
 * thousands of blank lines would take seconds.
 */
export const TRAILING_CODE_LINE_BREAKS = /(?<!\n[ \t]*|\r(?=\n))(?:\r?\n[ \t]*)+$/;

/*
 * Turns a theme into the styles for every type of markdown node. A full or compact table of
 * entries is made first, then varied for different places in a text: for the end of a text, for an
 * end that keeps its distance, and for table cells. Each variant is completed last, which splits
 * every entry into a half for boxes and a half for texts, so a change must be made before that
 * step to reach both halves. The hook keeps the finished sets and hands out the same objects
 * again, so a drawing with an unchanged theme sees unchanged styles.
 */
import type { TextStyle, ViewStyle } from "react-native";
import { isWeb } from "@/device/platform";
import { hexColorWithAlpha } from "@/ui/theme/color-alpha";
import { FONT_SIZE } from "@/ui/theme/scales";
import type { Theme } from "@/ui/theme/themes";
import { useThemeWhileActive } from "@/ui/theme/use-theme-while-active";
import type { MarkdownNodeType } from "./markdown-node";

/**
 * The names after the node types are for pieces that a rule draws within one node, such as a list
 * item's marker and its content.
 */
type MarkdownStyleName =
  | MarkdownNodeType
  | "pre"
  | "bullet_list_icon"
  | "ordered_list_icon"
  | "bullet_list_content"
  | "ordered_list_content";

/**
 * As a Record it needs an entry for every name: a new node type does not compile until it has a
 * style, even an empty one.
 */
type MarkdownStyleEntries = Record<MarkdownStyleName, TextStyle>;

/** What only a page can do; the types know the phone's styles alone. */
const web = (style: Record<string, string | number>): TextStyle => (isWeb ? style : {});

/**
 * On a phone this is an empty object, so spreading it adds nothing there.
 */
const selectable = web({ userSelect: "text" });
/**
 * With "anywhere", a browser may break a long address at any letter and also counts those breaks
 * when it works out the smallest width, so a text in a row can shrink instead of overflowing.
 */
const wrapsAnywhere: TextStyle = { flexShrink: 1, minWidth: 0, ...web({ overflowWrap: "anywhere" }) };

/**
 * Headings grow with the reader's content size and keep their ratio to the base. With a content
 * size of 18, a step of 20 and a base of 16, 18 * 20 / 16 is 22.5 and becomes 23; the line height
 * is 29.9 and becomes 30. Both are rounded to whole pixels.
 */
function headingSize(content: number, step: keyof typeof FONT_SIZE): TextStyle {
  const fontSize = Math.round((content * FONT_SIZE[step]) / FONT_SIZE.base);
  return { fontSize, lineHeight: Math.round(fontSize * 1.3) };
}

export function createMarkdownStyles(theme: Theme): MarkdownStyleEntries {
  const { borderRadius, colors, fontFamily, fontSize, fontWeight, spacing, text } = theme;
  const { content } = fontSize;
  // A content size of 16 gives a line height of 22.4, rounded to 22.
  const body: TextStyle = { fontSize: content, lineHeight: Math.round(content * 1.4) };
  const heading = (step: keyof typeof FONT_SIZE, above: number, below: number): TextStyle => ({
    ...selectable,
    ...headingSize(content, step),
    fontWeight: fontWeight.semibold,
    color: colors.foreground,
    marginTop: above,
    marginBottom: below,
  });
  // Spread after the heading's style, so its bold replaces the semibold of the other headings.
  const title: TextStyle = {
    fontWeight: fontWeight.bold,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    paddingBottom: spacing[2],
  };
  const link: TextStyle = {
    ...selectable,
    ...wrapsAnywhere,
    color: colors.accentBright,
    textDecorationLine: "none",
  };
  // The theme's code text comes last and so wins over the values above where both set the same
  // property.
  const mono: TextStyle = {
    ...selectable,
    backgroundColor: colors.surface2,
    color: colors.foreground,
    borderRadius: borderRadius.md,
    fontFamily: fontFamily.mono,
    ...text.code,
  };
  const code: TextStyle = { ...mono, padding: spacing[3], marginVertical: spacing[2] };
  // flex shares out the row on a phone. In a browser the cell is a real table cell, and the table
  // gives its column a width.
  const cell: TextStyle = {
    ...selectable,
    flex: 1,
    padding: spacing[2],
    borderRightWidth: 1,
    borderColor: colors.border,
    color: colors.foreground,
    fontSize: content,
    ...web({ display: "table-cell", verticalAlign: "top" }),
  };
  const listMarker: TextStyle = { ...selectable, ...body, color: colors.foregroundMuted };
  const list: TextStyle = { paddingLeft: 0, width: "100%" };
  const listContent: TextStyle = { flex: 1, flexShrink: 1 };
  return {
    body: { ...selectable, ...body, color: colors.foreground, flexShrink: 1, minWidth: 0, width: "100%" },
    text: { ...selectable, ...wrapsAnywhere },
    // Beside an image it is a box of its own, and in a table's cell what its column aligns.
    textgroup: web({ display: "block" }),
    paragraph: {
      marginTop: 0,
      marginBottom: spacing[3],
      flexDirection: "row",
      flexWrap: "wrap",
      alignItems: "flex-start",
      justifyContent: "flex-start",
      flexShrink: 1,
      minWidth: 0,
      width: "100%",
    },
    heading1: { ...heading("4xl", spacing[6], spacing[3]), ...title },
    heading2: { ...heading("3xl", spacing[6], spacing[3]), ...title },
    heading3: heading("2xl", spacing[4], spacing[2]),
    heading4: heading("xl", spacing[4], spacing[2]),
    heading5: heading("lg", spacing[3], spacing[1]),
    heading6: {
      ...heading("lg", spacing[3], spacing[1]),
      color: colors.foregroundMuted,
      textTransform: "uppercase",
      letterSpacing: 0.5,
    },
    // Where a system's font has no medium weight, browsers take the normal one: strong words would look like all others.
    strong: { ...selectable, fontWeight: isWeb ? fontWeight.semibold : fontWeight.medium },
    em: { ...selectable, fontStyle: "italic" },
    s: { ...selectable, textDecorationLine: "line-through", color: colors.foregroundMuted },
    link,
    blocklink: link,
    code_inline: {
      ...mono,
      paddingHorizontal: spacing[1],
      paddingVertical: 2,
      borderWidth: 0,
      ...web({ boxDecorationBreak: "clone", WebkitBoxDecorationBreak: "clone" }),
    },
    code_block: code,
    fence: { ...code, borderWidth: 1, borderColor: colors.border, marginVertical: spacing[3] },
    pre: { marginVertical: spacing[2] },
    table: {
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: borderRadius.md,
      marginVertical: spacing[3],
      // A box that scrolls, around a table of the browser's own: its columns are as wide as their words need.
      ...web({
        display: "block",
        width: "max-content",
        maxWidth: "100%",
        overflowX: "auto",
        borderCollapse: "collapse",
      }),
    },
    thead: { backgroundColor: colors.surface2, ...web({ display: "table-header-group" }) },
    tbody: web({ display: "table-row-group" }),
    th: {
      ...cell,
      borderBottomWidth: 1,
      backgroundColor: colors.surface2,
      fontWeight: fontWeight.semibold,
      textAlign: "left",
    },
    tr: {
      borderBottomWidth: 1,
      borderColor: colors.border,
      flexDirection: "row",
      ...web({ display: "table-row" }),
    },
    td: cell,
    bullet_list: list,
    ordered_list: list,
    list_item: {
      marginBottom: spacing[1],
      flexDirection: "row",
      columnGap: 4,
      alignItems: "flex-start",
      justifyContent: "flex-start",
      flexShrink: 1,
    },
    bullet_list_content: listContent,
    ordered_list_content: listContent,
    bullet_list_icon: listMarker,
    ordered_list_icon: { ...listMarker, fontWeight: fontWeight.normal, minWidth: 12 },
    blockquote: {
      backgroundColor: colors.surface1,
      color: hexColorWithAlpha(colors.foreground, 0.8),
      borderLeftWidth: 4,
      borderLeftColor: colors.surface2,
      paddingHorizontal: spacing[4],
      paddingTop: spacing[3],
      paddingBottom: 0,
      marginVertical: spacing[3],
      borderRadius: borderRadius.md,
      borderTopLeftRadius: 0,
      borderBottomLeftRadius: 0,
    },
    hr: { backgroundColor: colors.border, height: 1, marginVertical: 10 },
    image: { borderRadius: borderRadius.md, marginVertical: spacing[2] },
    hardbreak: { height: spacing[2] },
    softbreak: {},
  };
}

/**
 * Takes the full styles and tightens them. The smaller headings replace size, line height and
 * margins, while weight, colour and the line below a title stay as they were, since they are
 * spread first and not set again. Entries that are not named here are the full ones.
 */
export function createCompactMarkdownStyles(theme: Theme): MarkdownStyleEntries {
  const { fontSize, spacing } = theme;
  const full = createMarkdownStyles(theme);
  const heading = (step: keyof typeof FONT_SIZE, marginTop: number, marginBottom: number): TextStyle => ({
    ...headingSize(fontSize.content, step),
    marginTop,
    marginBottom,
  });
  return {
    ...full,
    heading1: { ...full.heading1, ...heading("2xl", spacing[4], spacing[2]) },
    heading2: { ...full.heading2, ...heading("xl", spacing[3], spacing[2]) },
    heading3: { ...full.heading3, ...heading("lg", spacing[3], spacing[1]) },
    paragraph: { ...full.paragraph, marginBottom: spacing[2] },
    code_block: { ...full.code_block, padding: spacing[2] },
    fence: { ...full.fence, padding: spacing[2] },
  };
}

/**
 * The entries themselves stay whole, for texts, which understand both kinds of property. A view
 * must take its style from viewSafe, and what is lost there has to be passed to the texts within
 * from textOnly.
 */
export interface MarkdownStyles extends MarkdownStyleEntries {
  /** The entries without what only a text understands. */
  viewSafe: Record<MarkdownStyleName, ViewStyle>;
  /** The rest of them, for the texts within. */
  textOnly: Record<MarkdownStyleName, TextStyle | null>;
}

/** The same entries for every place in a text. */
export interface MarkdownStyleSet {
  full: MarkdownStyles;
  /** For the last block, row or cell, which keeps no distance and draws no line to a next one. */
  last: MarkdownStyles;
  /** For the last block where the distance below a paragraph is needed: a quote's room, or the way to the next part. */
  spacedEnd: MarkdownStyles;
  /** Within a table's cell, which grows before it breaks a word. */
  cell: MarkdownStyles;
}

/**
 * Decides on which side of the split a property falls: whatever is not listed counts as a view's,
 * including userSelect and overflowWrap. A text property that is newly used in the styles has to
 * be added here, or it ends up on views and is lost to the texts within. The satisfies catches
 * names that are misspelt.
 */
const TEXT_PROPERTIES = new Set<string>([
  "color",
  "fontFamily",
  "fontSize",
  "fontStyle",
  "fontWeight",
  "letterSpacing",
  "lineHeight",
  "textAlign",
  "textDecorationLine",
  "textTransform",
] satisfies (keyof TextStyle)[]);

/**
 * Every name is kept, also when the change gives null for it, so a lookup by name works as before.
 * The casts are needed because Object.entries knows keys as plain strings.
 */
function mapEntries<Value>(
  entries: MarkdownStyleEntries,
  change: (style: TextStyle, name: MarkdownStyleName) => Value,
): Record<MarkdownStyleName, Value> {
  const changed = Object.entries(entries).map(([name, style]) => [name, change(style, name as MarkdownStyleName)]);
  return Object.fromEntries(changed) as Record<MarkdownStyleName, Value>;
}

/**
 * Keeps one side of the split, and gives null when nothing is left. On a phone, strong has a
 * weight alone: its text half is that weight and its view half is null, which is allowed wherever
 * React Native takes a style.
 */
function pick(style: TextStyle, isText: boolean): TextStyle | null {
  const kept = Object.entries(style).filter(([property]) => TEXT_PROPERTIES.has(property) === isText);
  return kept.length > 0 ? Object.fromEntries(kept) : null;
}

function complete(entries: MarkdownStyleEntries): MarkdownStyles {
  return {
    ...entries,
    viewSafe: mapEntries(entries, (style) => pick(style, false) as ViewStyle),
    textOnly: mapEntries(entries, (style) => pick(style, true)),
  };
}

/**
 * Cells lose the line on their right and rows the line below. Other entries lose their bottom
 * margin, and marginBottom wins over marginVertical: a rule with a vertical margin of 10 keeps 10
 * above and gets 0 below. An entry without such a margin is returned as it is.
 */
function endStyle(style: TextStyle, name: MarkdownStyleName): TextStyle {
  if (name === "td" || name === "th") return { ...style, borderRightWidth: 0 };
  if (name === "tr") return { ...style, borderBottomWidth: 0 };
  return style.marginBottom || style.marginVertical ? { ...style, marginBottom: 0 } : style;
}

function createStyleSet(theme: Theme, compact: boolean): MarkdownStyleSet {
  const entries = compact ? createCompactMarkdownStyles(theme) : createMarkdownStyles(theme);
  // Lists have no margin below in their entries, so unlike a paragraph they need room added to
  // keep a distance at the end. Both kinds of list share the same entry, so one copy serves for
  // both.
  const endingList = { ...entries.bullet_list, paddingBottom: theme.spacing[3] };
  // Unlike "anywhere", "break-word" does not count its breaks towards the smallest width, so a
  // column stays at least as wide as its longest word instead of shrinking to a few letters. On a
  // phone this is empty and changes nothing.
  const wholeWords = web({ overflowWrap: "break-word" });
  return {
    full: complete(entries),
    last: complete(mapEntries(entries, endStyle)),
    spacedEnd: complete({ ...entries, bullet_list: endingList, ordered_list: endingList }),
    cell: complete({
      ...entries,
      text: { ...entries.text, ...wholeWords },
      link: { ...entries.link, ...wholeWords },
      image: { ...entries.image, marginVertical: 0 },
    }),
  };
}

/** Every theme, and every change to one, brings a new record of colours. */
const known = { full: new WeakMap<object, MarkdownStyleSet>(), compact: new WeakMap<object, MarkdownStyleSet>() };

/** The same styles for all texts of one look. */
export function useMarkdownStyles(compact: boolean): MarkdownStyleSet {
  const theme = useThemeWhileActive();
  // Full and compact sets are kept apart because both are found by the same colour record, and one
  // would otherwise replace the other.
  const sets = compact ? known.compact : known.full;
  // The colour record stands for the whole theme here, so a new font size or spacing takes effect
  // when it comes with a new record. The map holds its keys weakly, so the set of a theme that is
  // no longer used can be freed.
  let set = sets.get(theme.colors);
  if (!set) sets.set(theme.colors, (set = createStyleSet(theme, compact)));
  return set;
}

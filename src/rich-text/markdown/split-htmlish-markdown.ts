/*
 * Splits markdown into text, collapsible details and images that were written as HTML. `findTags`
 * first lists the tags outside of code, `matchEnds` then ties openings to their ends, and
 * `HtmlishReader` walks the list and the text side by side. Tags point into the text by offset and
 * to each other by index, so neither the text nor the list may change once the ends are matched.
 * The inside of details is read by the same walk over a smaller range.
 */
import { createMarkdownParser } from "./markdown-parser";

export interface MarkdownTextPart {
  kind: "markdown";
  text: string;
}

export interface MarkdownDetailsPart {
  kind: "details";
  summary: string;
  body: string;
  /** The body, split already. */
  bodyParts?: HtmlishMarkdownPart[];
}

/**
 * Sizes are above zero; one that is missing or cannot be read as pixels is left out.
 */
export interface MarkdownImagePart {
  kind: "inlineImage";
  src: string;
  alt: string;
  href?: string;
  width?: number;
  height?: number;
}

export type HtmlishMarkdownPart = MarkdownTextPart | MarkdownDetailsPart | MarkdownImagePart;

/**
 * `start` and `end` are offsets in the text, with `end` just behind the tag.
 */
interface Tag {
  name: "details" | "summary" | "img" | "a" | "comment";
  isClosing: boolean;
  start: number;
  end: number;
  /** Of details and their summaries: where the end stands among the tags. */
  closedBy?: number;
}

const { unescapeAll } = createMarkdownParser({ linkify: false }).utils;

/** Fences, blank lines, runs of backticks and the beginnings of tags: all that decides what is code and what is not. */
const LANDMARKS =
  /^[ \t>]*(?:(?:[-*+]|\d{1,9}[.)])[ \t]+)?(?<fence>`{3,}(?=[^`\n]*$)|~{3,})(?<info>.*)|^[ \t]*$|(?<ticks>`+)|<!--|<(?<slash>\/?)(?<name>details|summary|img|a)(?=[\s/>])/gim;

/** The end of the tag whose name ends here; a ">" within quotes is none, and a "<" outside of them says that this was no tag. */
function findTagEnd(text: string, from: number): number | null {
  const signs = /["'<>]/g;
  signs.lastIndex = from;
  for (let sign = signs.exec(text); sign; sign = signs.exec(text)) {
    if (sign[0] === ">") return signs.lastIndex;
    if (sign[0] === "<") return null;
    // Jumps from a quote to its partner, so the ">" in `alt="d > e"` is passed over. A quote
    // without a partner means that there is no tag.
    const closing = text.indexOf(sign[0], signs.lastIndex);
    if (closing === -1) return null;
    signs.lastIndex = closing + 1;
  }
  return null;
}

/** Deeper ones stay text, since nothing that is meant to be read goes that deep. */
const MAX_NESTED_DETAILS = 16;

/** All tags outside of code, in one pass whose time grows with the text alone, whatever is left open in it. */
function findTags(text: string): Tag[] {
  const tags: Tag[] = [];
  let fence: string | null = null;
  /** Runs of backticks in this paragraph that may begin code, and how many tags stood before each. */
  let openCode: { length: number; tags: number }[] = [];
  let hasCommentEnd = true;
  // The expression is shared and remembers its position, so each scan has to set it back.
  LANDMARKS.lastIndex = 0;
  for (let found = LANDMARKS.exec(text); found; found = LANDMARKS.exec(text)) {
    const { fence: mark, info = "", ticks, slash, name } = found.groups!;
    // An empty line matches without moving the position; without this step the loop would find it
    // forever.
    if (found[0] === "") LANDMARKS.lastIndex += 1;
    // A fence is closed by a run of the same sign that is at least as long and has nothing after
    // it. Until then all other landmarks are passed over.
    if (mark) {
      if (!fence) fence = mark;
      else if (mark.startsWith(fence) && !info.trim()) fence = null;
      openCode = [];
    } else if (fence) continue;
    else if (ticks) {
      // A run of equal length closes the code, so the tags found since its opening are dropped,
      // and so are the runs opened within. In "``a ` <img src="b">``" the last run finds the
      // first, which had no tags before it, and the image is forgotten.
      const opening = openCode.findIndex(({ length }) => length === ticks.length);
      if (opening === -1) openCode.push({ length: ticks.length, tags: tags.length });
      else {
        tags.length = openCode[opening]!.tags;
        openCode.length = opening;
      }
    } else if (name) {
      const end = findTagEnd(text, LANDMARKS.lastIndex);
      if (end === null) continue;
      tags.push({ name: name.toLowerCase() as Tag["name"], isClosing: slash === "/", start: found.index, end });
      // Goes on behind the tag, so backticks in its attributes do not count as code.
      LANDMARKS.lastIndex = end;
    } else if (found[0] === "<!--") {
      // If no comment end follows here, none follows further on either. Remembering this spares a
      // search to the end of the text for each further "<!--".
      const end: number = hasCommentEnd ? text.indexOf("-->", LANDMARKS.lastIndex) : -1;
      hasCommentEnd = end !== -1;
      if (!hasCommentEnd) continue;
      tags.push({ name: "comment", isClosing: false, start: found.index, end: end + 3 });
      LANDMARKS.lastIndex = end + 3;
    } else openCode = [];
  }
  return tags;
}

/**
 * An end belongs to the nearest opening that is still open. After the `pop`, `open` holds the
 * openings around this one; with 16 or more of them `closedBy` stays unset, and the tag is later
 * kept as text.
 */
function matchEnds(tags: Tag[], name: "details" | "summary"): void {
  const open: Tag[] = [];
  for (const [index, tag] of tags.entries()) {
    if (tag.name !== name) continue;
    if (tag.isClosing) {
      const opening = open.pop();
      if (opening && open.length < MAX_NESTED_DETAILS) opening.closedBy = index;
    } else open.push(tag);
  }
}

/**
 * Names are lowercased and entities in values decoded, so "a?b=1&amp;c=2" becomes "a?b=1&c=2". A
 * name without "=" is skipped, and of two equal names the later one wins.
 */
function readAttributes(tag: string): Map<string, string> {
  const attributes = new Map<string, string>();
  for (const [, name, double, single, bare] of tag.matchAll(
    /(?<![\w-])([\w-]+)\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+))/g,
  ))
    attributes.set(name!.toLowerCase(), unescapeAll(double ?? single ?? bare ?? ""));
  return attributes;
}

/**
 * "10px" gives 10; "50%", "0" and a missing value give undefined.
 */
function readSize(value: string | undefined): number | undefined {
  const size = /^\d+(?:\.\d+)?(?:px)?$/.test(value ?? "") ? Number.parseFloat(value!) : 0;
  return size || undefined;
}

class HtmlishReader {
  readonly #text: string;
  readonly #tags: Tag[];

  constructor(text: string) {
    this.#text = text;
    this.#tags = findTags(text);
    matchEnds(this.#tags, "details");
    matchEnds(this.#tags, "summary");
  }

  readAll(): HtmlishMarkdownPart[] {
    return this.#read(0, this.#text.length, 0, this.#tags.length);
  }

  /**
   * `from` and `to` are offsets in the text, `firstTag` and `lastTag` indexes of tags; `to` and
   * `lastTag` are not included. `at` is where the text not yet taken begins.
   */
  #read(from: number, to: number, firstTag: number, lastTag: number): HtmlishMarkdownPart[] {
    const parts: HtmlishMarkdownPart[] = [];
    let text = "";
    let at = from;
    let isLineEmpty = true;
    // Adds the text up to `until` and goes on at `next`, which leaves out what lies between. It
    // also keeps track of whether the current line has held nothing but space so far: after "| "
    // it has not, so an image there stays in the line.
    const take = (until: number, next: number) => {
      const taken = this.#text.slice(at, until);
      const lineStart = taken.lastIndexOf("\n") + 1;
      isLineEmpty = (isLineEmpty || lineStart > 0) && !taken.slice(lineStart).trim();
      text += taken;
      at = next;
    };
    // Text of nothing but space between two parts is dropped.
    const push = (part: HtmlishMarkdownPart) => {
      if (text.trim()) parts.push({ kind: "markdown", text });
      text = "";
      parts.push(part);
    };
    for (let index = firstTag; index < lastTag; index += 1) {
      const tag = this.#tags[index]!;
      if (tag.name === "comment") take(tag.start, tag.end);
      else if (tag.name === "details" && tag.closedBy !== undefined) {
        take(tag.start, this.#tags[tag.closedBy]!.end);
        push(this.#readDetails(index, tag.closedBy));
        // The tags within have been read already by `#readDetails`.
        index = tag.closedBy;
      } else {
        const image = this.#readImage(index);
        // `at` has not moved, so the next `take` brings this tag along as text.
        if (!image) continue;
        const last = this.#tags[image.lastTag]!;
        take(tag.start, last.end);
        // Within a line, such as a table's or a heading's, it must stay where it is.
        if (isLineEmpty) push(image.part);
        else text += toMarkdownImage(image.part);
        index = image.lastTag;
      }
    }
    take(to, to);
    // Even an empty text gives one part, so the list is never empty.
    if (text.trim() || parts.length === 0) parts.push({ kind: "markdown", text });
    return parts;
  }

  #readDetails(first: number, last: number): MarkdownDetailsPart {
    const summary = this.#tags[first + 1]!;
    // A summary counts if its tag comes first after the opening and it ends before the details do.
    // Otherwise `summaryEnd` is the opening itself, and the body begins right behind that.
    const summaryEnd = summary.name === "summary" && (summary.closedBy ?? last) < last ? summary.closedBy! : first;
    const { end: start } = this.#tags[summaryEnd]!;
    const { start: end } = this.#tags[last]!;
    const words = summaryEnd > first ? this.#text.slice(summary.end, this.#tags[summaryEnd]!.start) : "";
    const details = { kind: "details" as const, summary: toPlainText(words) };
    const bodyParts = this.#read(start, end, summaryEnd + 1, last);
    const [only] = bodyParts;
    // For text alone, `body` is what was read, without its comments. Otherwise it is the source as
    // written, and `bodyParts` holds what was read from it.
    return bodyParts.length === 1 && only?.kind === "markdown"
      ? { ...details, body: only.text }
      : { ...details, body: this.#text.slice(start, end), bodyParts };
  }

  /** An image, with the link right around it. */
  #readImage(index: number): { part: MarkdownImagePart; lastTag: number } | null {
    const [first, second, third] = this.#tags.slice(index, index + 3);
    const isLink = first!.name === "a" && !first!.isClosing && second?.name === "img";
    const image = isLink ? second : first!;
    if (image.name !== "img" || image.isClosing) return null;
    const isAround =
      isLink &&
      third?.name === "a" &&
      third.isClosing &&
      !this.#text.slice(first!.end, image.start).trim() &&
      !this.#text.slice(image.end, third.start).trim();
    // A link around more than the image is refused here. The walk then comes to the image's own
    // tag and reads it without the link.
    if (isLink && !isAround) return null;
    const attributes = readAttributes(this.#text.slice(image.start, image.end));
    const src = attributes.get("src");
    if (!src) return null;
    const href = isAround ? readAttributes(this.#text.slice(first!.start, first!.end)).get("href") : undefined;
    const width = readSize(attributes.get("width"));
    const height = readSize(attributes.get("height"));
    return {
      part: {
        kind: "inlineImage",
        src,
        alt: attributes.get("alt") ?? "",
        ...(href && { href }),
        ...(width && { width }),
        ...(height && { height }),
      },
      lastTag: isAround ? index + 2 : index,
    };
  }
}

/**
 * Tags go before entities are decoded, so that an escaped "&lt;b&gt;" is still there to read as
 * "<b>".
 */
function toPlainText(html: string): string {
  return unescapeAll(html.replace(/<[^<>]*>/g, ""))
    .replace(/\s+/g, " ")
    .trim();
}

/**
 * Encodes what would end the address or a table's cell: "a b" becomes "(<a%20b>)".
 */
const toAddress = (url: string) => `(<${url.replace(/[\s<>|\\]/g, encodeURIComponent)}>)`;

/**
 * Brackets, bars and backslashes in the description become spaces, as they could end it or the
 * cell: "c|d" turns into "c d".
 */
function toMarkdownImage({ src, alt, href }: MarkdownImagePart): string {
  const image = `![${alt.replace(/[[\]\\|\s]+/g, " ")}]${toAddress(src)}`;
  return href ? `[${image}]${toAddress(href)}` : image;
}

/** Takes collapsible details and images out of a text that writes them in HTML; all other HTML stays text. */
export function splitHtmlishMarkdown(text: string): HtmlishMarkdownPart[] {
  // Everything after this looks for "\n" alone as the end of a line.
  return new HtmlishReader(text.replace(/\r\n?/g, "\n")).readAll();
}

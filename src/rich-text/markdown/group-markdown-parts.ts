import type { HtmlishMarkdownPart, MarkdownImagePart } from "./split-htmlish-markdown";

export interface MarkdownImageTextGroup {
  kind: "imageText";
  images: MarkdownImagePart[];
  /** Drawn beside the images. */
  lead: string;
  /** Drawn below them. */
  rest?: string;
}

export type MarkdownPartGroup = { kind: "part"; part: HtmlishMarkdownPart } | MarkdownImageTextGroup;

/** Beside a text, images are drawn as high as its line, unless the text gives them a greater size than this. */
const MAX_ICON_SIZE = 64;

/** Images that stand at the beginning of a line of text are drawn beside its paragraph. */
export function groupMarkdownParts(parts: HtmlishMarkdownPart[]): MarkdownPartGroup[] {
  const groups: MarkdownPartGroup[] = [];
  let images: MarkdownImagePart[] = [];
  const pushImages = () => {
    for (const part of images) groups.push({ kind: "part", part });
    images = [];
  };
  for (const part of parts) {
    if (part.kind === "inlineImage" && (part.height ?? part.width ?? 0) <= MAX_ICON_SIZE) {
      images.push(part);
    } else if (images.length > 0 && part.kind === "markdown" && /^[ \t]*\S/.test(part.text)) {
      const [lead = "", ...rest] = part.text.split(/\n[ \t]*\n/);
      groups.push({
        kind: "imageText",
        images,
        lead: lead.trim(),
        ...(rest.length > 0 && { rest: rest.join("\n\n") }),
      });
      images = [];
    } else {
      pushImages();
      groups.push({ kind: "part", part });
    }
  }
  pushImages();
  return groups;
}
